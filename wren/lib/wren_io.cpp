/*
 * Gives all nodes access to files that only the primary node opens. PrimaryNodeFile holds the
 * stream and its name, and the binary and text classes add the transfers. Binary items are
 * big-endian in the file, and the checksum runs over the bytes as they stand there. Methods that
 * broadcast, such as is_open, fail, getChecksum and readArray, must be called by all nodes in the
 * same order, whereas readArrayPrimaryNode and writeArray do nothing on the other nodes.
 */
#include "wren_io.h"

#include "wren_byteorder.h"
#include "wren_crc32.h"
#include "wren_init.h"
#include "wren_stdio.h"
#include "wren_util.h"

#include <algorithm>
#include <cstring>
#include <exception>
#include <new>

namespace Wren {

namespace Internal {
template <class T> static T fromPrimaryNode(T value)
{
  // The broadcast replaces what the other nodes passed, so that all of them branch alike on the
  // result.
  broadcast(value);
  return value;
}

template <class Stream>
void PrimaryNodeFile<Stream>::open(const std::string& name, std::ios::openmode mode, const char* failure)
{
  filename = name;
  if (Skua_is_primary_node()) file.open(name, mode);
  // The primary node's outcome reaches all nodes here, so they end the run together if the file
  // did not open.
  if (!is_open()) Wren_error_exit(failure, name.c_str());
}

// While an error unwinds, that error is what the run reports: the stream closes the file by itself.
template <class Stream> PrimaryNodeFile<Stream>::~PrimaryNodeFile()
{
  if (std::uncaught_exceptions() == 0) close();
}

template <class Stream> void PrimaryNodeFile<Stream>::close()
{
  // The other nodes never opened the stream and leave here, so the test below is local and must
  // not broadcast.
  if (!file.is_open()) return;
  file.close();
  // Closing flushes the stream's buffer, so a failed write may show only now.
  if (std::is_same_v<Stream, std::ofstream> && file.fail()) abortRun("Error writing file = ", filename);
}

template <class Stream> void PrimaryNodeFile<Stream>::finish(const std::string& operation)
{
  // Closing comes first, so that the shared test also covers the last buffered bytes.
  if (file.is_open()) file.close();
  abortRunOnFailure(operation);
}

template <class Stream> bool PrimaryNodeFile<Stream>::is_open() const
{
  // Before initialization this is false without a broadcast.
  return Wren_isInitialized() && fromPrimaryNode(file.is_open());
}

template <class Stream> bool PrimaryNodeFile<Stream>::fail() const { return fromPrimaryNode(file.fail()); }

template <class Stream> void PrimaryNodeFile<Stream>::abortRunOnFailure(const std::string& operation) const
{
  if (!fail()) return;
  constexpr bool reading = std::is_same_v<Stream, std::ifstream>;
  abortRun(operation, reading ? ": error reading file " : ": error writing file ", filename);
}

template class PrimaryNodeFile<std::ifstream>;
template class PrimaryNodeFile<std::ofstream>;
} // namespace Internal

using Internal::fromPrimaryNode;

void BinaryReader::open(const std::string& name)
{
  PrimaryNodeFile::open(name, std::ios::binary | std::ios::in, "BinaryReader: error opening file %s");
}
void BinaryWriter::open(const std::string& name)
{
  PrimaryNodeFile::open(name, std::ios::binary | std::ios::out, "BinaryWriter: error opening file %s");
}
void TextReader::open(const std::string& name) { PrimaryNodeFile::open(name, std::ios::in, "failed to open file %s"); }
void TextWriter::open(const std::string& name) { PrimaryNodeFile::open(name, std::ios::out, "failed to open file %s"); }

std::uint32_t BinaryReader::getChecksum() const { return fromPrimaryNode(checksum); }
std::uint32_t BinaryWriter::getChecksum() const { return fromPrimaryNode(checksum); }

void BinaryReader::readArrayPrimaryNode(char* items, std::size_t size, std::size_t nmemb)
{
  if (!Skua_is_primary_node()) return;
  file.read(items, static_cast<std::streamsize>(size * nmemb));
  // The checksum must be taken before the swap, while the bytes are still in file order.
  checksum = WrenUtil::crc32(checksum, items, size * nmemb);
  if (!WrenUtil::big_endian()) WrenUtil::byte_swap(items, size, nmemb);
}

void BinaryReader::readArray(char* items, std::size_t size, std::size_t nmemb)
{
  readArrayPrimaryNode(items, size, nmemb);
  Internal::broadcast(items, size * nmemb);
}

void BinaryReader::read(std::string& line, unsigned maxLength)
{
  line.clear();
  if (Skua_is_primary_node()) {
    const std::unique_ptr<char[]> text(new (std::nothrow) char[maxLength]());
    if (!text) Wren_error_exit("Couldnt new str in wren_io\n");
    file.getline(text.get(), maxLength);
    line = text.get();
    // getline drops the line's end, which is put back for the checksum.
    checksum = WrenUtil::crc32(checksum, (line + '\n').data(), line.size() + 1);
  }
  Internal::broadcast_str(line);
}

// The bytes are turned round in a small copy: the caller's stay as they are, constants included.
void BinaryWriter::writeArray(const char* items, std::size_t size, std::size_t nmemb)
{
  if (!Skua_is_primary_node()) return;
  char chunk[1 << 15];
  const std::size_t total = size * nmemb;
  for (std::size_t done = 0; done < total;) {
    // Data longer than a chunk needs an item size that divides 32768, or an item would be cut
    // before its swap. Items of 8 bytes go 4096 at a time.
    const std::size_t bytes = std::min(total - done, sizeof chunk);
    std::memcpy(chunk, items + done, bytes);
    if (!WrenUtil::big_endian()) WrenUtil::byte_swap(chunk, size, bytes / size);
    checksum = WrenUtil::crc32(checksum, chunk, bytes);
    file.write(chunk, static_cast<std::streamsize>(bytes));
    done += bytes;
  }
}

void BinaryWriter::write(const std::string& line)
{
  writeArray(line.data(), 1, line.size());
  write('\n');
}

void TextReader::read(std::string& word)
{
  // This fails on the other nodes, whose stream is closed; they get the word by the broadcast.
  file >> word;
  Internal::broadcast_str(word);
}

} // namespace Wren
