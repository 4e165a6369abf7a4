/*
 * Lets many nodes share XML input and output: the primary node alone parses and prints. Reader
 * calls run their step there and broadcast the result, or the error message, so all nodes have to
 * make them together and in the same order. Writer calls do nothing on the other nodes, except
 * that is_open(), fail() and flush() of a file writer broadcast too. XMLArrayWriter counts its
 * groups on each node and lets the tag calls decide who writes.
 */
#include "wren_xmlio.h"

#include "wren_parscalar_specific.h"
#include "wren_util.h"

#include <cctype>
#include <exception>
#include <optional>

namespace Wren {

namespace {

// Before Skua is initialized nothing is sent, and the caller keeps its own value.
template <class T> void share(T& value)
{
  if (Skua_is_initialized()) Internal::broadcast(value);
}
// Overload resolution prefers this one to the template for a std::string.
void share(std::string& text)
{
  if (Skua_is_initialized()) Internal::broadcast_str(text);
}

// What the step throws, whatever it is, as text.
template <class Step> std::optional<std::string> failureOf(Step step)
{
  try {
    step();
  } catch (const std::string& what) {
    return what;
  } catch (const char* what) {
    return what;
  } catch (const std::exception& e) {
    return e.what();
  }
  return {};
}

// A step that the primary node alone can take. When it fails there, every node throws its message.
template <class Step> void onPrimaryNode(Step step)
{
  std::optional<std::string> failure;
  if (Skua_is_primary_node()) failure = failureOf(step);
  bool failed = failure.has_value();
  // The other nodes cannot know the outcome, so the flag goes out first; the message follows only
  // after a failure, and thus each node takes part in the same broadcasts.
  share(failed);
  if (!failed) return;
  // Empty on the other nodes, where the broadcast fills it in. Whatever type was thrown, callers
  // catch a std::string.
  std::string message = failure.value_or("");
  share(message);
  throw message;
}

template <class Print> void printEverywhere(std::ostream& os, Print print)
{
  // Gathering the text first means that a failing print leaves os untouched on each node.
  std::string text;
  onPrimaryNode([&] {
    std::ostringstream printed;
    print(printed);
    text = printed.str();
  });
  share(text);
  os << text;
}

// Significant digits for a list of numbers, the same as XMLSimpleWriter uses for single values.
// The 6 has no effect on integers.
template <Primitive T> constexpr int digits = std::same_as<T, double> ? 15 : std::same_as<T, float> ? 7 : 6;

} // namespace

// --- Reader ---

template <class Open> void XMLReader::openWith(bool derived, Open open)
{
  // Cleared before the attempt, so that a reader whose open throws does not count as open.
  isOpen = isDerived = false;
  onPrimaryNode(open);
  isOpen = true;
  isDerived = derived;
}

void XMLReader::open(const std::string& filename)
{
  openWith(false, [&] {
    std::ifstream file(filename, std::ios::binary);
    if (!file) abortRun("Error opening read file = " + filename);
    BasicXPathReader::open(file);
  });
}

void XMLReader::open(std::istream& is)
{
  // The stream is read on the primary node alone; elsewhere its position does not move.
  openWith(false, [&] { BasicXPathReader::open(is); });
}

void XMLReader::open(const XMLBufferWriter& xml)
{
  // The step runs on the one node where str() returns a document and not an empty string.
  openWith(false, [&] {
    std::istringstream text(xml.str() + "\n");
    BasicXPathReader::open(text);
  });
}

void XMLReader::open(XMLReader& parent, const std::string& xpath)
{
  openWith(true, [&] { BasicXPathReader::open(parent, xpath); });
}

void XMLReader::close()
{
  BasicXPathReader::close(); // where no document was opened there is none to close
  isOpen = isDerived = false;
}

void XMLReader::get(const std::string& xpath, std::string& result)
{
  // After a failure this throws on each node, and the broadcast below is not reached.
  onPrimaryNode([&] { BasicXPathReader::get(xpath, result); });
  share(result);
}

template <Primitive T> void XMLReader::readPrimitive(const std::string& xpath, T& result)
{
  onPrimaryNode([&] { BasicXPathReader::get(xpath, result); });
  share(result);
}

int XMLReader::count(const std::string& xpath)
{
  int number = 0;
  onPrimaryNode([&] { number = BasicXPathReader::count(xpath); });
  share(number);
  return number;
}

void XMLReader::registerNamespace(const std::string& prefix, const std::string& uri)
{
  // Runs on each node and communicates nothing, unlike the queries.
  BasicXPathReader::registerNamespace(prefix, uri);
}

void XMLReader::print(std::ostream& os)
{
  printEverywhere(os, [&](std::ostream& text) { BasicXPathReader::print(text); });
}

void XMLReader::printCurrentContext(std::ostream& os)
{
  printEverywhere(os, [&](std::ostream& text) {
    // Set by open(parent, xpath): such a reader stands at a place within its parent's document.
    if (isDerived)
      printChildren(text);
    else
      printRoot(text);
  });
}

// --- Writers ---

void XMLWriter::openTag(const std::string& name, const AttributeList& attributes)
{
  // The tag state advances on the primary node alone, so depth() counts open elements only there,
  // and misuse is thrown only there.
  if (Skua_is_primary_node()) XMLSimpleWriter::openTag(name, attributes);
}

void XMLWriter::openTag(const std::string& prefix, const std::string& name, const AttributeList& attributes)
{
  if (Skua_is_primary_node()) XMLSimpleWriter::openTag(prefix, name, attributes);
}

void XMLWriter::emptyTag(const std::string& name, const AttributeList& attributes)
{
  if (Skua_is_primary_node()) XMLSimpleWriter::emptyTag(name, attributes);
}

void XMLWriter::emptyTag(const std::string& prefix, const std::string& name, const AttributeList& attributes)
{
  if (Skua_is_primary_node()) XMLSimpleWriter::emptyTag(prefix, name, attributes);
}

void XMLWriter::closeTag()
{
  if (Skua_is_primary_node()) XMLSimpleWriter::closeTag();
}

void XMLWriter::write(const std::string& value)
{
  if (Skua_is_primary_node()) XMLSimpleWriter::write(value);
}

template <Primitive T> void XMLWriter::write(const T& value)
{
  // Picks the base overload by type: float and double go to those that limit the digits.
  if (Skua_is_primary_node()) XMLSimpleWriter::write(value);
}

void XMLWriter::writeXML(const std::string& text)
{
  if (Skua_is_primary_node()) XMLSimpleWriter::writeXML(text);
}

void XMLWriter::holdFlush()
{
  if (Skua_is_primary_node()) XMLSimpleWriter::holdFlush();
}

void XMLWriter::releaseFlush()
{
  if (Skua_is_primary_node()) XMLSimpleWriter::releaseFlush();
}

// Keeps a global locale from putting separators into integers, such as 1,000 for 1000.
XMLBufferWriter::XMLBufferWriter() { text.imbue(std::locale::classic()); }

std::string XMLBufferWriter::str() const
{
  // The prologue is added here and not kept in the buffer, so that printCurrentContext() can give
  // the bare elements for use inside another document.
  if (!Skua_is_primary_node()) return {};
  std::ostringstream document;
  writePrologue(document);
  return document.str() + text.str() + "\n";
}

std::string XMLBufferWriter::printCurrentContext() const { return text.str(); }

XMLFileWriter::XMLFileWriter() { file.imbue(std::locale::classic()); }

void XMLFileWriter::open(const std::string& name, bool writePrologue)
{
  restart(0);
  if (!Skua_is_primary_node()) return;
  // An earlier file has to be closed first: opening a standard file stream that is still open sets
  // its fail state, which ends the run below.
  file.open(name);
  if (!file) abortRun("Error opening write file = " + name);
  filename = name;
  if (writePrologue) XMLSimpleWriter::writePrologue(file);
}

void XMLFileWriter::flush()
{
  file.flush();
  // fail() broadcasts, so all nodes must call flush() together.
  if (fail()) abortRun("Error writing file = " + filename);
}

// While an error unwinds, that error is what the run reports: the stream closes the file by itself.
XMLFileWriter::~XMLFileWriter()
{
  if (std::uncaught_exceptions() == 0) close();
}

// Communicates with nobody: it also runs at exit.
void XMLFileWriter::close()
{
  // Makes a second call harmless, as when the destructor follows an explicit close(). Nodes that
  // opened no file return here too.
  if (!file.is_open()) return;
  file.close();
  // Closing writes out what is still buffered, so a late error such as a full disk can first show
  // here.
  if (!file) abortRun("Error writing file = " + filename);
}

bool XMLFileWriter::is_open() const
{
  if (!Skua_is_initialized()) return false;
  // The primary node's answer counts for all; the others never open the file.
  bool open = file.is_open();
  share(open);
  return open;
}

bool XMLFileWriter::fail() const
{
  if (!Skua_is_initialized()) return false;
  bool failed = file.fail();
  share(failed);
  return failed;
}

XMLArrayWriter::XMLArrayWriter(XMLWriter& parent, int elements) : parent(parent), elements(elements)
{
  // Starting at the parent's depth indents the array's tags as if the parent had written them.
  restart(parent.depth());
}

XMLArrayWriter::~XMLArrayWriter()
{
  if (elementOpened && std::uncaught_exceptions() == 0) closeArray();
}

void XMLArrayWriter::openStruct(const std::string& name)
{
  // The first call opens the array, later ones its elements and the groups inside. Calls with "a",
  // "b", "c" open the tags a, elem and c: the name given for an element itself is not used.
  if (!arrayOpen) {
    openArray(name);
    return;
  }
  elementOpened = true;
  openTag(openGroups == 0 ? "elem" : name);
  ++openGroups;
}

void XMLArrayWriter::closeStruct()
{
  // With elements <= 0 no number is demanded, so an array may be closed without having had an
  // element.
  const bool emptyArray = arrayOpen && elements <= 0;
  if (!elementOpened && !emptyArray) Wren_error_exit("XMLArrayWriter: calling closeStruct but not initialized");
  // No group is open between elements, so this call closes the array itself.
  if (openGroups == 0) {
    closeArray();
    return;
  }
  closeTag();
  // Counts an element when its outermost group closes; closing c inside elem takes openGroups from
  // 2 to 1 and counts nothing.
  if (--openGroups == 0) ++written;
}

void XMLArrayWriter::openArray(const std::string& name)
{
  openTag(name);
  arrayOpen = true;
}

void XMLArrayWriter::closeArray()
{
  if (openGroups > 0) Wren_error_exit("XMLArrayWriter: context stack not empty");
  closeTag();
  // With 3 elements required and 2 written the run ends here.
  if (elements > 0 && written != elements)
    Wren_error_exit("XMLArrayWriter: failed to write all the %d required elements: instead = %d", elements, written);
  written = 0;
  arrayOpen = elementOpened = false;
  // Forgets that a root was written, or the next array of this writer would be refused as a second
  // root. The indentation stays.
  restart(depth());
}

// --- Into the element that is open ---

XMLWriter& operator<<(XMLWriter& xml, const std::string& value)
{
  xml.write(value);
  return xml;
}

XMLWriter& operator<<(XMLWriter& xml, const char* value) { return xml << std::string(value); }
// Written as a number from 0 to 255: 'A' gives 65, and the cast keeps a negative char such as -1
// from coming out as -1 (it gives 255).
XMLWriter& operator<<(XMLWriter& xml, char value) { return xml << int(static_cast<unsigned char>(value)); }

XMLWriter& operator<<(XMLWriter& xml, const XMLBufferWriter& content)
{
  xml.writeXML(content.printCurrentContext());
  return xml;
}

XMLWriter& operator<<(XMLWriter& xml, XMLReader& content)
{
  std::ostringstream text;
  // This broadcasts, so all nodes have to take part although only one writes.
  content.printCurrentContext(text);
  xml.writeXML(text.str());
  return xml;
}

void write(XMLWriter& xml, const std::string& name, XMLReader& content)
{
  xml.openTag(name);
  xml << content;
  xml.closeTag();
}

// --- Lists of numbers ---

template <Primitive T> std::vector<T> readArrayPrimitive(XMLReader& xml, const std::string& path)
{
  std::string list;
  read(xml, path, list);

  std::istringstream text(list);
  text.imbue(std::locale::classic());
  std::vector<T> numbers;
  // Skipping blanks before the test keeps trailing ones from starting another number; an empty
  // list gives an empty vector.
  while ((text >> std::ws).peek() != std::istringstream::traits_type::eof()) {
    T number;
    // For bool, "true 0 1" gives 1, 0, 1. The mode is reset after each item because words and
    // digits may be mixed.
    if (std::isalpha(text.peek())) text >> std::boolalpha; // truth values stand as 1 and 0 or as words
    text >> number >> std::noboolalpha;
    // Also reached when a number does not fit T, such as 70000 for a 16-bit short.
    if (!text) throw "Error in reading array " + path + "\n";
    numbers.push_back(number);
  }
  return numbers;
}

template <Primitive T> void writeArrayPrimitive(XMLWriter& xml, const std::string& name, const std::vector<T>& numbers)
{
  if (!Skua_is_primary_node()) return;
  std::ostringstream text;
  text.imbue(std::locale::classic());
  text.precision(digits<T>);
  // Gives "1 2 3" without a blank at either end; an empty vector gives an element with empty text.
  const char* separator = "";
  for (T number : numbers) {
    text << separator << number;
    separator = " ";
  }
  write(xml, name, text.str());
}

// The template bodies stand in this file, so a type used elsewhere needs its line below, or
// linking fails.
#define INSTANTIATE(T)                                                                                                 \
  template void XMLReader::readPrimitive(const std::string&, T&);                                                      \
  template void XMLWriter::write(const T&);                                                                            \
  template std::vector<T> readArrayPrimitive(XMLReader&, const std::string&);                                          \
  template void writeArrayPrimitive(XMLWriter&, const std::string&, const std::vector<T>&);
INSTANTIATE(bool)
INSTANTIATE(double)
INSTANTIATE(float)
INSTANTIATE(unsigned long)
INSTANTIATE(long)
INSTANTIATE(unsigned short)
INSTANTIATE(short)
INSTANTIATE(unsigned int)
INSTANTIATE(int)
#undef INSTANTIATE

} // namespace Wren
