/*
 * Lays out XML on the stream that the derived class supplies through getOstream(). A stack of open
 * elements gives closing tags their names and exposes misuse, while two flags record whether a
 * root exists and whether a value came after the last tag. Unless flushing is held, opening tags
 * and values are flushed at once.
 */
#include "xml_simplewriter.h"

#include <charconv>
#include <ostream>

namespace XMLWriterAPI {

namespace {

// The break comes before a tag, not after it, so that a value can follow its tag directly. Level 3
// gives six blanks.
void newLine(std::ostream& os, int level) { os << '\n' << std::string(2 * level, ' '); }

} // namespace

void XMLSimpleWriter::restart(int depth)
{
  // held is left alone: a new document does not end a holdFlush().
  level = depth;
  rootWritten = valueWritten = false;
  openElements.clear();
}

void XMLSimpleWriter::flush()
{
  if (!held) getOstream().flush();
}

void XMLSimpleWriter::holdFlush() { held = true; }

void XMLSimpleWriter::releaseFlush()
{
  held = false;
  flush();
}

void XMLSimpleWriter::dumpTag(const std::string& prefix, const std::string& name, const AttributeList& attributes,
                              bool empty)
{
  // Checked before any output, so a refused tag leaves nothing on the stream.
  if (rootWritten && openElements.empty())
    throw "Attempt to write second root tag -- this is not XML compliant: tagname = " + name + "\n";

  std::ostream& os = getOstream();
  const std::string qualified = prefix.empty() ? name : prefix + ":" + name;
  newLine(os, level);
  os << '<' << qualified;
  for (const Attribute& attribute : attributes)
    if (!attribute.isEmpty()) os << "  " << attribute.getName() << "=\"" << attribute.getValue() << '"';
  if (empty)
    os << "/>";
  else {
    os << '>';
    openElements.push_back(qualified);
    ++level;
  }
  flush();
  rootWritten = true;
  valueWritten = false;
}

void XMLSimpleWriter::closeTag()
{
  if (openElements.empty()) throw std::string("Attempt to close non existent tag");

  std::ostream& os = getOstream();
  // Lowered first, so that the closing tag lines up with its opening one.
  --level;
  // An element with a value stays on one line, as in <a>5</a>.
  if (!valueWritten) newLine(os, level);
  os << "</" << openElements.back() << '>';
  openElements.pop_back();
  // The parent's closing tag then gets its own line.
  valueWritten = false;
}

std::ostream& XMLSimpleWriter::valueStream()
{
  if (openElements.empty()) throw std::string("Attempt to write before opening root tag\n");
  valueWritten = true;
  return getOstream();
}

template <class T> void XMLSimpleWriter::writePrimitive(const T& value)
{
  valueStream() << std::boolalpha << value;
  flush();
}

template void XMLSimpleWriter::writePrimitive(const std::string&);
template void XMLSimpleWriter::writePrimitive(const int&);
template void XMLSimpleWriter::writePrimitive(const unsigned int&);
template void XMLSimpleWriter::writePrimitive(const short&);
template void XMLSimpleWriter::writePrimitive(const unsigned short&);
template void XMLSimpleWriter::writePrimitive(const long&);
template void XMLSimpleWriter::writePrimitive(const unsigned long&);
template void XMLSimpleWriter::writePrimitive(const bool&);

// A float needs its own limit: 0.1f gives 0.1 with 7 digits but 0.100000001490116 with 15.
void XMLSimpleWriter::write(float value) { writeReal(value, 7); }
void XMLSimpleWriter::write(double value) { writeReal(value, 15); }

void XMLSimpleWriter::writeReal(double value, int digits)
{
  // Enough for sign, 15 digits, point, leading zeros and exponent, so the result of to_chars needs
  // no check.
  char text[32]; // what the stream would print, in a fraction of its time
  const char* end = std::to_chars(text, text + sizeof text, value, std::chars_format::general, digits).ptr;
  valueStream().write(text, end - text);
  flush();
}

void XMLSimpleWriter::writeXML(const std::string& text)
{
  // Bypasses valueStream(), so it works without an open element and leaves the tag state
  // unchanged.
  getOstream() << text << '\n';
  flush();
}

void XMLSimpleWriter::writePrologue(std::ostream& os) const { os << "<?xml version=\"1.0\"?>\n\n" << std::flush; }

} // namespace XMLWriterAPI
