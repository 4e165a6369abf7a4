// Writes XML text onto a stream: tags one a line and indented, values, ready-made text. Nothing is escaped.
#pragma once

#include "attribute.h"

#include <iosfwd>
#include <string>
#include <vector>

namespace XMLWriterAPI {

// Misuse (a second root, a value or a closing tag without an open element) is thrown as std::string.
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
  void write(const char* value) { writePrimitive(std::string(value)); } // else a literal would be a bool

  void writeXML(const std::string& text); // as it stands, anywhere
  void writePrologue(std::ostream& os) const;

protected:
  // A new document at this depth: any root, nothing open.
  void restart(int depth);
  int depth() const { return level; }

  // What is written reaches the stream's destination with every tag and value, unless many are to go out at once.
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
  bool valueWritten = false; // since the last tag
  bool held = false;
  std::vector<std::string> openElements;
};

} // namespace XMLWriterAPI
