/*
 * Checks the exact text that the simple writer lays out, and the calls it refuses. TextWriter
 * supplies the stream through getOstream(), so the tests can compare the whole output, blanks
 * included. A document has one root: content needs an open tag, and once the root is closed no
 * other may follow.
 */
#include "xml/thrown.h"
#include "xml_simplewriter.h"

#include <gtest/gtest.h>

#include <sstream>

using XMLWriterAPI::Attribute;

namespace {

class TextWriter : public XMLWriterAPI::XMLSimpleWriter
{
public:
  std::ostream& getOstream() override { return text; }
  std::ostringstream text;
};

TEST(SimpleWriter, LaysOutADocument)
{
  TextWriter xml;
  xml.writePrologue(xml.text);
  // The attribute with an empty value is left out. Numbers in attributes get six digits,
  // 1.23457e+06, while write() gives a double 15.
  xml.openTag("p", "root", {Attribute("q", "n", 0), Attribute("none", ""), Attribute("", "x", 1234567.0)});
  xml.openTag("real");
  xml.write(1.0 / 3);
  xml.closeTag();
  xml.openTag("mixed");
  xml.write(0.1f);
  xml.write(true);
  xml.write(short(-4));
  // write() does not escape: the text appears as it is, < and & included.
  xml.write("a<b&c");
  xml.write(1e100);
  xml.closeTag();
  xml.emptyTag("empty", {Attribute("t", false), Attribute("t", 0.1f)});
  xml.openTag("open");
  xml.closeTag();
  xml.openTag("raw");
  xml.writeXML("<r/>");
  xml.closeTag();
  xml.closeTag();
  EXPECT_EQ(xml.text.str(), R"(<?xml version="1.0"?>


<p:root  q:n="0"  x="1.23457e+06">
  <real>0.333333333333333</real>
  <mixed>0.1true-4a<b&c1e+100</mixed>
  <empty  t="false"  t="0.1"/>
  <open>
  </open>
  <raw><r/>

  </raw>
</p:root>)");
}

TEST(SimpleWriter, RefusesWhatIsNoDocument)
{
  TextWriter xml;
  EXPECT_EQ(thrown([&] { xml.write(1); }), "Attempt to write before opening root tag\n");
  EXPECT_EQ(thrown([&] { xml.closeTag(); }), "Attempt to close non existent tag");
  // An empty tag counts as the root as well, so the document is complete after it.
  xml.emptyTag("root");
  EXPECT_EQ(thrown([&] { xml.openTag("p", "more"); }),
            "Attempt to write second root tag -- this is not XML compliant: tagname = more\n");
  EXPECT_EQ(thrown([&] { xml.write(1.0); }), "Attempt to write before opening root tag\n");
  // The refused calls must not leave a trace in the output.
  EXPECT_EQ(xml.text.str(), "\n<root/>");
}

} // namespace
