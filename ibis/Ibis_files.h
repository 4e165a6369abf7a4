// What an open lattice file holds on each node.
#pragma once

#include "ibis.h"

#include <memory>
#include <string>

DML_Layout Ibis_copy_layout(const Ibis_Layout* layout, int (*io_node)(int), int master_io_node);
void Ibis_broadcast_string(Ibis_String* string, const DML_Layout* layout); // gives every node the master's text

// Prints which volume file this node failed to read or write, unless all nodes share a single file.
void Ibis_name_volume(const Ibis_Reader* in);
void Ibis_name_volume(const Ibis_Writer* out);

// Returns the lowest status of all nodes to every node. A node with an error names its volume first. Collective.
template <class File> int Ibis_share_status(const File* file, int status)
{
  if (status != Ibis_SUCCESS) Ibis_name_volume(file);
  return Ibis_share_status(status);
}

struct Ibis_Writer
{
  std::string filename;
  LRL_FileWriter* file = nullptr; // null on nodes that write no file
  int volfmt = Ibis_SINGLEFILE;
  int serpar = Ibis_SERIAL;
  bool ildgstyle = true;
  Ibis_String ildgLFN;
  DML_Layout layout;
  std::unique_ptr<DML_SiteList> sites;
  DML_Checksum last_checksum;
  LRL_RecordWriter* record = nullptr; // the field that is being written
  DML_RecordWriter* site_data = nullptr;

  ~Ibis_Writer() { LRL_close_write_file(file); }
  bool isMaster() const { return layout.this_node == layout.master_io_node; }
};

struct Ibis_Reader
{
  std::string filename;
  LRL_FileReader* file = nullptr; // null on nodes that read no file
  int volfmt = -1;
  int serpar = Ibis_SERIAL;
  int format = 1;
  bool ildgstyle = false;
  int ildg_precision = 0;
  DML_Layout layout;
  std::unique_ptr<DML_SiteList> sites;
  DML_Checksum last_checksum;
  LRL_RecordReader* record = nullptr; // the field that is being read
  DML_RecordReader* site_data = nullptr;

  enum { atField = 0, atData = 3, atChecksum = 4 } state = atField; // what comes next in the file
  Ibis_RecordInfo info;
  Ibis_String xml_record;
  Ibis_String ildgLFN;

  ~Ibis_Reader() { LRL_close_read_file(file); }
  bool isMaster() const { return layout.this_node == layout.master_io_node; }
};
