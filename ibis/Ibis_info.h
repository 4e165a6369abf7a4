// The small XML documents that describe a lattice file and its records.
#pragma once

#include "Ibis_status.h"
#include "Ibis_string.h"

#include <cstdint>

// A text element of an XML document. `occur` counts how often it occurs: at 0 it is undefined and is not written.
struct Ibis_TextElement
{
  // The array lies inside the struct, so the bytes of an element hold the text itself and not a
  // pointer to it. It takes 511 characters and the closing 0; read() in Ibis_info_xml.cpp cuts a
  // longer text to that.
  char value[512] = "";
  int occur = 0;
};

// A value of 0 may have been read, or may be what an untouched element starts with; occur tells
// the two apart.
struct Ibis_IntElement
{
  int value = 0;
  int occur = 0;
};

// Written in base 16 without a prefix: 6699 stands in the document as 1a2b. A text that does not
// begin with a hexadecimal number leaves occur as it was, so the element then counts as missing.
struct Ibis_HexElement
{
  std::uint32_t value = 0;
  int occur = 0;
};

struct Ibis_IntListElement
{
  // Room for 8 numbers, of which the first n count. Ibis_broadcast_file_reader_info() has room for
  // the same 8 sizes, so the two have to grow together.
  int value[8] = {};
  int n = 0;
  // Counts lists, not numbers: reading "4 4 4 8" once gives n = 4 and occur = 1.
  int occur = 0;
};

// The documents as plain data, which nodes can send as bytes. each() visits the elements in the document's order.

struct Ibis_FileInfo
{
  // encode() builds the opening tag from these two, and decode() refuses a document whose root has
  // another name. Being static, they are not among the bytes of an object.
  static constexpr const char *root = "ploverFile", *attributes = "";
  Ibis_TextElement version;
  Ibis_IntElement spacetime; // number of dimensions
  Ibis_IntListElement dims;
  Ibis_IntElement volfmt;
  Ibis_IntElement multifile; // stands in place of volfmt in files of version 1.0
  Ibis_TextElement content;  // all that the root element holds, as text

  // The strings are the tags of the document. An element without a visit here would be neither
  // written, nor read, nor counted when it is missing. Info is a template parameter so that one
  // list serves decode(), which changes the elements, and countFailures(), which takes them as
  // const. The content is left out, because it is the text of all the others together.
  template <class Info, class Visit> static void each(Info& info, Visit visit)
  {
    visit("version", info.version);
    visit("spacetime", info.spacetime);
    visit("dims", info.dims);
    visit("volfmt", info.volfmt);
    visit("multifile", info.multifile);
  }
};

// Five elements have to occur once when a record is read: version, datatype, precision, typesize
// and datacount. Ibis_decode_record_info() does without date, colors and spins, and sets a missing
// globaldata to 0.
struct Ibis_RecordInfo
{
  static constexpr const char *root = "ploverRecord", *attributes = "";
  Ibis_TextElement version, date;
  Ibis_IntElement globaldata; // 1: one datum for the whole lattice
  Ibis_TextElement datatype, precision;
  Ibis_IntElement colors, spins;
  // One datum thus takes typesize * datacount bytes: 4 objects of 72 bytes make 288.
  Ibis_IntElement typesize, datacount; // bytes of one object, objects in one datum
  Ibis_TextElement content;

  // This is the order in which the elements are written. Reading goes by the names, so a document
  // may hold them in another order.
  template <class Info, class Visit> static void each(Info& info, Visit visit)
  {
    visit("version", info.version);
    visit("date", info.date);
    visit("globaldata", info.globaldata);
    visit("datatype", info.datatype);
    visit("precision", info.precision);
    visit("colors", info.colors);
    visit("spins", info.spins);
    visit("typesize", info.typesize);
    visit("datacount", info.datacount);
  }
};

struct Ibis_ChecksumInfo
{
  static constexpr const char *root = "ploverChecksum", *attributes = "";
  Ibis_TextElement version;
  Ibis_HexElement suma, sumb;
  Ibis_TextElement content;

  template <class Info, class Visit> static void each(Info& info, Visit visit)
  {
    visit("version", info.version);
    visit("suma", info.suma);
    visit("sumb", info.sumb);
  }
};

// The lattice stands here as four separate elements instead of a list. readAlienFileInfo() gathers
// them, lx first and lt last, into the dims of an Ibis_FileInfo.
struct Ibis_ILDGFormatInfo
{
  // The attributes have to begin with a blank, because encode() puts them straight behind the name
  // of the root. Reading passes over them: nextTag() ends a name at the first white space and goes
  // on behind the '>'.
  static constexpr const char *root = "ildgFormat", *attributes =
                                                        " xmlns=\"http://www.lqcd.org/ildg\""
                                                        " xmlns:xsi=\"http://www.w3.org/2001/XMLSchema-instance\""
                                                        " xsi:schemaLocation=\"http://www.lqcd.org/ildg filefmt.xsd\"";
  Ibis_TextElement version, field;
  Ibis_IntElement precision; // bits of a real number
  Ibis_IntElement lx, ly, lz, lt;
  Ibis_TextElement content;

  template <class Info, class Visit> static void each(Info& info, Visit visit)
  {
    visit("version", info.version);
    visit("field", info.field);
    visit("precision", info.precision);
    visit("lx", info.lx);
    visit("ly", info.ly);
    visit("lz", info.lz);
    visit("lt", info.lt);
  }
};

// Reads as many numbers from dims as spacetime says. The result belongs to the caller;
// Ibis_check_file_info() keeps it in a std::unique_ptr, which relies on its coming from new, and
// takes a null for Ibis_ERR_ALLOC.
Ibis_FileInfo* Ibis_create_file_info(int spacetime, const int dims[], int volfmt);
Ibis_RecordInfo* Ibis_create_record_info(int globaldata, const char* datatype, const char* precision, int colors,
                                         int spins, int typesize, int datacount);
Ibis_ChecksumInfo* Ibis_create_checksum_info(std::uint32_t suma, std::uint32_t sumb);
Ibis_ILDGFormatInfo* Ibis_create_ildg_format_info(int precision, const int dims[]);
void Ibis_destroy_file_info(Ibis_FileInfo* info);
void Ibis_destroy_record_info(Ibis_RecordInfo* info);
void Ibis_destroy_checksum_info(Ibis_ChecksumInfo* info);
void Ibis_destroy_ildg_format_info(Ibis_ILDGFormatInfo* info);

// Writes the description of a file into the string, as an XML document. If its elements take more than 511 characters,
// leaves the string empty and returns Ibis_ERR_ALLOC.
int Ibis_encode_file_info(Ibis_String* string, Ibis_FileInfo* info);
// The info is not const, because the text of its elements is also kept in its content. The limit
// of 511 characters includes the tags: <colors>3</colors> takes 18 of them.
int Ibis_encode_record_info(Ibis_String* string, Ibis_RecordInfo* info);
int Ibis_encode_checksum_info(Ibis_String* string, Ibis_ChecksumInfo* info);
int Ibis_encode_ILDG_format_info(Ibis_String* string, Ibis_ILDGFormatInfo* info);

// Reads the description of a file from an XML document. Returns 0, Ibis_BAD_XML for another root element, or the number
// of faults, such as missing or repeated elements.
int Ibis_decode_file_info(Ibis_FileInfo* info, const Ibis_String* string);
// Whatever the info held before is lost, even if the root turns out to be another one, since
// decode() clears it first.
int Ibis_decode_record_info(Ibis_RecordInfo* info, const Ibis_String* string);
// The version and both sums have to occur once each, so a checksum document with an empty root
// gives 3.
int Ibis_decode_checksum_info(Ibis_ChecksumInfo* info, const Ibis_String* string);
int Ibis_decode_ILDG_format_info(Ibis_ILDGFormatInfo* info, const Ibis_String* string);

// Ibis_check_file_info() passes the description from the file first and that of the caller's
// lattice second, and takes any result but Ibis_SUCCESS as a refusal.
int Ibis_compare_file_info(const Ibis_FileInfo* found, const Ibis_FileInfo* expected, const char* name, int node);
int Ibis_compare_record_info(const Ibis_RecordInfo* found, const Ibis_RecordInfo* expected);
int Ibis_compare_checksum_info(const Ibis_ChecksumInfo* found, const Ibis_ChecksumInfo* expected, const char* name,
                               int node);

// --- Defining elements. Returns 0, Ibis_BAD_ARG for a refused value, Ibis_ERR_ALLOC for a text that was cut ---

int Ibis_insert_file_version(Ibis_FileInfo* info, const char* version);
// Both elements are given together because they have to agree: Ibis_decode_file_info() counts a
// fault if spacetime is not the number of dims.
int Ibis_insert_spacetime_dims(Ibis_FileInfo* info, int spacetime, const int dims[]);
int Ibis_insert_volfmt(Ibis_FileInfo* info, int volfmt);
// encode() and decode() take this function as an argument to keep the text between the root tags.
// The functions for the other three documents have the same form for that reason.
int Ibis_insert_file_tag_string(Ibis_FileInfo* info, const char* content);

int Ibis_insert_record_version(Ibis_RecordInfo* info, const char* version);
int Ibis_insert_record_date(Ibis_RecordInfo* info, const char* date);
int Ibis_insert_globaldata(Ibis_RecordInfo* info, int globaldata);
int Ibis_insert_datatype(Ibis_RecordInfo* info, const char* datatype);
int Ibis_insert_precision(Ibis_RecordInfo* info, const char* precision);
int Ibis_insert_colors(Ibis_RecordInfo* info, int colors);
int Ibis_insert_spins(Ibis_RecordInfo* info, int spins);
int Ibis_insert_typesize(Ibis_RecordInfo* info, int typesize);
int Ibis_insert_datacount(Ibis_RecordInfo* info, int datacount);
int Ibis_insert_record_tag_string(Ibis_RecordInfo* info, const char* content);

int Ibis_insert_checksum_version(Ibis_ChecksumInfo* info, const char* version);
int Ibis_insert_suma_sumb(Ibis_ChecksumInfo* info, std::uint32_t suma, std::uint32_t sumb);
int Ibis_insert_checksum_tag_string(Ibis_ChecksumInfo* info, const char* content);

int Ibis_insert_ildgformat_version(Ibis_ILDGFormatInfo* info, const char* version);
int Ibis_insert_ildgformat_field(Ibis_ILDGFormatInfo* info, const char* field);
int Ibis_insert_ildgformat_precision(Ibis_ILDGFormatInfo* info, int precision);
int Ibis_insert_ildgformat_lx(Ibis_ILDGFormatInfo* info, int lx);
int Ibis_insert_ildgformat_ly(Ibis_ILDGFormatInfo* info, int ly);
int Ibis_insert_ildgformat_lz(Ibis_ILDGFormatInfo* info, int lz);
int Ibis_insert_ildgformat_lt(Ibis_ILDGFormatInfo* info, int lt);
int Ibis_insert_ildgformat_tag_string(Ibis_ILDGFormatInfo* info, const char* content);

// --- The values of elements, and whether they are defined ---

inline const char* Ibis_get_file_version(const Ibis_FileInfo* info) { return info->version.value; }
inline int Ibis_get_spacetime(const Ibis_FileInfo* info) { return info->spacetime.value; }
// Points into the info, so it is valid as long as the info is. The number of entries to use is
// Ibis_get_spacetime(), provided that decoding found no fault.
inline const int* Ibis_get_dims(const Ibis_FileInfo* info) { return info->dims.value; }
// For a file of version 1.0 this is the value that Ibis_decode_file_info() derives from multifile.
inline int Ibis_get_volfmt(const Ibis_FileInfo* info) { return info->volfmt.value; }
inline int Ibis_get_multifile(const Ibis_FileInfo* info) { return info->multifile.value; }
// Empty until the info has been encoded or decoded, or the text inserted. It does not include the
// root tags.
inline const char* Ibis_get_file_info_tag_string(const Ibis_FileInfo* info) { return info->content.value; }

inline const char* Ibis_get_record_date(const Ibis_RecordInfo* info) { return info->date.value; }
inline int Ibis_get_globaldata(const Ibis_RecordInfo* info) { return info->globaldata.value; }
inline const char* Ibis_get_datatype(const Ibis_RecordInfo* info) { return info->datatype.value; }
inline const char* Ibis_get_precision(const Ibis_RecordInfo* info) { return info->precision.value; }
inline int Ibis_get_colors(const Ibis_RecordInfo* info) { return info->colors.value; }
inline int Ibis_get_spins(const Ibis_RecordInfo* info) { return info->spins.value; }
inline int Ibis_get_typesize(const Ibis_RecordInfo* info) { return info->typesize.value; }
inline int Ibis_get_datacount(const Ibis_RecordInfo* info) { return info->datacount.value; }
inline const char* Ibis_get_record_info_tag_string(const Ibis_RecordInfo* info) { return info->content.value; }

// A sum of 0 is a possible value; Ibis_defined_suma() tells whether there is one at all.
inline std::uint32_t Ibis_get_suma(const Ibis_ChecksumInfo* info) { return info->suma.value; }
inline std::uint32_t Ibis_get_sumb(const Ibis_ChecksumInfo* info) { return info->sumb.value; }
inline const char* Ibis_get_checksum_info_tag_string(const Ibis_ChecksumInfo* info) { return info->content.value; }

inline const char* Ibis_get_ildgformat_field(const Ibis_ILDGFormatInfo* info) { return info->field.value; }
inline int Ibis_get_ildgformat_precision(const Ibis_ILDGFormatInfo* info) { return info->precision.value; }
inline int Ibis_get_ildgformat_lx(const Ibis_ILDGFormatInfo* info) { return info->lx.value; }
inline int Ibis_get_ildgformat_ly(const Ibis_ILDGFormatInfo* info) { return info->ly.value; }
inline int Ibis_get_ildgformat_lz(const Ibis_ILDGFormatInfo* info) { return info->lz.value; }
inline int Ibis_get_ildgformat_lt(const Ibis_ILDGFormatInfo* info) { return info->lt.value; }
inline const char* Ibis_get_ildgformat_info_tag_string(const Ibis_ILDGFormatInfo* info) { return info->content.value; }

// The result is a count and not just 0 or 1: an element that a document repeats gives 2. Compare
// it with 0 to learn whether there is a value.
inline int Ibis_defined_spacetime(const Ibis_FileInfo* info) { return info->spacetime.occur; }
inline int Ibis_defined_dims(const Ibis_FileInfo* info) { return info->dims.occur; }
inline int Ibis_defined_volfmt(const Ibis_FileInfo* info) { return info->volfmt.occur; }
inline int Ibis_defined_globaldata(const Ibis_RecordInfo* info) { return info->globaldata.occur; }
inline int Ibis_defined_datatype(const Ibis_RecordInfo* info) { return info->datatype.occur; }
inline int Ibis_defined_precision(const Ibis_RecordInfo* info) { return info->precision.occur; }
inline int Ibis_defined_colors(const Ibis_RecordInfo* info) { return info->colors.occur; }
inline int Ibis_defined_spins(const Ibis_RecordInfo* info) { return info->spins.occur; }
inline int Ibis_defined_typesize(const Ibis_RecordInfo* info) { return info->typesize.occur; }
inline int Ibis_defined_datacount(const Ibis_RecordInfo* info) { return info->datacount.occur; }
inline int Ibis_defined_suma(const Ibis_ChecksumInfo* info) { return info->suma.occur; }
inline int Ibis_defined_sumb(const Ibis_ChecksumInfo* info) { return info->sumb.occur; }

// Changes the data type in the description of a record. If there is none yet, Ibis_insert_datatype has to add it.
void Ibis_set_datatype(Ibis_RecordInfo* info, const char* datatype);
void Ibis_set_precision(Ibis_RecordInfo* info, const char* precision);
void Ibis_set_record_date(Ibis_RecordInfo* info, const char* date);
// Changes the value and leaves occur alone, as do the four setters below. If colors is undefined,
// Ibis_set_colors(info, 3) makes Ibis_get_colors() return 3, but encode() still leaves the element
// out.
inline void Ibis_set_globaldata(Ibis_RecordInfo* info, int globaldata) { info->globaldata.value = globaldata; }
inline void Ibis_set_colors(Ibis_RecordInfo* info, int colors) { info->colors.value = colors; }
inline void Ibis_set_spins(Ibis_RecordInfo* info, int spins) { info->spins.value = spins; }
inline void Ibis_set_typesize(Ibis_RecordInfo* info, int typesize) { info->typesize.value = typesize; }
inline void Ibis_set_datacount(Ibis_RecordInfo* info, int datacount) { info->datacount.value = datacount; }
