// Records of a LIME file: opening, finding, reading and writing them, and sharing an open one between processes.
#pragma once

#include <cstddef>
#include <cstdint>

enum LRL_Status {
  LRL_SUCCESS = 0,
  LRL_EOF = -1,
  LRL_ERR_READ = -2,
  LRL_ERR_SEEK = -3,
  LRL_ERR_SKIP = -4,
  LRL_ERR_CLOSE = -5,
  LRL_ERR_WRITE = -6,
  LRL_ERR_SETSTATE = -7,
};

struct LRL_FileReader;
struct LRL_FileWriter;
struct LRL_RecordReader;
struct LRL_RecordWriter;

LRL_FileReader* LRL_open_read_file(const char* path);
LRL_FileWriter* LRL_open_write_file(const char* path, int mode); // 2 appends
int LRL_close_read_file(LRL_FileReader* file);
int LRL_close_write_file(LRL_FileWriter* file);            // LRL_ERR_CLOSE when anything that was written is lost
std::int64_t LRL_get_reader_pointer(LRL_FileReader* file); // where the next record begins
int LRL_set_reader_pointer(LRL_FileReader* file, std::int64_t position);

LRL_RecordReader* LRL_open_read_record(LRL_FileReader* file, std::uint64_t* size, const char** type, int* status);
LRL_RecordReader* LRL_open_read_target_record(LRL_FileReader* file, const char* const types[], int count,
                                              std::uint64_t* size, const char** type, int* status);
// Reads n bytes of the record's data and returns how many came: fewer where the record or the file ends.
std::uint64_t LRL_read_bytes(LRL_RecordReader* record, void* buffer, std::uint64_t n);
int LRL_seek_read_record(LRL_RecordReader* record, std::uint64_t offset);
int LRL_close_read_record(LRL_RecordReader* record);
int LRL_next_record(LRL_RecordReader* record);
int LRL_next_message(LRL_FileReader* file);

LRL_RecordWriter* LRL_create_record_writer(LRL_FileWriter* file);
int LRL_write_record_header(LRL_RecordWriter* record, int MB, int ME, std::uint64_t size, const char* type);
LRL_RecordWriter* LRL_open_write_record(LRL_FileWriter* file, int MB, int ME, std::uint64_t size, const char* type);
// Writes n bytes of the record's data and returns how many were written: fewer when the record or the disk is full.
// Ends the run when no record is open in the file.
std::uint64_t LRL_write_bytes(LRL_RecordWriter* record, const void* buffer, std::uint64_t n);
int LRL_seek_write_record(LRL_RecordWriter* record, std::uint64_t offset);
int LRL_close_write_record(LRL_RecordWriter* record);

// Copies the state of an open record, so that LRL_set_reader_state can open the record on another node, at the start of
// its data. LRL_destroy_reader_state_copy frees the copy.
void LRL_get_reader_state(LRL_RecordReader* record, void** copy, std::size_t* size);
void LRL_get_writer_state(LRL_RecordWriter* record, void** copy, std::size_t* size);
int LRL_set_reader_state(LRL_RecordReader* record, const void* copy);
int LRL_set_writer_state(LRL_RecordWriter* record, const void* copy);
void LRL_destroy_reader_state_copy(void* copy);
void LRL_destroy_writer_state_copy(void* copy);
