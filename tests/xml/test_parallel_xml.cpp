/*
 * Checks that XML written and read by a parallel program gives the same values, and the same
 * errors, on every node. Text exists on the primary node alone: the tests feed the other nodes a
 * decoy and expect empty output from them, while values read must agree everywhere. Most tests
 * write into a buffer, open a reader on it and compare either the values or the squeezed text.
 * Reads, opens and writes are therefore made by all nodes in the same order. Errors that can be
 * caught are compared through thrown(), which gives "nothing" if a step succeeds; those that end
 * the program are fatal tests.
 */
#include "skua.h"
#include "support/fatal_cases.h"
#include "wren_parscalar_specific.h"
#include "wren_xmlio.h"
#include "xml/thrown.h"

#include <gtest/gtest.h>
#include <libxml/xmlerror.h>

#include <cctype>
#include <functional>
#include <limits>
#include <memory>

using namespace Wren;

namespace Physics {

struct Quark
{
  double mass = 0;
  multi1d<int> momentum;
};

struct Hadron
{
  std::string name;
  multi1d<Quark> quarks;
};

// Found by the arrays' templates although it stands after them.
void read(XMLReader& xml, const std::string& path, Quark& quark)
{
  // The reader of the group makes the names below relative to path, so the same function serves a
  // single record and an element of an array, where path is something like elem[2].
  XMLReader group(xml, path);
  read(group, "mass", quark.mass);
  read(group, "momentum", quark.momentum);
}

void write(XMLWriter& xml, const std::string& path, const Quark& quark)
{
  // Each push needs its pop: the tag stays open until then, and whatever is written next would
  // land inside this record.
  push(xml, path);
  write(xml, "mass", quark.mass);
  write(xml, "momentum", quark.momentum);
  pop(xml);
}

void read(XMLReader& xml, const std::string& path, Hadron& hadron)
{
  XMLReader group(xml, path);
  read(group, "name", hadron.name);
  read(group, "quarks", hadron.quarks);
}

void write(XMLWriter& xml, const std::string& path, const Hadron& hadron)
{
  push(xml, path);
  write(xml, "name", hadron.name);
  write(xml, "quarks", hadron.quarks);
  pop(xml);
}

} // namespace Physics

namespace {

// Stands in for libxml2's own error handler, which would print each of the parse errors provoked
// here.
void keepQuiet(void*, const char*, ...) {}

// A stream with this text on the primary node, and with another one where nobody may look.
std::istringstream onPrimary(const std::string& text)
{
  return std::istringstream(Skua_is_primary_node() ? text : "<never><read>");
}

std::string printed(XMLReader& xml)
{
  std::ostringstream os;
  xml.printCurrentContext(os);
  return os.str();
}

// Runs on several numbers of processes may share a folder.
std::string ownName(const std::string& name)
{
  return name + "." + std::to_string(Skua_get_number_of_nodes()) + ".xml";
}

// Of XML text, as its writers lay it out: what is left without the blanks between tags.
std::string squeezed(const std::string& text)
{
  std::string result;
  // Blanks are dropped at the start and directly after a '>', until another character comes. Hence
  // "<a>\n  <b>x y</b>\n</a>" becomes "<a><b>x y</b></a>", with the blank inside the text kept;
  // blanks that begin a text are lost as well.
  bool blanks = true;
  for (const char c : text) {
    if (blanks && std::isspace(c)) continue;
    blanks = c == '>';
    result += c;
  }
  return result;
}

// Writes the values as a list and the first of them as a single element, since these are separate
// overloads, and reads both back by absolute paths. The list must not be empty, because values[0]
// is used. The sizes are asserted before the loop, so that it cannot index past the end of a
// shorter result.
template <class T> void expectRoundTrip(const multi1d<T>& values)
{
  XMLBufferWriter xml;
  push(xml, "a");
  write(xml, "list", values);
  write(xml, "single", values[0]);
  pop(xml);
  XMLReader back(xml);
  multi1d<T> list;
  T single{};
  read(back, "/a/list", list);
  read(back, "/a/single", single);
  EXPECT_EQ(single, values[0]);
  ASSERT_EQ(list.size(), values.size());
  for (int i = 0; i < values.size(); ++i) EXPECT_EQ(list[i], values[i]);
}

template <class T> multi1d<T> array(std::initializer_list<T> values)
{
  multi1d<T> result(static_cast<int>(values.size()));
  std::copy(values.begin(), values.end(), result.begin());
  return result;
}

template <class T> void expectExtremesToSurvive()
{
  using limits = std::numeric_limits<T>;
  // For the unsigned types lowest() is 0, so there the extremes are 0 and the largest value.
  expectRoundTrip(array<T>({limits::max(), limits::lowest(), 0, 1}));
}

TEST(ParallelXML, EveryTypeComesBackOnEveryNode)
{
  expectExtremesToSurvive<int>();
  expectExtremesToSurvive<unsigned int>();
  expectExtremesToSurvive<short>();
  expectExtremesToSurvive<unsigned short>();
  expectExtremesToSurvive<long>();
  expectExtremesToSurvive<unsigned long>();
  // The comparison after the round trip is exact, so the numbers are chosen to survive as decimal
  // text: none of them needs more than 15 significant digits as a double, or 7 as a float. A third
  // would not come back from 15 digits.
  expectRoundTrip(array<double>({0.1, -1.5e-300, 1e100, 123456789012345}));
  expectRoundTrip(array<float>({0.25f, -1.5e-30f, 1234567}));
  expectRoundTrip(array<bool>({true, false, true}));
  // Blanks at the ends, an empty string and a line break would all be lost if strings were kept as
  // one list separated by blanks, as numbers are.
  expectRoundTrip(array<std::string>({" two words ", "", "line\nbreak"}));
}

TEST(ParallelXML, RecordsNestAsElements)
{
  using namespace Physics;
  Hadron pion{"pion", multi1d<Quark>(2)};
  pion.quarks[0] = {0.05, array<int>({0, 0, 1})};
  // An empty list is written as an empty element and has to come back with size 0, not as a
  // failure.
  pion.quarks[1] = {0.5, multi1d<int>(0)};
  XMLBufferWriter xml;
  write(xml, "hadron", pion);

  XMLReader back(xml);
  EXPECT_EQ(squeezed(printed(back)), "<hadron><name>pion</name><quarks>"
                                     "<elem><mass>0.05</mass><momentum>0 0 1</momentum></elem>"
                                     "<elem><mass>0.5</mass><momentum/></elem></quarks></hadron>");
  Hadron copy;
  read(back, "/hadron", copy);
  EXPECT_EQ(copy.name, "pion");
  ASSERT_EQ(copy.quarks.size(), 2);
  EXPECT_EQ(copy.quarks[0].momentum[2], 1);
  EXPECT_EQ(copy.quarks[1].mass, 0.5);
  EXPECT_EQ(copy.quarks[1].momentum.size(), 0);
}

// Every node learns of a failure that only the primary node sees, and the next query finds all of them in step.
TEST(ParallelXML, FailuresAreTheSameOnEveryNode)
{
  xmlSetGenericErrorFunc(nullptr, keepQuiet);
  // Each part serves one failure: b is there twice, c has a child element, word is no number,
  // 99999999999 is beyond the range of a 32-bit int, and the second elem of q has an empty mass.
  // The number 7 in d is what the query after each failure reads.
  std::istringstream is = onPrimary("<a><b>1</b><b>2</b><word>x</word><list>4 4 99999999999</list><c><d>7</d></c>"
                                    "<q><elem><mass>1</mass><momentum>1</momentum></elem><elem><mass/></elem></q></a>");
  XMLReader xml(is);
  int number = 0;
  double real = 0;
  std::string text;
  multi1d<int> list;
  multi1d<Physics::Quark> quarks;
  const struct
  {
    // The exact message that the step has to throw. In messages about arrays the element is
    // counted from 0 but the query from 1, so element 1 goes with elem[2].
    std::string message;
    std::function<void()> step;
  } cases[] = {
      {"XPath Query: /a/x did not return unique node. nodes returned = 0\n", [&] { read(xml, "/a/x", number); }},
      {"XPath Query: /a/b did not return unique node. nodes returned = 2\n", [&] { read(xml, "/a/b", text); }},
      {"XPath Query: /a/c returned non-simple node\n", [&] { read(xml, "/a/c", text); }},
      {"XPath Query: /a/word: Error: Failed to convert query result string: x to double",
       [&] { read(xml, "/a/word", real); }},
      {"XPath Query count(/a[) Failed! \n", [&] { xml.count("/a["); }},
      {"XPath Query: /a/x did not return unique node. nodes returned = 0\n", [&] { XMLReader(xml, "/a/x"); }},
      {"Error in reading array /a/list\n", [&] { read(xml, "/a/list", list); }},
      {"Error in reading array /a/word\n", [&] { read(xml, "/a/word", list); }},
      {"Failed to match element 1 of array with query elem[2]\nQuery returned error: "
       "XPath Query: mass: Error: Failed to convert query result string:  to double",
       [&] { read(xml, "/a/q", quarks); }},
      {"Attempting to execute a query on an empty Reader", [&] { read(*std::make_unique<XMLReader>(), "/a", text); }},
      {"Could not parse document",
       [&] {
         // Only the primary node holds the ill-formed text, yet the other nodes have to report the
         // same failure.
         std::istringstream broken = onPrimary("<a><b></a>");
         XMLReader reader(broken);
       }},
      {"Attempting to clone a closed Reader",
       [&] {
         XMLReader closed;
         XMLReader reader(closed, "a");
       }},
  };
  for (const auto& [message, step] : cases) {
    EXPECT_EQ(thrown(step), message);
    // Without this reset the 7 of the previous round would hide a read that did nothing.
    number = 0;
    read(xml, "/a/c/d", number);
    EXPECT_EQ(number, 7);
  }

  // A failed open leaves a closed reader that can be opened again.
  std::istringstream broken = onPrimary("no XML"), good = onPrimary("<a>3</a>");
  // The reader still holds the first document here. The failed open gives that up too, which is
  // why nothing is printed afterwards.
  EXPECT_EQ(thrown([&] { xml.open(broken); }), "Could not parse document");
  EXPECT_FALSE(xml.is_open());
  EXPECT_EQ(printed(xml), "");
  xml.open(good);
  read(xml, "/a", number);
  EXPECT_EQ(number, 3);
  // A null handler puts libxml2's default back; the setting is global and would otherwise outlast
  // the test.
  xmlSetGenericErrorFunc(nullptr, nullptr);
}

TEST(ParallelXML, ListsTakeAnyBlanksAndBothFormsOfTruth)
{
  std::istringstream is =
      onPrimary("<a><i>\n 1\t-2  3 </i><b>1 false 0 true</b><e> </e><r>1 2.5</r><t>1 maybe</t></a>");
  XMLReader xml(is);
  multi1d<int> numbers;
  multi1d<bool> truths;
  read(xml, "/a/i", numbers);
  ASSERT_EQ(numbers.size(), 3);
  EXPECT_EQ(numbers[1], -2);
  read(xml, "/a/b", truths);
  ASSERT_EQ(truths.size(), 4);
  EXPECT_TRUE(truths[0] && !truths[1] && !truths[2] && truths[3]);
  // The array still has its three numbers from before, so a size of 0 shows that reading an
  // element of blanks empties it.
  read(xml, "/a/e", numbers);
  EXPECT_EQ(numbers.size(), 0);
  // One bad entry spoils the whole list: 2.5 is not cut to 2, and below the valid 1 before "maybe"
  // does not save the read.
  EXPECT_EQ(thrown([&] { read(xml, "/a/r", numbers); }), "Error in reading array /a/r\n");
  EXPECT_EQ(thrown([&] { read(xml, "/a/t", truths); }), "Error in reading array /a/t\n");
}

TEST(ParallelXML, GroupsAreCopiedAsElements)
{
  std::istringstream is = onPrimary("<in><group><x>1</x><y n='2'/></group></in>");
  // The three readers differ in what they contribute when written: document gives its root
  // element, group just the children of its node, and empty, which was never opened, nothing at
  // all.
  XMLReader document(is), group(document, "/in/group"), empty;
  EXPECT_TRUE(group.is_derived() && group.is_open() && !document.is_derived());

  XMLBufferWriter inner, xml;
  write(inner, "z", 3);
  push(xml, "out");
  write(xml, "whole", document);
  write(xml, "group", group);
  write(xml, "buffer", inner);
  write(xml, "empty", empty);
  // A char goes out as its number, 65 for 'A', and not as a letter.
  write(xml, "letter", 'A');
  xml.openTag("mixed");
  // Streaming adds no tag of its own, so the children of the group and the content of the buffer
  // become direct children of mixed.
  xml << group << inner;
  xml.closeTag();
  pop(xml);
  XMLReader back(xml);
  EXPECT_EQ(squeezed(printed(back)), "<out><whole><in><group><x>1</x><y n=\"2\"/></group></in></whole>"
                                     "<group><x>1</x><y n=\"2\"/></group><buffer><z>3</z></buffer><empty></empty>"
                                     "<letter>65</letter><mixed><x>1</x><y n=\"2\"/><z>3</z></mixed></out>");
  std::ostringstream element;
  // Unlike streaming, print includes the element that the reader stands on.
  group.print(element);
  EXPECT_EQ(squeezed(element.str()), "<group><x>1</x><y n=\"2\"/></group>");
}

TEST(ParallelXML, TagsWithPrefixesAndAttributesAreFoundByNamespace)
{
  XMLBufferWriter xml;
  xml.openTag("p", "a", {{"xmlns", "p", std::string("urn:p")}});
  xml.emptyTag("b", {{"n", 1}});
  xml.emptyTag("p", "b", {{"n", 2}});
  xml.openSimple("c");
  xml << "text";
  xml.closeSimple();
  xml.closeTag();
  EXPECT_EQ(xml.printCurrentContext(),
            Skua_is_primary_node()
                ? "\n<p:a  xmlns:p=\"urn:p\">\n  <b  n=\"1\"/>\n  <p:b  n=\"2\"/>\n  <c>text</c>\n</p:a>"
                : "");

  XMLReader back(xml);
  // The prefix differs from the p of the document on purpose: XPath compares the namespace's URI,
  // not the prefix. The registration has to come before the next line, whose query already uses q.
  back.registerNamespace("q", "urn:p");
  XMLReader a(back, "/q:a");
  EXPECT_EQ(a.count("q:b[@n = 2]"), 1);
  // The b with n = 1 was written without a prefix. It lies in no namespace, so q:b must not find
  // it.
  EXPECT_EQ(a.count("q:b[@n = 1]"), 0);
}

TEST(ParallelXML, ArrayWriterCountsItsElements)
{
  XMLBufferWriter xml;
  push(xml, "a");
  // The second argument is the number of elements the array has to get; 0 accepts any number, as
  // the arrays "none" and "one" show.
  XMLArrayWriter some(xml, 2), any(xml, 0);
  for (const char* name : {"first", "second"}) { // used again, it starts afresh
    push(some, name);
    for (int i = 0; i < 2; ++i) {
      // Without a name push opens the next elem, and with a name, once inside an element, an
      // ordinary tag. The pops close them in reverse order: first i, then elem.
      push(some);
      push(some, "i");
      some << i;
      pop(some);
      pop(some);
    }
    pop(some);
  }
  push(any, "none");
  pop(any);
  push(any, "one");
  push(any);
  pop(any);
  pop(any);
  pop(xml);
  XMLReader back(xml);
  const std::string elements = "<elem><i>0</i></elem><elem><i>1</i></elem>";
  EXPECT_EQ(squeezed(printed(back)), "<a><first>" + elements + "</first><second>" + elements +
                                         "</second><none></none><one><elem></elem></one></a>");
}

// The file is read by another parser afterwards.
TEST(ParallelXML, FilesHoldWholeDocuments)
{
  const std::string filename = ownName("everything");
  XMLFileWriter xml;
  EXPECT_FALSE(xml.is_open());
  for (int round = 0; round < 2; ++round) { // a writer can go on to another file
    xml.open(filename, true);
    push(xml, "root");
    write(xml, "round", round);
    write(xml, "list", array<double>({1.5, -2}));
    xml.openTag("elem", {{"site", 3}, {"row", 1}});
    xml.closeTag();
    EXPECT_TRUE(xml.is_open());
    EXPECT_FALSE(xml.fail());
    pop(xml);
    xml.flush();
    // The file is read while its writer is still open. This works because the root tag has been
    // closed and the text flushed; the children counted are round, list and elem.
    EXPECT_EQ(XMLReader(filename).count("/root/*"), 3);
    xml.close();
    EXPECT_FALSE(xml.is_open());
  }
  XMLReader back(filename);
  int round = 0;
  read(back, "/root/round", round);
  // The value 1 shows that the second open replaced the content of the first round instead of
  // adding to it.
  EXPECT_EQ(round, 1);
}

// One node alone may leave the scope of its writers: they wait for nobody, and add no error of their own.
TEST(ParallelXML, WritersAreSilentWhileAnErrorUnwinds)
{
  const std::string message = thrown([] {
    // Writing to /dev/full fails for lack of space on Linux. The writers are destroyed in reverse
    // order, the array first, with one element still open on the primary node; an exception thrown
    // by a destructor during the unwinding would end the program.
    XMLFileWriter full("/dev/full", Skua_is_primary_node()), xml(ownName("unwound"), true);
    XMLArrayWriter array(xml, 1);
    push(array, "a");
    push(array);
    if (Skua_is_primary_node()) throw std::string("only here");
    pop(array);
    pop(array);
  });
  EXPECT_EQ(message, Skua_is_primary_node() ? "only here" : "nothing");
  int same = 1;
  // A transfer that all nodes share comes out right only if none of them is still busy with an
  // earlier one.
  Internal::broadcast(same);
  EXPECT_EQ(same, 1);
}

FATAL_TEST(ParallelXML, MissingFile, "Error opening read file = no_such_file.xml")
{
  XMLReader xml("no_such_file.xml");
}

FATAL_TEST(ParallelXML, UnwritableFile, "Error opening write file = no_such_folder/x.xml")
{
  XMLFileWriter xml("no_such_folder/x.xml", true);
}

FATAL_TEST(ParallelXML, FullDisk, "Error writing file = /dev/full")
{
  // Opening this device works and only writing to it fails, so the message is about writing,
  // unlike that for a missing folder.
  XMLFileWriter xml("/dev/full", true);
  push(xml, "a");
  pop(xml);
}

FATAL_TEST(ParallelXML, MissingElements, "failed to write all the 2 required elements: instead = 1")
{
  XMLBufferWriter xml;
  XMLArrayWriter array(xml, 2);
  push(array, "a");
  push(array);
  pop(array);
  pop(array);
}

FATAL_TEST(ParallelXML, NoElements, "XMLArrayWriter: calling closeStruct but not initialized")
{
  XMLBufferWriter xml;
  // Two elements are promised and one is written before the array is closed.
  XMLArrayWriter array(xml, 2);
  push(array, "a");
  pop(array);
}

FATAL_TEST(ParallelXML, LeftInsideAnElement, "XMLArrayWriter: context stack not empty")
{
  XMLBufferWriter xml;
  // With 0 any number of elements is right, so the tags left open at the end of the scope are the
  // only error. The array is destroyed before the buffer that it writes to.
  XMLArrayWriter array(xml, 0);
  push(array, "a");
  push(array);
}

} // namespace
