// Writes XML text onto a stream: tags one a line and indented, values, ready-made text. Nothing is escaped.
#pragma once

#include "attribute.h"

#include <iosfwd>
#include <string>
#include <vector>

namespace XMLWriterAPI {

// Writes an XML document tag by tag. Misuse (a second root, a value or a closing tag without an open element) is thrown
// as std::string.
class XMLSimpleWriter
{
public:
  virtual ~XMLSimpleWriter() = default;
  virtual std::ostream& getOstream() = 0;

  void openTag(const std::string& name, const AttributeList& attributes = {}) { dumpTag({}, name, attributes, false); }
  void openTag(const std::string& prefix, const std::string& name, const AttributeList& attributes = {})
  {
    dumpTag(prefix, name, attributes, false);
  }
  void emptyTag(const std::string& name, const AttributeList& attributes = {}) { dumpTag({}, name, attributes, true); }
  void emptyTag(const std::string& prefix, const std::string& name, const AttributeList& attributes = {})
  {
    dumpTag(prefix, name, attributes, true);
  }
  void closeTag();

  void write(const std::string& value) { writePrimitive(value); }
  void write(int value) { writePrimitive(value); }
  void write(unsigned int value) { writePrimitive(value); }
  void write(short value) { writePrimitive(value); }
  void write(unsigned short value) { writePrimitive(value); }
  void write(long value) { writePrimitive(value); }
  void write(unsigned long value) { writePrimitive(value); }
  void write(bool value) { writePrimitive(value); }
  void write(float value);
  void write(double value);
  void write(const char* value) { writePrimitive(std::string(value)); } // else a literal would become a bool

  void writeXML(const std::string& text); // writes ready-made XML as it stands, at any place
  void writePrologue(std::ostream& os) const;

protected:
  // Begins a new document, whose root is indented by this many levels. Elements that are still open are forgotten.
  void restart(int depth);
  int depth() const { return level; }

  // Lets text gather in the stream's buffer until releaseFlush(). Otherwise every opening tag and value is flushed at
  // once.
  void holdFlush();
  void releaseFlush();

private:
  void dumpTag(const std::string& prefix, const std::string& name, const AttributeList& attributes, bool empty);
  std::ostream& valueStream();
  template <class T> void writePrimitive(const T& value);
  void writeReal(double value, int digits);
  void flush();

  int level = 0;
  bool rootWritten = false;
  bool valueWritten = false; // after the last tag
  bool held = false;
  std::vector<std::string> openElements;
};

} // namespace XMLWriterAPI
