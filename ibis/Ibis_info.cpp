/*
 * Fills and compares the descriptions that go with a file, a record, its checksums and the ILDG
 * format. An element holds a value and an occur flag that says whether it is present. The insert
 * functions set both, and the comparisons use the flag to skip or demand an element. The create
 * functions allocate a structure and fill it through the inserts without passing on their status,
 * so a rejected argument shows up as an absent element. What they return belongs to the caller
 * until the matching destroy function.
 */
#include "Ibis_info.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <new>
#include <string>
#include <string_view>

// Cuts a text that is too long.
static int store(Ibis_TextElement& element, std::string_view text)
{
  // One byte is kept for the closing zero, so an array of 8 would take 7 characters.
  const std::size_t n = std::min(text.size(), sizeof element.value - 1);
  text.copy(element.value, n);
  // Clearing the whole rest closes the text and leaves nothing of a longer one stored before.
  std::fill(element.value + n, std::end(element.value), 0);
  // The shortened text stays stored even though an error is returned.
  return n == text.size() ? Ibis_SUCCESS : Ibis_ERR_ALLOC;
}

// A null text marks the element absent but leaves its old value in place. A text that had to be
// cut still counts as present.
static int insert(Ibis_TextElement& element, const char* text)
{
  element.occur = text != nullptr;
  return text ? store(element, text) : int(Ibis_BAD_ARG);
}

// Takes any number, 0 included, as present.
static int insert(Ibis_IntElement& element, int value)
{
  element = {value, 1};
  return Ibis_SUCCESS;
}

// Here 0 stands for "not given": the element is cleared, and a later comparison passes over it.
static int insertNonzero(Ibis_IntElement& element, int value)
{
  if (value != 0) return insert(element, value);
  element = {};
  return Ibis_BAD_ARG;
}

// The file

int Ibis_insert_file_version(Ibis_FileInfo* info, const char* version) { return insert(info->version, version); }
int Ibis_insert_file_tag_string(Ibis_FileInfo* info, const char* content) { return insert(info->content, content); }

// Both elements are cleared first, so a refused call leaves neither the old dimensions nor half of
// the new ones.
int Ibis_insert_spacetime_dims(Ibis_FileInfo* info, int spacetime, const int dims[])
{
  // The limit follows the size of the array in the structure, which keeps the copy below within
  // bounds.
  constexpr int max = std::size(Ibis_IntListElement().value);
  info->spacetime = {};
  info->dims = {};
  if (spacetime > max) std::printf("%s: spacetime %d exceeds max %d\n", __func__, spacetime, max);
  if (spacetime <= 0 || spacetime > max || !dims) return Ibis_BAD_ARG;
  info->spacetime = {spacetime, 1};
  std::copy_n(dims, spacetime, info->dims.value);
  info->dims.n = spacetime;
  info->dims.occur = 1;
  return Ibis_SUCCESS;
}

// A code outside 0 to 2 leaves the element absent rather than keeping the former one.
int Ibis_insert_volfmt(Ibis_FileInfo* info, int volfmt)
{
  info->volfmt = {};
  if (volfmt >= 0 && volfmt <= 2) return insert(info->volfmt, volfmt);
  std::printf("%s: Bad volfmt parameter %d\n", __func__, volfmt);
  return Ibis_BAD_ARG;
}

// Returns null only for lack of memory. Bad dimensions or a bad volume format still give a
// structure, with those elements absent.
Ibis_FileInfo* Ibis_create_file_info(int spacetime, const int dims[], int volfmt)
{
  auto* info = new (std::nothrow) Ibis_FileInfo;
  if (!info) return nullptr;
  Ibis_insert_file_version(info, "1.1");
  Ibis_insert_spacetime_dims(info, spacetime, dims);
  Ibis_insert_volfmt(info, volfmt);
  return info;
}

void Ibis_destroy_file_info(Ibis_FileInfo* info) { delete info; }

// What is not expected is not checked: without expected dimensions, those found may be anything.
// Dimensions that are expected but not found are an error.
int Ibis_compare_file_info(const Ibis_FileInfo* found, const Ibis_FileInfo* expected, const char* name, int node)
{
  const int n = expected->spacetime.value;
  if (expected->dims.occur && !found->dims.occur) {
    std::printf("%s(%d):Dimensions missing\n", name, node);
    return Ibis_ERR_FILE_INFO;
  }
  // Compares as many lengths as are expected. Expected {4, 4} against found {4, 4, 8} passes here
  // and fails at the number of dimensions below.
  if (expected->dims.occur && !std::equal(expected->dims.value, expected->dims.value + n, found->dims.value)) {
    std::printf("%s(%d): lattice dimensions do not match\n", name, node);
    std::printf("Expected ");
    for (int d = 0; d < n; ++d) std::printf(" %d", expected->dims.value[d]);
    std::printf("\nFound   ");
    for (int d = 0; d < n; ++d) std::printf(" %d", found->dims.value[d]);
    std::printf("\n");
    return Ibis_ERR_FILE_INFO;
  }
  // Unlike the lengths, a missing number of dimensions in the file is accepted.
  if (expected->spacetime.occur && found->spacetime.occur && found->spacetime.value != n) {
    std::printf("%s(%d):Spacetime dimension mismatch expected %d found %d \n", name, node, n, found->spacetime.value);
    return Ibis_ERR_FILE_INFO;
  }
  return Ibis_SUCCESS;
}

// A record

int Ibis_insert_record_version(Ibis_RecordInfo* info, const char* version) { return insert(info->version, version); }
int Ibis_insert_record_date(Ibis_RecordInfo* info, const char* date) { return insert(info->date, date); }
int Ibis_insert_globaldata(Ibis_RecordInfo* info, int globaldata) { return insert(info->globaldata, globaldata); }
int Ibis_insert_datatype(Ibis_RecordInfo* info, const char* datatype) { return insert(info->datatype, datatype); }
int Ibis_insert_precision(Ibis_RecordInfo* info, const char* precision) { return insert(info->precision, precision); }
int Ibis_insert_colors(Ibis_RecordInfo* info, int colors) { return insertNonzero(info->colors, colors); }
int Ibis_insert_spins(Ibis_RecordInfo* info, int spins) { return insertNonzero(info->spins, spins); }
int Ibis_insert_typesize(Ibis_RecordInfo* info, int typesize) { return insertNonzero(info->typesize, typesize); }
int Ibis_insert_datacount(Ibis_RecordInfo* info, int datacount) { return insertNonzero(info->datacount, datacount); }
int Ibis_insert_record_tag_string(Ibis_RecordInfo* info, const char* content) { return insert(info->content, content); }

// These three change the text but not the occur flag, so an absent element remains absent for the
// comparison. They drop the status of a cut text, and the text must not be null.
void Ibis_set_datatype(Ibis_RecordInfo* info, const char* datatype) { store(info->datatype, datatype); }
void Ibis_set_precision(Ibis_RecordInfo* info, const char* precision) { store(info->precision, precision); }
void Ibis_set_record_date(Ibis_RecordInfo* info, const char* date) { store(info->date, date); }

// Stamps the record with the present time in UTC. Colors, spins, typesize or datacount given as 0
// become absent, while a globaldata of 0 is kept as a value.
Ibis_RecordInfo* Ibis_create_record_info(int globaldata, const char* datatype, const char* precision, int colors,
                                         int spins, int typesize, int datacount)
{
  auto* info = new (std::nothrow) Ibis_RecordInfo;
  if (!info) return nullptr;
  const std::time_t now = std::time(nullptr);
  std::string date = std::asctime(std::gmtime(&now));
  // asctime ends its text with a newline. Replacing it makes room for the zone: "Thu Jan  1
  // 00:00:00 1970 UTC" at time 0.
  date.back() = ' ';
  Ibis_insert_record_version(info, "1.0");
  Ibis_insert_record_date(info, (date + "UTC").c_str());
  Ibis_insert_globaldata(info, globaldata);
  Ibis_insert_datatype(info, datatype);
  Ibis_insert_precision(info, precision);
  Ibis_insert_colors(info, colors);
  Ibis_insert_spins(info, spins);
  Ibis_insert_typesize(info, typesize);
  Ibis_insert_datacount(info, datacount);
  return info;
}

void Ibis_destroy_record_info(Ibis_RecordInfo* info) { delete info; }

// Elements differ only if both are present. An expected record created with colors 0 therefore
// accepts any number of colors.
static bool differs(const char* what, const Ibis_IntElement& found, const Ibis_IntElement& expected)
{
  if (!found.occur || !expected.occur || found.value == expected.value) return false;
  std::printf("%s:%s mismatch expected %d found %d \n", "Ibis_compare_record_info", what, expected.value, found.value);
  return true;
}

static bool differs(const char* what, const Ibis_TextElement& found, const Ibis_TextElement& expected)
{
  // strcmp relies on the closing zero that store leaves in the array.
  if (!found.occur || !expected.occur || !std::strcmp(found.value, expected.value)) return false;
  std::printf("%s:%s mismatch expected %s found %s \n", "Ibis_compare_record_info", what, expected.value, found.value);
  return true;
}

int Ibis_compare_record_info(const Ibis_RecordInfo* found, const Ibis_RecordInfo* expected)
{
  // The chain stops at the first difference, so at most one mismatch is printed. Version, date and
  // content take no part.
  const bool mismatch = differs("Globaldata flag", found->globaldata, expected->globaldata) ||
                        differs("Datatype", found->datatype, expected->datatype) ||
                        differs("Precision", found->precision, expected->precision) ||
                        differs("Colors", found->colors, expected->colors) ||
                        differs("Spins", found->spins, expected->spins) ||
                        differs("Typesize", found->typesize, expected->typesize) ||
                        differs("Datacount", found->datacount, expected->datacount);
  return mismatch ? Ibis_ERR_REC_INFO : Ibis_SUCCESS;
}

// Its checksums: 0 is a value like any other

int Ibis_insert_checksum_version(Ibis_ChecksumInfo* info, const char* version)
{
  return insert(info->version, version);
}

int Ibis_insert_checksum_tag_string(Ibis_ChecksumInfo* info, const char* content)
{
  return insert(info->content, content);
}

// Sets both sums as present without a test for 0, as a sum may well come out as 0.
int Ibis_insert_suma_sumb(Ibis_ChecksumInfo* info, std::uint32_t suma, std::uint32_t sumb)
{
  info->suma = {suma, 1};
  info->sumb = {sumb, 1};
  return Ibis_SUCCESS;
}

Ibis_ChecksumInfo* Ibis_create_checksum_info(std::uint32_t suma, std::uint32_t sumb)
{
  auto* info = new (std::nothrow) Ibis_ChecksumInfo;
  if (!info) return nullptr;
  Ibis_insert_checksum_version(info, "1.0");
  Ibis_insert_suma_sumb(info, suma, sumb);
  return info;
}

void Ibis_destroy_checksum_info(Ibis_ChecksumInfo* info) { delete info; }

// Both sums must have been found, while the flags of the expected ones are not looked at. Missing
// sums and wrong sums return different codes, so a caller can tell them apart.
int Ibis_compare_checksum_info(const Ibis_ChecksumInfo* found, const Ibis_ChecksumInfo* expected, const char* name,
                               int node)
{
  if (!found->suma.occur || !found->sumb.occur) {
    std::printf("%s(%d): checksum info missing\n", name, node);
    return Ibis_ERR_CHECKSUM_INFO;
  }
  if (found->suma.value != expected->suma.value || found->sumb.value != expected->sumb.value) {
    std::printf("%s(%d): Checksum mismatch.  Found %x %x.  Expected %x %x\n", name, node, found->suma.value,
                found->sumb.value, expected->suma.value, expected->sumb.value);
    return Ibis_CHECKSUM_MISMATCH;
  }
  if (Ibis_verbosity() > 3)
    std::printf("%s(%d): Checksums %x %x OK\n", name, node, found->suma.value, found->sumb.value);
  return Ibis_SUCCESS;
}

// The ILDG format

int Ibis_insert_ildgformat_version(Ibis_ILDGFormatInfo* info, const char* version)
{
  return insert(info->version, version);
}

int Ibis_insert_ildgformat_field(Ibis_ILDGFormatInfo* info, const char* field) { return insert(info->field, field); }

// A precision of 0 is left out and reported as a bad argument, whereas the lengths below are
// stored whatever they are.
int Ibis_insert_ildgformat_precision(Ibis_ILDGFormatInfo* info, int precision)
{
  return insertNonzero(info->precision, precision);
}

int Ibis_insert_ildgformat_lx(Ibis_ILDGFormatInfo* info, int lx) { return insert(info->lx, lx); }
int Ibis_insert_ildgformat_ly(Ibis_ILDGFormatInfo* info, int ly) { return insert(info->ly, ly); }
int Ibis_insert_ildgformat_lz(Ibis_ILDGFormatInfo* info, int lz) { return insert(info->lz, lz); }
int Ibis_insert_ildgformat_lt(Ibis_ILDGFormatInfo* info, int lt) { return insert(info->lt, lt); }

int Ibis_insert_ildgformat_tag_string(Ibis_ILDGFormatInfo* info, const char* content)
{
  return insert(info->content, content);
}

// The dimensions may be null, which leaves the four lengths absent. Otherwise the array needs at
// least four entries, in the order x, y, z, t.
Ibis_ILDGFormatInfo* Ibis_create_ildg_format_info(int precision, const int dims[])
{
  auto* info = new (std::nothrow) Ibis_ILDGFormatInfo;
  if (!info) return nullptr;
  Ibis_insert_ildgformat_version(info, "1.0");
  Ibis_insert_ildgformat_field(info, "su3gauge");
  Ibis_insert_ildgformat_precision(info, precision);
  if (dims) {
    Ibis_insert_ildgformat_lx(info, dims[0]);
    Ibis_insert_ildgformat_ly(info, dims[1]);
    Ibis_insert_ildgformat_lz(info, dims[2]);
    Ibis_insert_ildgformat_lt(info, dims[3]);
  }
  return info;
}

void Ibis_destroy_ildg_format_info(Ibis_ILDGFormatInfo* info) { delete info; }
