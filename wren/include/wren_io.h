// Plain binary and text files of a parallel run. The primary node alone opens and touches them: readers give every node
// what it read, writers write what it holds.
#pragma once

#include "wren_parscalar_specific.h"
#include "wren_xmlio.h"

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <fstream>
#include <sstream>
#include <string>

namespace Wren {

template <class T>
concept StreamNumber = Primitive<T> || std::same_as<T, char>;

namespace Internal {

// A file that the primary node opens, reads or writes for all. Every node makes the same calls and gets the primary
// node's answers. A writer that has failed ends the run with the file's name when it is closed or destroyed.
template <class Stream> class PrimaryNodeFile
{
public:
  ~PrimaryNodeFile();
  void close();         // takes no communication
  bool is_open() const; // also false before the library has started
  bool fail() const;    // whether anything has failed since the file was opened

  // Ends the run if anything has failed since the file was opened. The error names the operation and the file.
  void abortRunOnFailure(const std::string& operation) const;

  // Closes the file, and ends the run if anything has failed since it was opened. Collective: no node goes on before
  // the primary node has closed the file.
  void finish(const std::string& operation);

protected:
  void open(const std::string& name, std::ios::openmode mode, const char* failure);

  Stream file;

private:
  std::string filename;
};

// The type in which a number is stored in a binary file. Integers of type long are stored in four bytes.
template <StreamNumber T> struct FileWordType
{
  using Type_t = T;
};
template <> struct FileWordType<bool>
{
  using Type_t = char;
};
template <> struct FileWordType<long>
{
  using Type_t = std::int32_t;
};
template <> struct FileWordType<unsigned long>
{
  using Type_t = std::uint32_t;
};
template <StreamNumber T> using FileWord = typename FileWordType<T>::Type_t;

} // namespace Internal

// --- Binary files: items one after another, each big-endian. The checksum is that of all bytes since the start ---

class BinaryReader : public Internal::PrimaryNodeFile<std::ifstream>
{
public:
  BinaryReader() = default;
  explicit BinaryReader(const std::string& name) { open(name); }
  void open(const std::string& name);
  std::uint32_t getChecksum() const; // collective

  // Reads nmemb items of `size` bytes into the primary node's buffer. Does nothing on other nodes.
  void readArrayPrimaryNode(char* items, std::size_t size, std::size_t nmemb);
  void readArray(char* items, std::size_t size, std::size_t nmemb); // reads them into every node's buffer

  template <StreamNumber T> void read(T& x)
  {
    Internal::FileWord<T> word{};
    readArray(reinterpret_cast<char*>(&word), sizeof word, 1);
    x = static_cast<T>(word);
  }

  // Reads a line, without the newline character at its end. A line of maxLength or more characters counts as a failure.
  void read(std::string& line, unsigned maxLength);

private:
  std::uint32_t checksum = 0;
};

// Writes a binary file on the primary node. Writing takes no communication.
class BinaryWriter : public Internal::PrimaryNodeFile<std::ofstream>
{
public:
  BinaryWriter() = default;
  explicit BinaryWriter(const std::string& name) { open(name); }
  void open(const std::string& name);
  void flush() { file.flush(); }
  std::uint32_t getChecksum() const; // collective

  void writeArray(const char* items, std::size_t size, std::size_t nmemb);

  template <StreamNumber T> void write(T x)
  {
    const auto word = static_cast<Internal::FileWord<T>>(x);
    if constexpr (std::integral<T>)
      if (static_cast<T>(word) != x) file.setstate(std::ios::failbit); // does not fit its four bytes
    writeArray(reinterpret_cast<const char*>(&word), sizeof word, 1);
  }
  void write(const std::string& line); // adds an end of line

private:
  std::uint32_t checksum = 0;
};

// --- Text files: numbers and words as standard streams read and write them ---

class TextReader : public Internal::PrimaryNodeFile<std::ifstream>
{
public:
  TextReader() = default;
  explicit TextReader(const std::string& name) { open(name); }
  void open(const std::string& name);

  template <StreamNumber T> void read(T& x)
  {
    file >> x;
    Internal::broadcast(x);
  }
  void read(std::string& word);
};

class TextWriter : public Internal::PrimaryNodeFile<std::ofstream>
{
public:
  TextWriter() = default;
  explicit TextWriter(const std::string& name) { open(name); }
  void open(const std::string& name);
  void flush() { file.flush(); }

  template <StreamNumber T> void write(T x) { file << x; }
  void write(const std::string& text) { file << text; }
};

// --- Reading and writing plain files by free functions and operators ---

template <class Stream>
concept PlainFileReader = std::same_as<Stream, BinaryReader> || std::same_as<Stream, TextReader>;
template <class Stream>
concept PlainFileWriter = std::same_as<Stream, BinaryWriter> || std::same_as<Stream, TextWriter>;

template <PlainFileReader Stream, StreamNumber T> void read(Stream& in, T& x) { in.read(x); }
inline void read(BinaryReader& in, std::string& line, unsigned maxLength) { in.read(line, maxLength); }
inline void read(TextReader& in, std::string& word) { in.read(word); }

template <PlainFileWriter Stream, StreamNumber T> void write(Stream& out, const T& x) { out.write(x); }
template <PlainFileWriter Stream> void write(Stream& out, const std::string& text) { out.write(text); }

template <PlainFileReader Stream, StreamNumber T> Stream& operator>>(Stream& in, T& x)
{
  in.read(x);
  return in;
}
inline TextReader& operator>>(TextReader& in, std::string& word)
{
  in.read(word);
  return in;
}

template <PlainFileWriter Stream, Primitive T> Stream& operator<<(Stream& out, const T& x)
{
  out.write(x);
  return out;
}
template <PlainFileWriter Stream> Stream& operator<<(Stream& out, const std::string& text)
{
  out.write(text);
  return out;
}

} // namespace Wren
