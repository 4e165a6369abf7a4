// How a reader prints its nodes, its document and, for diagnosis, its last query result.
#include "basic_xpath_reader.h"

#include <libxml/tree.h>
#include <libxml/xpath.h>

#include <cstdio>
#include <ostream>

namespace XMLXPathReader {

void BasicXPathReader::print(std::ostream& os)
{
  // A closed reader prints nothing here, whereas calling printXPathNode directly on one throws.
  if (document) printXPathNode(os, ".");
}

void BasicXPathReader::printChildren(std::ostream& os)
{
  if (document) printXPathNode(os, "./*");
}

void BasicXPathReader::printRoot(std::ostream& os)
{
  // Goes straight to the tree without a query, so lastResult is left as it was.
  if (document) printNode(os, xmlDocGetRootElement(document.get()));
}

// Prints each selected node on a line of its own. The query replaces any earlier result and is
// itself released at the end, so printQueryResult has to be called before this, not after.
void BasicXPathReader::printXPathNode(std::ostream& os, const std::string& xpath)
{
  evaluateXPath(xpath);
  checkQuery(xpath);
  // Refers into lastResult, which stays valid through the loop because printNode runs no query.
  const xmlNodeSet& nodes = *lastResult->nodesetval;
  for (int i = 0; i < nodes.nodeNr; ++i)
    if (nodes.nodeTab[i]) {
      printNode(os, nodes.nodeTab[i]);
      os << std::endl;
    }
  lastResult.reset();
}

// The parameter hides the member of the same name: what is printed is the node passed in, not the
// reader's own.
void BasicXPathReader::printNode(std::ostream& os, _xmlNode* node)
{
  if (!document) return;
  const std::unique_ptr<xmlBuffer, void (*)(xmlBuffer*)> buffer(xmlBufferCreate(), xmlBufferFree);
  if (!buffer) throw std::string("Failed to create buffer in printNode\n");
  // The 2 is the starting indentation level and the 1 turns formatting on.
  xmlNodeDump(buffer.get(), document.get(), node, 2, 1);
  os << reinterpret_cast<const char*>(xmlBufferContent(buffer.get()));
}

void BasicXPathReader::printDoc(std::ostream& os)
{
  if (!document) return;
  xmlChar* text = nullptr;
  int length = 0;
  xmlDocDumpFormatMemory(document.get(), &text, &length, 1);
  if (!text) throw std::string("xmlDocDumpMemory produced NULL XML-char");
  // Takes ownership before writing, so the text is freed even if the stream throws.
  const std::unique_ptr<xmlChar, void (*)(void*)> owned(text, xmlFree);
  os << reinterpret_cast<const char*>(text) << std::endl;
}

// Meant for use after a query whose result was kept, for instance when checkQueryPrimitive refused
// it; successful value reads release theirs. It leaves lastResult in place.
void BasicXPathReader::printQueryResult(std::ostream& os)
{
  if (!document) return;
  if (!lastResult) {
    os << "Query Result is NULL" << std::endl;
    return;
  }
  // By the numbers of libxml2's result types, some of which it can be built without.
  static const char* const banners[] = {"======== QUERY RESULT IS UNDEFINED =========",
                                        "======== QUERY RESULT IS A NODE_SET ========",
                                        "======== QUERY RESULT IS A BOOLEAN ========",
                                        "======== QUERY RESULT IS A NUMBER =========",
                                        "======== QUERY RESULT IS A STRING =========",
                                        "======== QUERY RESULT IS XPATH_POINT ========",
                                        "======== QUERY RESULT IS XPATH_RANGE ========",
                                        "======== QUERY RESULT IS XPATH_LOCATIONSET =====",
                                        "======== QUERY RESULT IS XPATH_USERS ==========",
                                        "======== QUERY RESULT IS XPATH_XSLT_TREE ======",
                                        "======== DONT KNOW WHAT TO DO WITH QUERY_RESULT ======="};
  // Index of the last banner, used for types beyond the table: a string, type 4, picks the fifth
  // entry, while a type 12 would be capped to 10.
  constexpr unsigned unknown = std::size(banners) - 1;
  os << banners[std::min<unsigned>(lastResult->type, unknown)] << std::endl;

  if (lastResult->type == XPATH_STRING)
    os << "======== Value is: " << reinterpret_cast<const char*>(lastResult->stringval) << std::endl;
  else if (lastResult->type == XPATH_NUMBER)
    os << "===== Value is: " << lastResult->floatval << std::endl;
  else if (lastResult->type == XPATH_BOOLEAN)
    os << "===== Value is: " << (lastResult->boolval ? "true" : "false") << std::endl;
  // The other kinds are finished by now; only node sets have nodes to dump.
  if (lastResult->type != XPATH_NODESET) return;

  os << "====== NODE DUMP START ========" << std::endl;
  const xmlNodeSet* nodes = lastResult->nodesetval;
  if (!nodes)
    os << "====== NODE SET IS NULL =======" << std::endl;
  else
    os << "Nset is " << nodes->nodeNr << std::endl;
  // The null test in the condition lets a missing set skip the loop and still reach the closing
  // banner.
  for (int i = 0; nodes && i < nodes->nodeNr; ++i) {
    xmlNode* node = nodes->nodeTab[i];
    // The query "/" selects the document node, handled in the second branch; attribute and text
    // nodes match neither and get the last message.
    if (node->type == XML_ELEMENT_NODE)
      xmlElemDump(stdout, document.get(), node);
    else if (node->type == XML_DOCUMENT_NODE) {
      os << "NodeSet contains Document node" << std::endl;
      xmlDocDump(stdout, document.get());
    } else
      os << "Much Weirdness" << std::endl;
  }
  // The libxml2 dumps went through stdio's buffer, which is emptied before the closing banner is
  // written.
  std::fflush(stdout);
  os << std::endl << "======= NODE DUMP END =========" << std::endl;
}

} // namespace XMLXPathReader
