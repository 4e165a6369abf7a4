/*
 * Turns XML text into a libxml2 tree and answers XPath queries on it as strings, numbers and
 * flags. Streams and files are read whole and go through parse, which sets the tree and its query
 * context together; a sub-reader instead shares its parent's tree and starts at one selected node.
 * A query runs in evaluateXPath, which leaves its outcome in lastResult; the check functions then
 * establish its shape before node pointers or values are read from it. Each new query frees the
 * previous result, so whatever is needed from one must be taken first.
 */
#include "basic_xpath_reader.h"

#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <libxml/tree.h>
#include <libxml/xpath.h>
#include <libxml/xpathInternals.h>

#include <climits>
#include <fstream>
#include <iostream>
#include <sstream>

namespace XMLXPathReader {

namespace {

const xmlChar* xml(const std::string& text) { return reinterpret_cast<const xmlChar*>(text.c_str()); }
// Null becomes an empty string, because building a std::string from a null pointer is undefined.
const char* plain(const xmlChar* text) { return text ? reinterpret_cast<const char*>(text) : ""; }

// Releases strings that libxml2 allocated; they must go back through xmlFree, not delete.
struct FreeText
{
  void operator()(xmlChar* text) const { xmlFree(text); }
};
using Text = std::unique_ptr<xmlChar, FreeText>;

// Types without a specialisation get null, which must not reach the error messages that append the
// name. A type added to the Primitive concept therefore needs an entry here as well as an
// INSTANTIATE line below.
template <class T> constexpr const char* typeName = nullptr;
template <> constexpr const char* typeName<bool> = "bool";
template <> constexpr const char* typeName<double> = "double";
template <> constexpr const char* typeName<float> = "float";
template <> constexpr const char* typeName<unsigned long> = "unsigned long int";
template <> constexpr const char* typeName<long> = "long int";
template <> constexpr const char* typeName<unsigned short> = "unsigned short int";
template <> constexpr const char* typeName<short> = "short int";
template <> constexpr const char* typeName<unsigned int> = "unsigned int";
template <> constexpr const char* typeName<int> = "int";

// Skips blanks and reports whether anything follows: true with " 3" left to read, false with only
// spaces or nothing left.
bool findNonWhitespace(std::istringstream& is)
{
  return (is >> std::ws).peek() != std::istringstream::traits_type::eof();
}

enum class Conversion { done, notAValue, notASingleValue };

// Writes result only on full success, so a caller's old value survives a failure. For an int, "42
// " gives 42, "4.5" stops after 4 and is notASingleValue, and "abc" is notAValue. A bool must be
// spelled "true" or "false", so "1" is notAValue. A number out of range for T also fails
// extraction and is notAValue.
template <class T> Conversion convert(const std::string& text, T& result)
{
  std::istringstream is(text);
  // Keeps the decimal point a "." and digits ungrouped, whatever global locale the program has
  // set.
  is.imbue(std::locale::classic());
  T value;
  if (!(is >> std::boolalpha >> value)) return Conversion::notAValue;
  if (findNonWhitespace(is)) return Conversion::notASingleValue;
  result = value;
  return Conversion::done;
}

// Reads nodesetval unchecked, so checkQuery must have passed on this result first.
int size(const xmlXPathObject& nodes) { return nodes.nodesetval->nodeNr; }

void requireUniqueNode(const std::string& xpath, const xmlXPathObject& nodes)
{
  if (size(nodes) != 1)
    throw "XPath Query: " + xpath + " did not return unique node. nodes returned = " + std::to_string(size(nodes)) +
        "\n";
}

// Looks an entity up for the parser, and notes the first one whose text is not in the document: it would be left out.
template <xmlEntity* lookUp(void*, const xmlChar*)> xmlEntity* findEntity(void* parser, const xmlChar* name)
{
  // The lookup is a template argument, not a parameter, so that this function keeps the exact
  // signature of a SAX callback.
  xmlEntity* entity = lookUp(parser, name);
  auto& missing = *static_cast<std::string*>(static_cast<xmlParserCtxt*>(parser)->_private);
  // An undeclared entity comes back null; one declared as external but not loaded has no content.
  // Both count as missing, and later ones don't overwrite the first name.
  if (missing.empty() && (!entity || !entity->content)) missing = plain(name);
  return entity;
}

} // namespace

bool xpath_is_initialised = false;

// The entity loader set here is global to libxml2, so it applies to other uses of the library in
// the same process too.
void initXPath()
{
  xmlInitParser();
  // Nothing is fetched for a document, neither from the network nor from other files.
  xmlSetExternalEntityLoader([](const char*, const char*, xmlParserCtxt*) -> xmlParserInput* { return nullptr; });
  xpath_is_initialised = true;
}

void BasicXPathReader::Free::operator()(_xmlXPathContext* context) const { xmlXPathFreeContext(context); }
void BasicXPathReader::Free::operator()(_xmlXPathObject* result) const { xmlXPathFreeObject(result); }

BasicXPathReader::BasicXPathReader()
{
  if (!xpath_is_initialised) initXPath();
}

BasicXPathReader::BasicXPathReader(std::istream& is) : BasicXPathReader() { open(is); }
BasicXPathReader::BasicXPathReader(const std::string& filename) : BasicXPathReader() { open(filename); }
// Skips the setup check, since constructing the parent has already made it.
BasicXPathReader::BasicXPathReader(BasicXPathReader& parent, const std::string& xpath) { open(parent, xpath); }
BasicXPathReader::~BasicXPathReader() = default;

void BasicXPathReader::open(std::istream& is)
{
  // Closing first means that a failure further on leaves the reader closed, not on its old
  // document.
  close();
  std::ostringstream text;
  // A stream in a bad state contributes no text, and parse rejects empty text.
  if (is.good()) text << is.rdbuf();
  parse(text.str(), "Unable to create new XML Document using open(istream& is)");
}

void BasicXPathReader::open(const std::string& filename)
{
  close();
  // Binary mode hands the parser the bytes as stored. A file that can't be opened yields empty
  // text and so the same exception as a malformed one.
  std::ifstream file(filename, std::ios::binary);
  std::ostringstream text;
  if (file) text << file.rdbuf();
  parse(text.str(), "Unable to create new XML Document using open(filename) filename=" + filename + ")");
}

// The failure text is used only when the query context can't be created; unreadable XML throws a
// fixed message. Since document is assigned last, an exception on the way leaves the reader
// closed.
void BasicXPathReader::parse(const std::string& text, const std::string& failure)
{
  // Its own entities are replaced by their text, so that any part of it can be printed and read as a document.
  const std::unique_ptr<xmlParserCtxt, void (*)(xmlParserCtxt*)> parser(xmlNewParserCtxt(), xmlFreeParserCtxt);
  std::string missing;
  // The size limit exists because xmlCtxtReadMemory takes its length as an int.
  if (!parser || text.empty() || text.size() > INT_MAX) throw "Could not parse document";
  // Gives the entity callbacks their place to write; it has to be set before reading starts.
  parser->_private = &missing;
  parser->sax->getEntity = findEntity<xmlSAX2GetEntity>;
  parser->sax->getParameterEntity = findEntity<xmlSAX2GetParameterEntity>;
  // A run's first document is its input, which is printed as the user laid it out. Later ones, such as records, lose
  // the blanks between tags and are indented anew.
  static int blanks = 0;
  xmlDoc* parsed = xmlCtxtReadMemory(parser.get(), text.data(), static_cast<int>(text.size()), nullptr, nullptr,
                                     XML_PARSE_NOENT | blanks);
  if (!parsed) throw "Could not parse document";
  // Takes ownership before the entity check, so that the throw below frees the tree.
  std::shared_ptr<xmlDoc> shared(parsed, xmlFreeDoc);
  if (!missing.empty()) throw "The document refers to the entity " + missing + ", whose text is not in it";
  blanks = XML_PARSE_NOBLANKS;

  context.reset(xmlXPathNewContext(parsed));
  if (!context) throw failure;
  document = std::move(shared);
}

void BasicXPathReader::open(BasicXPathReader& parent, const std::string& xpath)
{
  // This also covers a reader passed as its own parent: it is closed by now, and the next line
  // throws.
  close();
  if (!parent.document) throw "Attempting to clone a closed Reader";
  // The query runs in the parent, replacing its last result and staying there afterwards.
  parent.evaluateXPath(xpath);
  parent.checkQuery(xpath);
  requireUniqueNode(xpath, *parent.lastResult);

  context.reset(xmlXPathNewContext(parent.document.get()));
  if (!context) throw "Unable to create a reader at " + xpath;
  // Shared ownership keeps the tree alive if the parent is closed first. A change made through one
  // reader is seen by the other.
  document = parent.document;
  node = parent.lastResult->nodesetval->nodeTab[0];
  // Must follow the assignment of document, without which registerNamespace does nothing. Prefixes
  // the parent registers later are not passed on.
  for (const auto& [prefix, uri] : parent.namespaces) registerNamespace(prefix, uri);
}

void BasicXPathReader::close()
{
  // Prefixes go with the document and have to be registered again after a new open.
  namespaces.clear();
  lastResult.reset();
  context.reset();
  node = nullptr;
  document.reset();
}

void BasicXPathReader::registerNamespace(const std::string& prefix, const std::string& uri)
{
  if (!document) return;
  xmlXPathRegisterNs(context.get(), xml(prefix), xml(uri));
  // Remembered for sub-readers. If a prefix is registered twice, both entries are kept, and
  // replaying them in order leaves the later URI in force.
  namespaces.emplace_back(prefix, uri);
}

void BasicXPathReader::evaluateXPath(const std::string& xpath)
{
  if (!document) throw std::string("Attempting to execute a query on an empty Reader");
  // Dropped beforehand so that a failed query can't leave an older result to be mistaken for its
  // own.
  lastResult.reset();
  context->node = node; // a failed evaluation may have moved it
  lastResult.reset(xmlXPathEval(xml(xpath), context.get()));
  // Null means the expression could not be evaluated; a path that matches no node still gives a
  // result.
  if (!lastResult) throw "XPath Query " + xpath + " Failed! \n";
}

// Establishes what size and the reads of nodeTab depend on. A set of zero nodes passes; how many
// are acceptable is for the caller to decide.
void BasicXPathReader::checkQuery(const std::string& xpath) const
{
  if (!lastResult) throw "query_result is NULL in checkQuery";
  if (lastResult->type != XPATH_NODESET) throw "XPath Query: " + xpath + " didn't return a node_set\n";
  if (!lastResult->nodesetval) throw "XPath Query: " + xpath + " returned a NULL node set\n";
}

// Accepts exactly one element with no element below it: <a>5</a> passes, <a><b/></a> doesn't.
// Attribute and text nodes are refused, even when unique.
_xmlNode* BasicXPathReader::checkQueryPrimitive(const std::string& xpath) const
{
  checkQuery(xpath);
  requireUniqueNode(xpath, *lastResult);
  xmlNode* selected = lastResult->nodesetval->nodeTab[0];
  if (selected->type != XML_ELEMENT_NODE) throw "XPath Query: " + xpath + " returned a non-element node\n";
  for (const xmlNode* child = selected->children; child; child = child->next)
    if (child->type == XML_ELEMENT_NODE) throw "XPath Query: " + xpath + " returned non-simple node\n";
  return selected;
}

// Only evaluation errors are echoed to cerr; those from checkQueryPrimitive lie outside the try
// and are just thrown.
_xmlNode* BasicXPathReader::selectElement(const std::string& xpath)
{
  try {
    evaluateXPath(xpath);
  } catch (const std::string& e) {
    std::cerr << e;
    throw;
  }
  return checkQueryPrimitive(xpath);
}

void BasicXPathReader::getPrimitiveString(const std::string& xpath, std::string& result)
{
  // libxml2 returns a copy of the content, which Text frees once result has been assigned.
  result = plain(Text(xmlNodeGetContent(selectElement(xpath))).get());
  lastResult.reset();
}

template <Primitive T> void BasicXPathReader::get(const std::string& xpath, T& result)
{
  getPrimitive(xpath, result, typeName<T>);
}

template <Primitive T> void BasicXPathReader::getPrimitive(const std::string& xpath, T& result, const char* type)
{
  std::string text;
  getPrimitiveString(xpath, text);
  switch (convert(text, result)) {
  case Conversion::done:
    return;
  case Conversion::notAValue:
    throw "XPath Query: " + xpath + ": Error: Failed to convert query result string: " + text + " to " + type;
  case Conversion::notASingleValue:
    throw "XPath Query: " + xpath + ": Error: query result " + text + " does not contain a single " + type;
  }
}

// Edits the tree in place. selectElement has ensured there are no child elements that replacing
// the content would discard.
void BasicXPathReader::setPrimitiveString(const std::string& xpath, const std::string& value)
{
  xmlNode* element = selectElement(xpath);
  // Added as text, so that an ampersand stays one.
  xmlNodeSetContent(element, nullptr);
  xmlNodeAddContentLen(element, xml(value), static_cast<int>(value.size()));
  lastResult.reset();
}

int BasicXPathReader::count(const std::string& xpath)
{
  const std::string counted = "count(" + xpath + ")";
  // XPath numbers are doubles, so three matches arrive as 3.0 and are returned as 3; no match
  // gives 0, not an exception.
  evaluateXPath(counted);
  if (lastResult->type != XPATH_NUMBER) throw "XPath Query: " + counted + " did not succeed\n";
  const int number = static_cast<int>(lastResult->floatval);
  lastResult.reset();
  return number;
}

void BasicXPathReader::getAttributeString(const std::string& xpath, const std::string& attribute, std::string& result)
{
  evaluateXPath(xpath);
  checkQuery(xpath);
  // Uniqueness is tested first because string() takes just the first node of a set and would hide
  // further matches.
  if (size(*lastResult) != 1) throw "XPath Query: " + xpath + " does not identify a unique node";
  try {
    // For "/r/a" and "id" this evaluates string(/r/a/@id). An absent attribute yields an empty
    // string and no exception.
    evaluateXPath("string(" + xpath + "/@" + attribute + ")");
  } catch (const std::string&) {
    throw "Failed to find attribute: " + attribute + " on node selected by XPath Query: " + xpath;
  }
  if (lastResult->type != XPATH_STRING)
    throw "Query for attribute: " + attribute + " on node selected by XPath Query: " + xpath +
        " didn't return a string value";
  result = plain(lastResult->stringval);
  lastResult.reset();
}

template <Primitive T>
void BasicXPathReader::getAttribute(const std::string& xpath, const std::string& attribute, T& result)
{
  getPrimitiveAttribute(xpath, attribute, result, typeName<T>);
}

template <Primitive T>
void BasicXPathReader::getPrimitiveAttribute(const std::string& xpath, const std::string& attribute, T& result,
                                             const char* type)
{
  std::string text;
  // An absent attribute arrives here as empty text, which convert reports as notAValue.
  getAttributeString(xpath, attribute, text);
  const std::string where = " for attribute " + attribute + " on node identified by XPath: " + xpath;
  switch (convert(text, result)) {
  case Conversion::done:
    return;
  case Conversion::notAValue:
    throw "Failed to convert attribute string: " + text + " to type " + type + where;
  case Conversion::notASingleValue:
    throw "Attribute string: " + text + where + " doesn't contain a single " + type;
  }
}

// The template bodies are in this source file, so other files can link only against the types
// instantiated here.
#define INSTANTIATE(T)                                                                                                 \
  template void BasicXPathReader::get(const std::string&, T&);                                                         \
  template void BasicXPathReader::getPrimitive(const std::string&, T&, const char*);                                   \
  template void BasicXPathReader::getAttribute(const std::string&, const std::string&, T&);                            \
  template void BasicXPathReader::getPrimitiveAttribute(const std::string&, const std::string&, T&, const char*);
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

} // namespace XMLXPathReader
