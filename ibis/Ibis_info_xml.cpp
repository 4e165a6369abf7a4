// The text of the info records: written without any white space between tags, read with or without.
#include "Ibis_info.h"

#include <algorithm>
#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>
#include <type_traits>

// What the messages call each kind of element.
template <class Element> constexpr const char* kind = nullptr;
// A kind without a line here keeps the nullptr of the general template, which printf must not get
// for a %s. A new element type therefore needs its name here as well as its own text() and read().
template <> constexpr const char* kind<Ibis_TextElement> = "string";
template <> constexpr const char* kind<Ibis_IntElement> = "int";
template <> constexpr const char* kind<Ibis_HexElement> = "hex32";
template <> constexpr const char* kind<Ibis_IntListElement> = "intlist";

// Writing

static std::string text(const Ibis_TextElement& element) { return element.value; }
static std::string text(const Ibis_IntElement& element) { return std::to_string(element.value); }

static std::string text(const Ibis_HexElement& element)
{
  // Eight digits for the largest value, ffffffff, and the closing 0.
  char digits[9];
  std::snprintf(digits, sizeof digits, "%x", element.value);
  return digits;
}

// Puts a blank behind each number, the last one too: 4, 4, 4, 8 become "4 4 4 8 ". tagValue()
// drops the last blank again on reading.
static std::string text(const Ibis_IntListElement& element)
{
  std::string list;
  for (int i = 0; i < element.n; ++i) list += std::to_string(element.value[i]) + ' ';
  return list;
}

// Collects the elements first and wraps them in the root afterwards, because the bare text also
// goes into info->content. That array sets the limit for the elements; the declaration and the
// root tags do not count.
template <class Info> static int encode(Ibis_String* string, Info* info, int (*insertContent)(Info*, const char*))
{
  // The closing 0 needs a place too, so a text of 511 characters fits and one of 512 does not.
  constexpr std::size_t room = sizeof info->content.value;
  std::string content;
  int status = Ibis_SUCCESS;
  Info::each(*info, [&](const std::string& name, const auto& element) {
    if (!element.occur) return;
    content += "<" + name + ">" + text(element) + "</" + name + ">";
    // A return here leaves just the lambda, so each() still visits the remaining elements. Testing
    // the status keeps the message from being printed again for each of them.
    if (status != Ibis_SUCCESS || content.size() < room) return;
    std::printf("Ibis_encode_as_%s: Buffer overflow\n", kind<std::decay_t<decltype(element)>>);
    status = Ibis_ERR_ALLOC;
  });
  if (status != Ibis_SUCCESS) {
    Ibis_string_set(string, nullptr);
    return status;
  }
  // Comes after the check of the length, so the text fits and is not cut.
  insertContent(info, content.c_str());
  const std::string root = Info::root;
  const std::string document =
      "<?xml version=\"1.0\" encoding=\"UTF-8\"?><" + root + Info::attributes + ">" + content + "</" + root + ">";
  Ibis_string_set(string, document.c_str());
  return Ibis_SUCCESS;
}

int Ibis_encode_file_info(Ibis_String* string, Ibis_FileInfo* info)
{
  return encode(string, info, Ibis_insert_file_tag_string);
}

int Ibis_encode_record_info(Ibis_String* string, Ibis_RecordInfo* info)
{
  return encode(string, info, Ibis_insert_record_tag_string);
}

int Ibis_encode_checksum_info(Ibis_String* string, Ibis_ChecksumInfo* info)
{
  return encode(string, info, Ibis_insert_checksum_tag_string);
}

int Ibis_encode_ILDG_format_info(Ibis_String* string, Ibis_ILDGFormatInfo* info)
{
  return encode(string, info, Ibis_insert_ildgformat_tag_string);
}

// Reading

static constexpr std::string_view space = " \t\n\r";

static void skip(std::string_view& text, std::size_t n) { text.remove_prefix(std::min(n, text.size())); }

// Drops the comments, which may hold tags.
static std::string withoutComments(std::string document)
{
  // The search goes on at the same place after a comment is erased, because the text behind it has
  // moved there.
  for (std::size_t at = 0; (at = document.find("<!--", at)) != document.npos;) {
    const std::size_t end = document.find("-->", at + 4);
    // For "<!--x-->" at 0, end is 5 and 5 + 3 - 0 = 8 characters go. A comment that is never
    // closed takes the rest of the document with it.
    document.erase(at, end == document.npos ? end : end + 3 - at);
  }
  return document;
}

// The name of the next tag; the text goes on behind the tag.
static std::string_view nextTag(std::string_view& text)
{
  constexpr std::size_t longest = 63;
  const std::size_t open = text.find('<');
  // Without a '<' the position is npos, which skip() limits to the length of the text. The text is
  // then empty, and that ends the loop in decode().
  skip(text, open == text.npos ? open : open + 1);
  skip(text, text.find_first_not_of(space));
  // The name is a view into the document, so it stays valid while the text moves on. A closing tag
  // keeps its slash, as in "/dims".
  std::string_view name = text.substr(0, text.find_first_of(" >\t\n\r"));
  if (name.size() > longest) {
    std::printf("Ibis_next_tag: tag too long - truncated\n");
    name = name.substr(0, longest);
  }
  const std::size_t close = text.find('>');
  skip(text, close == text.npos ? close : close + 1);
  return name;
}

// The text up to the closing tag of this name, without the white space around it.
static std::string_view tagValue(std::string_view name, std::string_view& text)
{
  // A closing tag has no value. Only the tag itself has been passed, so the next element is still
  // to come.
  if (name.starts_with('/')) return {};
  skip(text, text.find_first_not_of(space));
  std::string_view value = text.substr(0, text.find("</" + std::string(name)));
  skip(text, value.size());
  // If the value is all white space, find_last_not_of() gives npos, and npos + 1 is 0, so the
  // value comes out empty.
  return value.substr(0, value.find_last_not_of(space) + 1);
}

static void read(Ibis_TextElement& element, const std::string& value)
{
  if (value.size() >= sizeof element.value) std::printf("Ibis_get_tag_value: string truncated");
  value.copy(element.value, sizeof element.value - 1);
  element.value[std::min(value.size(), sizeof element.value - 1)] = 0;
  ++element.occur;
}

static void read(Ibis_IntElement& element, const std::string& value)
{
  element.value = int(std::strtol(value.c_str(), nullptr, 10));
  ++element.occur;
}

static void read(Ibis_HexElement& element, const std::string& value)
{
  // Not counting a text without a hexadecimal number makes countFailures() report the element as
  // missing.
  if (std::sscanf(value.c_str(), "%x", &element.value) == 1) ++element.occur;
}

static void read(Ibis_IntListElement& element, const std::string& value)
{
  constexpr int room = std::size(Ibis_IntListElement().value);
  element.n = 0;
  char* end;
  for (const char* p = value.c_str();; p = end) {
    const long number = std::strtol(p, &end, 10);
    // strtol() leaves end at p when no number follows, at the end of the list or at other
    // characters.
    if (end == p) break;
    if (element.n == room) {
      std::printf("Ibis_decode_as_intlist: exceeded internal array dimensions %d\n", room);
      // Returns before occur is raised, so a list of more than 8 numbers is reported as missing.
      return;
    }
    element.value[element.n++] = int(number);
  }
  if (element.n) ++element.occur;
}

template <class Info> static int decode(Info* info, const Ibis_String* string, int (*insertContent)(Info*, const char*))
{
  *info = {};
  const char* document = Ibis_string_ptr(string);
  const std::string plain = withoutComments(document ? document : "");
  std::string_view text = plain;
  std::string_view behindDeclaration = text;
  // The declaration is optional. The search for it runs on a copy, so without one the text still
  // begins at the root tag.
  if (nextTag(behindDeclaration) == "?xml") text = behindDeclaration;

  const std::string_view root = nextTag(text);
  if (root != Info::root) {
    std::printf("Ibis_check_string_occur: error %s tag count %d\n", Info::root, 0);
    return Ibis_BAD_XML;
  }
  std::string_view content = tagValue(root, text);
  // Just this copy is bound to the 511 characters of the element; the loop below reads the
  // elements from the whole content.
  insertContent(info, std::string(content).c_str());
  while (!content.empty()) {
    const std::string_view tag = nextTag(content);
    const std::string value(tagValue(tag, content));
    // A tag that each() does not name, a closing tag for one, matches nothing and is passed over.
    Info::each(*info, [&](std::string_view name, auto& element) {
      if (name == tag) read(element, value);
    });
  }
  return Ibis_SUCCESS;
}

// The number of elements that do not occur once, but for the optional ones.
template <class Info> static int countFailures(const Info& info, std::initializer_list<std::string_view> optional = {})
{
  int failures = 0;
  Info::each(info, [&](const char* name, const auto& element) {
    // A repeated element is a fault as well as a missing one: an occur of 0 and one of 2 add 1
    // each. Optional elements may occur any number of times.
    if (element.occur == 1 || std::find(optional.begin(), optional.end(), name) != optional.end()) return;
    using Element = std::decay_t<decltype(element)>;
    const char* what = std::is_same_v<Element, Ibis_IntListElement> ? "intarray" : kind<Element>;
    std::printf("Ibis_check_%s_occur: error %s tag count %d\n", what, name, element.occur);
    ++failures;
  });
  return failures;
}

int Ibis_decode_file_info(Ibis_FileInfo* info, const Ibis_String* string)
{
  if (const int status = decode(info, string, Ibis_insert_file_tag_string)) return status;
  int failures = countFailures(*info, {"multifile"});
  if (info->spacetime.value != info->dims.n) {
    std::printf("Ibis_decode_file_info: mismatch in spacetime dimensions\n");
    ++failures;
  }
  // Multifile 1 gives volfmt 0, a single file; another number, or no multifile at all, gives 1.
  // The second value of the pair marks volfmt as defined.
  if (std::string_view(info->version.value) == "1.0")
    info->volfmt = {info->multifile.occur && info->multifile.value == 1 ? 0 : 1, 1};
  return failures;
}

int Ibis_decode_record_info(Ibis_RecordInfo* info, const Ibis_String* string)
{
  if (const int status = decode(info, string, Ibis_insert_record_tag_string)) return status;
  if (!info->globaldata.occur) {
    std::printf("Ibis_check_int_occur: error %s tag count %d\n", "globaldata", 0);
    std::printf("Ibis_decode_record_info: Using default value for missing tag\n");
    // Has to come before the count, so that a record without globaldata is taken as field data and
    // not refused.
    Ibis_insert_globaldata(info, 0);
  }
  return countFailures(*info, {"date", "colors", "spins"});
}

int Ibis_decode_checksum_info(Ibis_ChecksumInfo* info, const Ibis_String* string)
{
  const int status = decode(info, string, Ibis_insert_checksum_tag_string);
  return status ? status : countFailures(*info);
}

int Ibis_decode_ILDG_format_info(Ibis_ILDGFormatInfo* info, const Ibis_String* string)
{
  const int status = decode(info, string, Ibis_insert_ildgformat_tag_string);
  return status ? status : countFailures(*info);
}
