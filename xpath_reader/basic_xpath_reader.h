// One process's XML reader: a parsed document, queried by XPath for strings, numbers and sub-documents.
#pragma once

#include <concepts>
#include <iosfwd>
#include <memory>
#include <string>
#include <utility>
#include <vector>

struct _xmlDoc;
struct _xmlNode;
struct _xmlXPathContext;
struct _xmlXPathObject;

namespace XMLXPathReader {

extern bool xpath_is_initialised;
void initXPath();

using NameSpace = std::pair<std::string, std::string>; // prefix, URI

template <class T>
concept Primitive = std::same_as<T, bool> || std::same_as<T, double> || std::same_as<T, float> ||
    std::same_as<T, unsigned long> || std::same_as<T, long> || std::same_as<T, unsigned short> ||
    std::same_as<T, short> || std::same_as<T, unsigned int> || std::same_as<T, int>;

// Reads values from an XML document by XPath queries. Throws a std::string on failure, but a const char* when a
// document cannot be parsed or the parent of a sub-reader is closed. Stays usable after a failed query.
class BasicXPathReader
{
public:
  BasicXPathReader();
  explicit BasicXPathReader(std::istream& is);
  explicit BasicXPathReader(const std::string& filename);
  BasicXPathReader(BasicXPathReader& parent, const std::string& xpath);
  BasicXPathReader(const BasicXPathReader&) = delete;
  BasicXPathReader& operator=(const BasicXPathReader&) = delete;
  ~BasicXPathReader();

  // Reads a whole document from the stream. Queries on it use absolute paths, such as "/root/name".
  void open(std::istream& is);
  void open(const std::string& filename);

  // Opens this reader on the one element of the parent's document that xpath selects. Relative queries start there.
  void open(BasicXPathReader& parent, const std::string& xpath);
  void close();
  void registerNamespace(const std::string& prefix, const std::string& uri);

  void get(const std::string& xpath, std::string& result) { getPrimitiveString(xpath, result); }
  template <Primitive T> void get(const std::string& xpath, T& result);
  template <Primitive T> void getPrimitive(const std::string& xpath, T& result, const char* type);
  void getPrimitiveString(const std::string& xpath, std::string& result);
  void setPrimitiveString(const std::string& xpath, const std::string& value);
  int count(const std::string& xpath);

  void getAttribute(const std::string& xpath, const std::string& attribute, std::string& result)
  {
    getAttributeString(xpath, attribute, result);
  }
  template <Primitive T> void getAttribute(const std::string& xpath, const std::string& attribute, T& result);
  template <Primitive T>
  void getPrimitiveAttribute(const std::string& xpath, const std::string& attribute, T& result, const char* type);
  void getAttributeString(const std::string& xpath, const std::string& attribute, std::string& result);

  void print(std::ostream& os);         // this reader's node
  void printChildren(std::ostream& os); // its element children
  void printRoot(std::ostream& os);     // the document's root element
  void printXPathNode(std::ostream& os, const std::string& xpath);
  void printNode(std::ostream& os, _xmlNode* node);
  void printDoc(std::ostream& os);
  void printQueryResult(std::ostream& os);

private:
  struct Free
  {
    void operator()(_xmlXPathContext* context) const;
    void operator()(_xmlXPathObject* result) const;
  };

  void parse(const std::string& text, const std::string& failure);
  void evaluateXPath(const std::string& xpath);
  void checkQuery(const std::string& xpath) const;
  _xmlNode* checkQueryPrimitive(const std::string& xpath) const;
  _xmlNode* selectElement(const std::string& xpath);

  // Declared first, to be destroyed last: the contexts and results of queries point into the document.
  std::shared_ptr<_xmlDoc> document;
  _xmlNode* node = nullptr; // where relative queries start
  std::unique_ptr<_xmlXPathContext, Free> context;
  std::unique_ptr<_xmlXPathObject, Free> lastResult;
  std::vector<NameSpace> namespaces;
};

} // namespace XMLXPathReader
