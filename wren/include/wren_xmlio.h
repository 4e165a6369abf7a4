// XML in a parallel run: the primary node alone parses and writes, and every node reads the same values.
#pragma once

#include "basic_xpath_reader.h"
#include "wren_arrays.h"
#include "xml_simplewriter.h"

#include <fstream>
#include <sstream>
#include <string>
#include <vector>

namespace Wren {

using XMLWriterAPI::AttributeList;
using XMLXPathReader::Primitive;

class XMLBufferWriter;

// Reads XML on the primary node and gives the values to every node: opening and queries are collective. A failure is
// thrown on all nodes as the same std::string, and the reader can be used again. To read an element that may be absent,
// ask count() first.
class XMLReader : public XMLXPathReader::BasicXPathReader
{
public:
  XMLReader() = default;
  explicit XMLReader(const std::string& filename) { open(filename); }
  explicit XMLReader(std::istream& is) { open(is); }
  explicit XMLReader(const XMLBufferWriter& xml) { open(xml); }
  XMLReader(XMLReader& parent, const std::string& xpath) { open(parent, xpath); }

  // Reads a document from a file. Every node has to call this, though the primary node alone opens the file. If it
  // cannot, the run ends.
  void open(const std::string& filename);
  void open(std::istream& is);
  void open(const XMLBufferWriter& xml);
  void open(XMLReader& parent, const std::string& xpath); // queries then start at the one element that xpath selects
  void close();

  bool is_open() const { return isOpen; }
  bool is_derived() const { return isDerived; }

  void get(const std::string& xpath, std::string& result);
  template <Primitive T> void get(const std::string& xpath, T& result) { readPrimitive(xpath, result); }
  int count(const std::string& xpath);
  void registerNamespace(const std::string& prefix, const std::string& uri);

  // Prints the element that an XPath selected when this reader was opened. Prints nothing if it was opened on a whole
  // document, unlike printCurrentContext(). Every node prints to its own stream.
  void print(std::ostream& os);

  // Prints the child elements of the element on which this reader was opened. If it was opened on a whole document,
  // prints the root element. Every node prints to its own stream.
  void printCurrentContext(std::ostream& os);

private:
  template <Primitive T> void readPrimitive(const std::string& xpath, T& result);
  template <class Open> void openWith(bool derived, Open open);

  bool isOpen = false;
  bool isDerived = false;
};

// Writes XML on the primary node; on other nodes the same calls do nothing. Text is not escaped.
class XMLWriter : private XMLWriterAPI::XMLSimpleWriter
{
public:
  std::ostream& getOstream() override = 0;
  virtual void openSimple(const std::string& name) { openTag(name); }
  virtual void closeSimple() { closeTag(); }
  virtual void openStruct(const std::string& name) { openTag(name); }
  virtual void closeStruct() { closeTag(); }

  void openTag(const std::string& name, const AttributeList& attributes = {});
  void openTag(const std::string& prefix, const std::string& name, const AttributeList& attributes = {});
  void emptyTag(const std::string& name, const AttributeList& attributes = {});
  void emptyTag(const std::string& prefix, const std::string& name, const AttributeList& attributes = {});
  void closeTag();

  void write(const std::string& value);
  template <Primitive T> void write(const T& value);
  void writeXML(const std::string& text); // ready-made XML, as it stands

  // Lets text gather in the stream's buffer until releaseFlush(), which is faster than a flush after every tag.
  void holdFlush();
  void releaseFlush();

private:
  friend class XMLBufferWriter;
  friend class XMLFileWriter;
  friend class XMLArrayWriter;
};

// Writes XML into memory. The text exists on the primary node only; an XMLReader opened on this writer answers on every
// node.
class XMLBufferWriter : public XMLWriter
{
public:
  XMLBufferWriter();
  std::ostream& getOstream() override { return text; }

  std::string str() const; // the whole document
  std::string printCurrentContext() const;

private:
  std::ostringstream text;
};

// Writes XML into a file. Ends the run if the file cannot be opened or cannot be written completely.
class XMLFileWriter : public XMLWriter
{
public:
  XMLFileWriter();
  XMLFileWriter(const std::string& filename, bool writePrologue) : XMLFileWriter() { open(filename, writePrologue); }
  ~XMLFileWriter() override;
  std::ostream& getOstream() override { return file; }

  void open(const std::string& filename, bool writePrologue);
  void flush(); // collective: no node goes on if anything could not be written
  void close();

  // Whether the file is open on the primary node. Collective.
  bool is_open() const;
  bool fail() const;

private:
  std::ofstream file;
  std::string filename;
};

// Writes an array into another writer, with an element "elem" for each entry. push() with the array's name opens the
// array, the next push() an entry, and pop() closes what was opened last. Ends the run if the number of entries is not
// the one given to the constructor, where 0 allows any number.
class XMLArrayWriter : public XMLWriter
{
public:
  XMLArrayWriter(XMLWriter& parent, int elements);
  ~XMLArrayWriter() override;
  std::ostream& getOstream() override { return parent.getOstream(); }

  void openStruct(const std::string& name) override;
  void closeStruct() override;

private:
  void openArray(const std::string& name);
  void closeArray();

  XMLWriter& parent;
  int elements;
  int written = 0;
  int openGroups = 0; // of the current element, its own included
  bool arrayOpen = false;
  bool elementOpened = false; // since the array was opened
};

inline void push(XMLWriter& xml, const std::string& name) { xml.openStruct(name); }
inline void push(XMLArrayWriter& xml) { xml.openStruct({}); } // the next element
inline void pop(XMLWriter& xml) { xml.closeStruct(); }

// --- Into the element that is open ---

template <Primitive T> XMLWriter& operator<<(XMLWriter& xml, const T& value)
{
  xml.write(value);
  return xml;
}
XMLWriter& operator<<(XMLWriter& xml, const std::string& value);
XMLWriter& operator<<(XMLWriter& xml, const char* value);
XMLWriter& operator<<(XMLWriter& xml, char value); // writes its character code
XMLWriter& operator<<(XMLWriter& xml, const XMLBufferWriter& content);
XMLWriter& operator<<(XMLWriter& xml, XMLReader& content); // collective

// --- Elements with a name: how a type stands in XML is said by its read and write, found by overload resolution ---

inline void read(XMLReader& xml, const std::string& path, std::string& value) { xml.get(path, value); }
template <Primitive T> void read(XMLReader& xml, const std::string& path, T& value) { xml.get(path, value); }

template <class T>
requires Primitive<T> || std::same_as<T, std::string> || std::same_as<T, char> || std::same_as<T, XMLBufferWriter>
void write(XMLWriter& xml, const std::string& name, const T& value)
{
  xml.openTag(name);
  xml << value;
  xml.closeTag();
}
inline void write(XMLWriter& xml, const std::string& name, const char* value) { write(xml, name, std::string(value)); }
void write(XMLWriter& xml, const std::string& name, XMLReader& content); // collective

// --- Arrays: numbers are one list in the text of an element, anything else is one child "elem" an entry ---

// The plain number in an entry of a numeric array: the entry itself, or the number that a Real, Integer or Boolean
// holds.
template <Primitive T> T& numberIn(T& entry) { return entry; }
template <class T>
concept ListEntry = requires(T& entry)
{
  numberIn(entry);
};

template <Primitive T> std::vector<T> readArrayPrimitive(XMLReader& xml, const std::string& path);
template <Primitive T> void writeArrayPrimitive(XMLWriter& xml, const std::string& name, const std::vector<T>& numbers);

template <ListEntry T> void read(XMLReader& xml, const std::string& path, multi1d<T>& array)
{
  using Number = std::remove_reference_t<decltype(numberIn(array[0]))>;
  const std::vector<Number> numbers = readArrayPrimitive<Number>(xml, path);
  array.resize(static_cast<int>(numbers.size()));
  for (int i = 0; i < array.size(); ++i) numberIn(array[i]) = numbers[i];
}

template <class T> void read(XMLReader& xml, const std::string& path, multi1d<T>& array)
{
  XMLReader group(xml, path);
  array.resize(group.count("elem"));
  for (int i = 0; i < array.size(); ++i) {
    const std::string element = "elem[" + std::to_string(i + 1) + "]";
    try {
      read(group, element, array[i]);
    } catch (const std::string& e) {
      throw "Failed to match element " + std::to_string(i) + " of array with query " + element +
          "\nQuery returned error: " + e;
    }
  }
}

template <ListEntry T> void write(XMLWriter& xml, const std::string& name, const multi1d<T>& array)
{
  using Number = std::remove_reference_t<decltype(numberIn(std::declval<T&>()))>;
  std::vector<Number> numbers;
  for (T entry : array) numbers.push_back(numberIn(entry));
  writeArrayPrimitive(xml, name, numbers);
}

template <class T> void write(XMLWriter& xml, const std::string& name, const multi1d<T>& array)
{
  xml.openTag(name);
  for (const T& entry : array) write(xml, "elem", entry);
  xml.closeTag();
}

} // namespace Wren
