// The metadata documents: their exact text, and what is read from other texts.
#include "ibis.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>
#include <vector>

namespace {

// Pins down the XML documents in both directions: values encoded to an exact text, and texts
// decoded to a status and values. A status of 0 is success, and a failed decoding can still leave
// values behind, which the tests check too. The tests share no state: toString() turns a text into
// the library's string for the decoders, and encoded() turns a created info into a text to
// compare.
const std::string declaration = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";

Ibis_String toString(const std::string& text)
{
  Ibis_String s;
  Ibis_string_set(&s, text.c_str());
  return s;
}

// Takes ownership of info and deletes it, so pass one fresh from its create function and don't use
// it afterwards. The result is a copy, made before s goes out of scope.
template <class Info> std::string encoded(int (*encode)(Ibis_String*, Info*), Info* info)
{
  Ibis_String s;
  EXPECT_EQ(encode(&s, info), 0);
  delete info;
  return Ibis_string_ptr(&s);
}

} // namespace

TEST(Info, Text)
{
  const int dims[] = {8, 8, 8, 16};
  // Each extent in dims is followed by a blank, the last one included.
  EXPECT_EQ(encoded(Ibis_encode_file_info, Ibis_create_file_info(4, dims, 0)),
            declaration + "<ploverFile><version>1.1</version><spacetime>4</spacetime><dims>8 8 8 16 </dims>"
                          "<volfmt>0</volfmt></ploverFile>");
  // The sums are written as lower-case hexadecimal without prefix or leading zeros: 0 becomes "0"
  // and 0xABCDEF01 "abcdef01".
  EXPECT_EQ(encoded(Ibis_encode_checksum_info, Ibis_create_checksum_info(0, 0xABCDEF01)),
            declaration + "<ploverChecksum><version>1.0</version><suma>0</suma><sumb>abcdef01</sumb></ploverChecksum>");
  EXPECT_EQ(encoded(Ibis_encode_ILDG_format_info, Ibis_create_ildg_format_info(64, dims)),
            declaration + "<ildgFormat xmlns=\"http://www.lqcd.org/ildg\""
                          " xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\""
                          " xsi:schemaLocation=\"http://www.lqcd.org/ildg filefmt.xsd\">"
                          "<version>1.0</version><field>su3gauge</field><precision>64</precision>"
                          "<lx>8</lx><ly>8</ly><lz>8</lz><lt>16</lt></ildgFormat>");

  // The fifth argument, 0 spins, leaves no spins element in the text expected below.
  std::string record =
      encoded(Ibis_encode_record_info, Ibis_create_record_info(0, "Wren_D3_ColorMatrix", "D", 3, 0, 144, 4));
  // The date differs from run to run, so it is cut out before the comparison; only its ending is
  // checked, and that has to come before the erase.
  const std::size_t begin = record.find("<date>"), end = record.find("</date>");
  ASSERT_NE(end, record.npos);
  EXPECT_EQ(record.substr(end - 3, 3), "UTC");
  // The 7 is the length of "</date>", so the closing tag goes too.
  EXPECT_EQ(record.erase(begin, end + 7 - begin),
            declaration + "<ploverRecord><version>1.0</version><globaldata>0</globaldata>"
                          "<datatype>Wren_D3_ColorMatrix</datatype><precision>D</precision><colors>3</colors>"
                          "<typesize>144</typesize><datacount>4</datacount></ploverRecord>");
}

TEST(Info, ATextThatNoReaderTakesIsNotWritten)
{
  Ibis_String s;
  // The datatype of 600 characters is longer than the 511 a record keeps. Creation returns no
  // status, so the failure shows only when encoding.
  const std::unique_ptr<Ibis_RecordInfo> info(
      Ibis_create_record_info(0, std::string(600, 'x').c_str(), "D", 3, 4, 8, 1));
  EXPECT_EQ(Ibis_encode_record_info(&s, info.get()), Ibis_ERR_ALLOC);
  // Not even the beginning of a document is left in the string.
  EXPECT_EQ(Ibis_string_length(&s), 0u);
}

TEST(Info, DecodesFiles)
{
  // Spacetime is fixed at 4, so a dims text with another number of extents contradicts it.
  const auto file = [](const std::string& version, const std::string& dims, const std::string& rest) {
    return "<ploverFile><version>" + version + "</version><spacetime>4</spacetime><dims>" + dims + "</dims>" + rest +
           "</ploverFile>";
  };
  // Comments, unknown elements, attributes and blanks around values change nothing. An opened root
  // without any of the four elements gives 4, while a text without the right root gives
  // Ibis_BAD_XML. In version 1.0, multifile stands in for volfmt with the opposite sense: 1 reads
  // as 0 and 0 as 1, yet the status is 1.
  const struct
  {
    std::string text;
    // The volfmt is compared after failures as well, and is 0 where none was read.
    int status, volfmt;
  } cases[] = {
      {declaration + file("1.1", "8 8 8 16 ", "<volfmt>2</volfmt>"), 0, 2},
      {file("1.1", "8 8 8 16", "\n <other a=\"b\">c</other>\n <volfmt x=\"y\">\n 1 </volfmt>\n"), 0, 1},
      {declaration + "<!-- a > b --><!---->" +
           file("1.1", "<!-- </dims> -->8 8 <!-- 4 -->8 16", "<!-- <volfmt>1</volfmt> --><volfmt><!--1-->2</volfmt>"),
       0, 2},
      {file("1.1", "8 8 8 16", "<volfmt>2</volfmt>") + "<!-- never closed", 0, 2},
      {file("1.0", "8 8 8 16", "<multifile>1</multifile>"), 1, 0},
      {file("1.0", "8 8 8 16", "<multifile>0</multifile>"), 1, 1},
      {file("1.1", "8 8 8", "<volfmt>0</volfmt>"), 1, 0},
      {file("1.1", "1 2 3 4 5 6 7 8 9", "<volfmt>0</volfmt>"), 2, 0},
      {file("1.1", "8 8 8 16", "<volfmt>0</volfmt><volfmt>0</volfmt>"), 1, 0},
      {"<ploverRecord></ploverRecord>", Ibis_BAD_XML, 0},
      {file("1.1", "8 8 8 16", "<volfmt>2</volfmt><" + std::string(100, 'n') + ">1</" + std::string(100, 'n') + ">"), 0,
       2},
      {"<ploverFile", 4, 0},
      {"<ploverFile><version><dims>", 3, 0},
      {"<", Ibis_BAD_XML, 0},
      {"", Ibis_BAD_XML, 0},
  };
  for (const auto& c : cases) {
    // A new info for each case, so that no value is left over from the one before.
    Ibis_FileInfo info;
    const Ibis_String text = toString(c.text);
    EXPECT_EQ(Ibis_decode_file_info(&info, &text), c.status) << c.text;
    EXPECT_EQ(Ibis_get_volfmt(&info), c.volfmt) << c.text;
  }
  Ibis_FileInfo none;
  // A string that was never set holds a null pointer, unlike the "" of the last case; both are
  // refused alike.
  const Ibis_String empty;
  EXPECT_EQ(Ibis_decode_file_info(&none, &empty), Ibis_BAD_XML);
}

TEST(Info, RecordsDefaultToFieldsAndAreCompared)
{
  Ibis_RecordInfo found;
  const Ibis_String text = toString("<ploverRecord><version>1.0</version><datatype>Lattice</datatype>"
                                    "<precision>F</precision><typesize>72</typesize></ploverRecord>");
  EXPECT_EQ(Ibis_decode_record_info(&found, &text), 1); // no datacount
  // The text has no globaldata, but decoding fills in 0 and marks it as defined. Missing colors,
  // in contrast, stay undefined and don't add to the status.
  EXPECT_EQ(Ibis_get_globaldata(&found), 0);
  EXPECT_EQ(Ibis_defined_globaldata(&found), 1);

  // Spins 4 and datacount 9 are defined on the expected side only, and typesize 72 agrees, so the
  // outcome depends on the arguments alone.
  const auto compare = [&](int globaldata, const char* precision, int colors) {
    const std::unique_ptr<Ibis_RecordInfo> expected(
        Ibis_create_record_info(globaldata, "Lattice", precision, colors, 4, 72, 9));
    return Ibis_compare_record_info(&found, expected.get());
  };
  EXPECT_EQ(compare(0, "F", 3), 0); // what only one of them defines is not compared
  // The 0 filled in by default takes part in the comparison, so 1 differs from it.
  EXPECT_EQ(compare(1, "F", 3), Ibis_ERR_REC_INFO);
  EXPECT_EQ(compare(0, "D", 3), Ibis_ERR_REC_INFO);
}

// Every element through its own setter or creation, the text, and its own getter.
TEST(Info, ValuesComeBackFromTheirText)
{
  // One string serves all three documents, so each encoding has to replace the former text.
  Ibis_String* text = Ibis_string_create();
  const int dims[] = {2, 4, 6, 8};

  // These values all differ from the ones set next, so a setter without effect would show up
  // below.
  Ibis_RecordInfo* given = Ibis_create_record_info(0, "-", "-", 9, 9, 9, 9);
  Ibis_set_record_date(given, "today");
  Ibis_set_globaldata(given, 1);
  Ibis_set_datatype(given, "Scalar");
  Ibis_set_precision(given, "F");
  Ibis_set_colors(given, 2);
  Ibis_set_spins(given, 3);
  Ibis_set_typesize(given, 4);
  Ibis_set_datacount(given, 5);
  Ibis_encode_record_info(text, given);
  Ibis_destroy_record_info(given);
  Ibis_RecordInfo r;
  ASSERT_EQ(Ibis_decode_record_info(&r, text), 0);
  EXPECT_EQ(std::string(Ibis_get_record_date(&r)) + Ibis_get_datatype(&r) + Ibis_get_precision(&r), "todayScalarF");
  // The five numbers are distinct, which reveals two fields that are mixed up.
  EXPECT_EQ((std::vector{Ibis_get_globaldata(&r), Ibis_get_colors(&r), Ibis_get_spins(&r), Ibis_get_typesize(&r),
                         Ibis_get_datacount(&r)}),
            (std::vector{1, 2, 3, 4, 5}));

  Ibis_ILDGFormatInfo *format = Ibis_create_ildg_format_info(32, dims), f;
  Ibis_encode_ILDG_format_info(text, format);
  Ibis_destroy_ildg_format_info(format);
  ASSERT_EQ(Ibis_decode_ILDG_format_info(&f, text), 0);
  EXPECT_EQ((std::vector{Ibis_get_ildgformat_precision(&f), Ibis_get_ildgformat_lx(&f), Ibis_get_ildgformat_ly(&f),
                         Ibis_get_ildgformat_lz(&f), Ibis_get_ildgformat_lt(&f)}),
            (std::vector{32, 2, 4, 6, 8}));

  Ibis_ChecksumInfo *sums = Ibis_create_checksum_info(0xfedcba98, 7), s;
  // This has to run before the decoding below fills s: sums that are not defined do not match.
  EXPECT_EQ(Ibis_compare_checksum_info(&s, sums, "test", 0), Ibis_ERR_CHECKSUM_INFO);
  Ibis_encode_checksum_info(text, sums);
  Ibis_destroy_checksum_info(sums);
  ASSERT_EQ(Ibis_decode_checksum_info(&s, text), 0);
  // 0xfedcba98 has its top bit set and does not fit a signed 32-bit number, so the sums must stay
  // unsigned throughout.
  EXPECT_EQ(std::pair(Ibis_get_suma(&s), Ibis_get_sumb(&s)), std::pair(0xfedcba98u, 7u));
  // The tag string holds the elements alone, without the declaration and the root.
  EXPECT_STREQ(Ibis_get_checksum_info_tag_string(&s), "<version>1.0</version><suma>fedcba98</suma><sumb>7</sumb>");
  Ibis_string_destroy(text);
}

TEST(Info, Refusals)
{
  Ibis_FileInfo file;
  const int dims[9] = {2, 2, 2, 2, 2, 2, 2, 2, 2};
  EXPECT_EQ(Ibis_insert_spacetime_dims(&file, 8, dims), 0);
  EXPECT_EQ(Ibis_insert_spacetime_dims(&file, 9, dims), Ibis_BAD_ARG);
  // The refused 9 extents also discard the 8 accepted before them.
  EXPECT_EQ(Ibis_defined_dims(&file), 0);
  EXPECT_EQ(Ibis_insert_volfmt(&file, 3), Ibis_BAD_ARG);
  Ibis_RecordInfo record;
  EXPECT_EQ(Ibis_insert_spins(&record, 0), Ibis_BAD_ARG);
  EXPECT_EQ(Ibis_insert_datatype(&record, nullptr), Ibis_BAD_ARG);
  // Here an error does not mean that nothing was stored: the first 511 characters stay, followed
  // by the zero.
  EXPECT_EQ(Ibis_insert_datatype(&record, std::string(512, 'x').c_str()), Ibis_ERR_ALLOC);
  EXPECT_EQ(std::string(Ibis_get_datatype(&record)), std::string(511, 'x'));
}

TEST(String, KeepsItsZero)
{
  Ibis_String s, t;
  EXPECT_EQ(Ibis_string_ptr(&s), nullptr);
  Ibis_string_set(&s, "lattice");
  // The length counts the closing zero: 7 characters and 1.
  EXPECT_EQ(Ibis_string_length(&s), 8u);
  Ibis_string_copy(&t, &s);
  // Shrinking to 4 bytes keeps three characters and puts a zero in the last byte.
  Ibis_string_realloc(&s, 4);
  EXPECT_STREQ(Ibis_string_ptr(&s), "lat");
  // Growing again does not bring back the lost characters, and the copy in t was never affected.
  Ibis_string_realloc(&s, 100);
  EXPECT_STREQ(Ibis_string_ptr(&s), "lat");
  EXPECT_STREQ(Ibis_string_ptr(&t), "lattice");
  Ibis_string_realloc(&s, 0);
  EXPECT_EQ(Ibis_string_length(&s), 0u);
}
