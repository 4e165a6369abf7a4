/*
 * Checks the XPath reader on its own: converting values, reporting bad queries, sharing a document
 * between readers, printing, and parsing broken or unusual input. A reader is opened on a stream
 * or a file, or on a node of another reader, and then answers queries relative to its node. The
 * fixture silences libxml2 for the length of each test, since many of them provoke errors.
 * Failures are compared by their whole message through thrown(), which gives "nothing" for a call
 * that succeeds. A reader has to remain usable after a failed query, so several tests ask again
 * with the same one.
 */
#include "basic_xpath_reader.h"
#include "xml/thrown.h"

#include <gtest/gtest.h>
#include <libxml/xmlerror.h>

#include <fstream>
#include <sstream>

using XMLXPathReader::BasicXPathReader;

namespace {

void keepQuiet(void*, const char*, ...) {}

class XPathReader : public testing::Test
{
protected:
  // The handler is global to libxml2, hence the reset to its default in TearDown.
  void SetUp() override { xmlSetGenericErrorFunc(nullptr, keepQuiet); }
  void TearDown() override { xmlSetGenericErrorFunc(nullptr, nullptr); }

  static void open(BasicXPathReader& xml, const std::string& text)
  {
    std::istringstream is(text);
    xml.open(is);
  }
};

// Gives either the converted value as text or the message of the failure, so that one comparison
// covers both. The value starts at zero, and bools are printed as words. The text goes into the
// document unescaped, so it must not contain < or &.
template <class T> std::string convert(const std::string& text)
{
  std::istringstream is("<a>" + text + "</a>");
  BasicXPathReader xml(is);
  T value{};
  const std::string failure = thrown([&] { xml.get("/a", value); });
  std::ostringstream result;
  result << std::boolalpha << value;
  return failure == "nothing" ? result.str() : failure;
}

TEST_F(XPathReader, ConvertsOneValueAndNothingElse)
{
  EXPECT_EQ(convert<int>(" 7\n"), "7");
  EXPECT_EQ(convert<short>("-32768"), "-32768");
  EXPECT_EQ(convert<unsigned long>("18446744073709551615"), "18446744073709551615");
  EXPECT_EQ(convert<double>("-1.5e-3"), "-0.0015");
  EXPECT_EQ(convert<bool>("true"), "true");

  // This message is for text from which no value can be read at all: it is empty, out of range
  // like 70000 for a 16-bit type, or another word than true or false.
  const std::string failed = "XPath Query: /a: Error: Failed to convert query result string: ";
  EXPECT_EQ(convert<int>(""), failed + " to int");
  EXPECT_EQ(convert<int>("99999999999"), failed + "99999999999 to int");
  EXPECT_EQ(convert<bool>("True"), failed + "True to bool");
  EXPECT_EQ(convert<bool>("1"), failed + "1 to bool");
  EXPECT_EQ(convert<unsigned short>("70000"), failed + "70000 to unsigned short int");

  // Here a value was read but something is left behind it: the 8 in "7 8", and the ".5" of "2.5",
  // whose 2 alone would have passed as a long.
  const std::string notSingle = "XPath Query: /a: Error: query result ";
  EXPECT_EQ(convert<int>("7 8"), notSingle + "7 8 does not contain a single int");
  EXPECT_EQ(convert<long>("2.5"), notSingle + "2.5 does not contain a single long int");
}

TEST_F(XPathReader, SaysWhatIsWrongWithAQueryAndGoesOn)
{
  BasicXPathReader xml;
  std::string text;
  EXPECT_EQ(thrown([&] { xml.get("/a", text); }), "Attempting to execute a query on an empty Reader");

  open(xml, "<a n='5'><b>1</b><b>2</b><c><d> x </d></c></a>");
  const struct
  {
    const char *query, *message;
  } cases[] = {
      {"/a/b", "XPath Query: /a/b did not return unique node. nodes returned = 2\n"},
      {"/a/x", "XPath Query: /a/x did not return unique node. nodes returned = 0\n"},
      {"a/c/d", "XPath Query: a/c/d did not return unique node. nodes returned = 0\n"}, // relative to nowhere
      {"/a/c", "XPath Query: /a/c returned non-simple node\n"},
      {"/a/@n", "XPath Query: /a/@n returned a non-element node\n"},
      {"1 + 1", "XPath Query: 1 + 1 didn't return a node_set\n"},
      {"/a[", "XPath Query /a[ Failed! \n"},
  };
  for (const auto& [query, message] : cases) {
    EXPECT_EQ(thrown([&] { xml.get(query, text); }), message);
    // After each failure the same reader has to answer a good query, and with all its blanks: a
    // string is not trimmed.
    EXPECT_EQ(thrown([&] { xml.get("/a/c/d", text); }), "nothing");
    EXPECT_EQ(text, " x ");
  }
  EXPECT_EQ(xml.count("//b"), 2);
  // Counting nothing is no error, whereas get() insists on exactly one node.
  EXPECT_EQ(xml.count("/a/x"), 0);
  EXPECT_EQ(thrown([&] { xml.count("/a["); }), "XPath Query count(/a[) Failed! \n");
}

TEST_F(XPathReader, SubReadersShareTheDocumentAndOutliveTheirParent)
{
  auto parent = std::make_unique<BasicXPathReader>();
  open(*parent, "<a xmlns:q='urn:q'><b><q:c>4</q:c></b><c>5</c></a>");
  // Registered before the readers below are made, which take the prefix over: b and deeper both
  // use p without registering it themselves.
  parent->registerNamespace("p", "urn:q");
  BasicXPathReader b(*parent, "/a/b"), broken;
  BasicXPathReader deeper(b, "p:c");
  // A failed open leaves broken closed, so the next line can use it as a parent that must be
  // refused.
  EXPECT_EQ(thrown([&] { broken.open(*parent, "/a/x"); }),
            "XPath Query: /a/x did not return unique node. nodes returned = 0\n");
  EXPECT_EQ(thrown([&] { BasicXPathReader(broken, "/a"); }), "char: Attempting to clone a closed Reader");
  // The readers b and deeper must keep the document alive from here on.
  parent.reset();

  int value = 0;
  b.get("p:c", value);
  EXPECT_EQ(value, 4);
  // A path that begins with a slash starts from the root of the document, even in a reader that
  // stands on b.
  b.get("/a/c", value);
  EXPECT_EQ(value, 5);

  // Any text can be set, and every reader of the document sees it.
  const std::string text = "1 < 2 && \"3\" &amp; > 0";
  b.setPrimitiveString("/a/c", text);
  std::string seen;
  deeper.get("/a/c", seen);
  EXPECT_EQ(seen, text);
  b.close();
  // Closing twice must do no harm; the document has to stay, as deeper still uses it.
  b.close();
  deeper.get(".", value);
  EXPECT_EQ(value, 4);
}

TEST_F(XPathReader, ReadsAttributes)
{
  BasicXPathReader xml;
  open(xml, "<a><b n=' 3 ' s='two words'/><c/><c/></a>");
  int number = 0;
  std::string text;
  xml.getAttribute("/a/b", "n", number);
  EXPECT_EQ(number, 3);
  xml.getAttribute("/a/b", "s", text);
  EXPECT_EQ(text, "two words");
  // A missing attribute reads as an empty string. That is fine for text, but leaves nothing to
  // convert to a number.
  xml.getAttribute("/a/b", "none", text);
  EXPECT_EQ(text, "");

  const std::string where = " for attribute none on node identified by XPath: /a/b";
  EXPECT_EQ(thrown([&] { xml.getAttribute("/a/b", "none", number); }),
            "Failed to convert attribute string:  to type int" + where);
  // The first call succeeds and the second fails, because there are two c elements.
  EXPECT_EQ(thrown([&] { xml.getAttribute("/a/b", "n", text), xml.getAttribute("/a/c", "n", text); }),
            "XPath Query: /a/c does not identify a unique node");
  EXPECT_EQ(thrown([&] { xml.getAttribute("/a/b", "[", text); }),
            "Failed to find attribute: [ on node selected by XPath Query: /a/b");
  // With this name the query turns into a comparison, which gives a truth value instead of a
  // string.
  EXPECT_EQ(thrown([&] { xml.getAttribute("/a/b", "n) = (3", text); }),
            "Query for attribute: n) = (3 on node selected by XPath Query: /a/b didn't return a string value");
  // Opening again replaces the document, so the attribute that was missing now exists, with one
  // number too many.
  open(xml, "<a><b none='1 2'/></a>");
  EXPECT_EQ(thrown([&] { xml.getAttribute("/a/b", "none", number); }),
            "Attribute string: 1 2" + where + " doesn't contain a single int");
}

TEST_F(XPathReader, PrintsNodesInTheirOrder)
{
  BasicXPathReader xml;
  open(xml, "<a/>"); // of a process's first document blanks are kept
  open(xml, "<a><b>1</b> <b n='2'><c/></b> <d>&lt;3</d></a>");
  BasicXPathReader b(xml, "/a/b[2]"), a(xml, "/a");
  const auto printed = [](auto print) {
    std::ostringstream os;
    print(os);
    return os.str();
  };
  EXPECT_EQ(printed([&](auto& os) { b.print(os); }), "<b n=\"2\">\n      <c/>\n    </b>\n");
  // The children come one to a line, and the blanks that stood between them in the document are
  // gone.
  EXPECT_EQ(printed([&](auto& os) { a.printChildren(os); }),
            "<b>1</b>\n<b n=\"2\">\n      <c/>\n    </b>\n<d>&lt;3</d>\n");
  const std::string root = printed([&](auto& os) { b.printRoot(os); });
  // Only the two ends are compared: the root is printed although b stands deeper, and no line
  // break follows it.
  EXPECT_EQ(root.substr(0, 3) + root.substr(root.size() - 4), "<a></a>");
  EXPECT_EQ(printed([&](auto& os) { xml.printXPathNode(os, "//b[1] | //d"); }), "<b>1</b>\n<d>&lt;3</d>\n");
  EXPECT_EQ(printed([&](auto& os) { b.printDoc(os); }),
            "<?xml version=\"1.0\"?>\n<a>\n  <b>1</b>\n  <b n=\"2\">\n    <c/>\n  </b>\n  <d>&lt;3</d>\n</a>\n\n");
  EXPECT_EQ(printed([](auto& os) { BasicXPathReader().printRoot(os); }), "");
}

// A query that fails its check leaves its result behind.
TEST_F(XPathReader, DescribesItsLastResult)
{
  const std::string nodeSet = "======== QUERY RESULT IS A NODE_SET ========\n====== NODE DUMP START ========\n";
  // A successful get() clears its result, which explains the NULL for the first query. The others
  // are valid XPath but not what get() wants, a single element, so they fail after the evaluation
  // and their result is still there to print. The last one selects a text node.
  const std::pair<std::string, std::string> cases[] = {
      {"/a/b", "Query Result is NULL\n"},
      {"1 + 2", "======== QUERY RESULT IS A NUMBER =========\n===== Value is: 3\n"},
      {"1 < 2", "======== QUERY RESULT IS A BOOLEAN ========\n===== Value is: true\n"},
      {"name(/*)", "======== QUERY RESULT IS A STRING =========\n======== Value is: a\n"},
      {"/a/b/text()", nodeSet + "Nset is 1\nMuch Weirdness\n\n======= NODE DUMP END =========\n"}};
  BasicXPathReader xml;
  open(xml, "<a><b>1</b></a>");
  for (const auto& query : cases) {
    std::string text;
    // The message does not matter here; thrown() just keeps the expected failure from ending the
    // test.
    thrown([&] { xml.get(query.first, text); });
    std::ostringstream os;
    xml.printQueryResult(os);
    EXPECT_EQ(os.str(), query.second);
  }

  // The nodes themselves go to standard output.
  std::string text;
  // Two nodes are one too many for get(), so the set remains. It contains the document itself,
  // which is printed with its declaration, followed by b.
  thrown([&] { xml.get("/ | /a/b", text); });
  std::ostringstream os;
  testing::internal::CaptureStdout();
  xml.printQueryResult(os);
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "<?xml version=\"1.0\"?>\n<a><b>1</b></a>\n<b>1</b>");
  EXPECT_EQ(os.str(), nodeSet + "Nset is 2\nNodeSet contains Document node\n\n======= NODE DUMP END =========\n");
}

// Whatever a file holds, reading it ends in a document or in one message.
TEST_F(XPathReader, SurvivesBrokenDocuments)
{
  // Holds many kinds of markup in little space: a declaration, an entity with a character
  // reference, an attribute, a comment, a CDATA section and a namespace.
  const std::string document = "<?xml version='1.0'?><!DOCTYPE a [<!ENTITY e 'x&#65;'>]>"
                               "<a n='1'><!-- c --><b>&e;&amp;</b><![CDATA[<]]><c xmlns:p='u'><p:d/></c></a>";
  BasicXPathReader xml;
  const auto tryToRead = [&](const std::string& text) {
    std::ostringstream os;
    // Text that still parses is also printed and searched, so that a damaged but accepted document
    // is walked through as well.
    const std::string failure = thrown([&] { open(xml, text), xml.printRoot(os), xml.count("//*"); });
    EXPECT_TRUE(failure == "nothing" || failure == "char: Could not parse document") << failure << " for " << text;
  };
  // Tries each beginning of the document, and then each single character replaced by one of six.
  // The zero byte reaches the stream because a std::string carries its length, and \xff does not
  // occur in UTF-8.
  for (std::size_t i = 0; i < document.size(); ++i) {
    tryToRead(document.substr(0, i));
    for (const char c : {'\0', '<', '>', '&', '"', '\xff'}) {
      std::string changed = document;
      changed[i] = c;
      tryToRead(changed);
    }
  }
  std::string deep;
  // 200000 nested tags, none of them closed, have to end in the message and not in an exhausted
  // stack.
  for (int i = 0; i < 200000; ++i) deep += "<a>";
  tryToRead(deep);
  // A directory may be opened like a file on some systems but holds no text to parse.
  EXPECT_EQ(thrown([&] { xml.open("."); }), "char: Could not parse document");
  EXPECT_EQ(thrown([] { BasicXPathReader("no such file"); }), "char: Could not parse document");
}

// What is printed has to be read again without the document's declarations.
TEST_F(XPathReader, ReplacesADocumentsOwnEntities)
{
  BasicXPathReader xml;
  open(xml, "<!DOCTYPE a [<!ENTITY mass '0.05'>]><a><b>&mass;</b></a>");
  std::ostringstream os;
  // The children are printed without the DOCTYPE, so a remaining &mass; would have no meaning for
  // the next parser.
  BasicXPathReader(xml, "/a").printChildren(os);
  EXPECT_EQ(os.str(), "<b>0.05</b>\n");

  std::string many; // a few hundred kilobytes that stand for gigabytes
  // 100000 references of 3 characters and a text of 100000 make about 400 kB, but expanded they
  // would be 10^10 characters.
  for (int i = 0; i < 100000; ++i) many += "&e;";
  EXPECT_EQ(
      thrown([&] { open(xml, "<!DOCTYPE a [<!ENTITY e '" + std::string(100000, 'x') + "'>]><a>" + many + "</a>"); }),
      "char: Could not parse document");
}

// Nothing is read for a document, and nothing of it is left out without a word.
TEST_F(XPathReader, RefusesReferencesToTextOutsideTheDocument)
{
  // The file really exists and holds well-formed XML, so a refusal cannot come from failing to
  // find it. The process number keeps simultaneous runs apart.
  const std::string file = testing::TempDir() + "xml_more_" + std::to_string(getpid());
  std::ofstream(file) << "<b/>";
  // With dtd the entity may be declared in a.dtd. An undeclared entity is then no error of form
  // under the XML rules, so a parser could drop the reference in silence.
  const std::string more = "<!ENTITY more SYSTEM 'file://" + file + "'>", dtd = "<!DOCTYPE a SYSTEM 'a.dtd' [",
                    parameter = "<!ENTITY % more SYSTEM 'file://" + file + "'>";
  BasicXPathReader xml;
  // The reference to more stands in the text, inside another entity, in an attribute, or among the
  // declarations as %more;. Each time the message has to name it.
  for (const std::string& document : {
           "<!DOCTYPE a [" + more + "]><a>&more;</a>",
           "<!DOCTYPE a [" + more + "<!ENTITY own '1&more;'>]><a>&own;</a>",
           dtd + "]><a>&more;</a>",
           dtd + "]><a n='1&more;'/>",
           dtd + "<!ENTITY own '1&more;'>]><a n='&own;'/>",
           dtd + "%more;]><a/>",
           "<!DOCTYPE a [" + parameter + "%more;]><a/>",
       })
    EXPECT_EQ(thrown([&] { open(xml, document); }), "The document refers to the entity more, whose text is not in it")
        << document;

  std::string text;
  // Declaring outside entities without using them is allowed. The parameter entity own has its
  // text in the document, so it is expanded and declares e as 1; &lt; is built into XML.
  open(xml, dtd + more + parameter + "<!ENTITY % own '<!ENTITY e \"1\">'>%own;]><a>&e;&lt;</a>");
  xml.get("/a", text);
  EXPECT_EQ(text, "1<");
  std::remove(file.c_str());
}

} // namespace
