// The data of lattice sites on their way between the nodes that own them and the records that hold them.
#pragma once

#include "LRL.h"

#include <cstddef>
#include <cstdint>
#include <vector>

enum { Ibis_SINGLEFILE, Ibis_MULTIFILE, Ibis_PARTFILE }; // one file for all nodes, for each, for each I/O node
enum { Ibis_SERIAL, Ibis_PARALLEL };
enum { Ibis_FIELD, Ibis_GLOBAL }; // one datum for each site, one for the whole lattice

// A callback that fills datum with the `count` objects of the site with this local index, in native byte order.
using DML_Get = void (*)(char* datum, std::size_t index, int count, void* arg);

// A callback that stores the `count` objects in datum at the site with this local index, in native byte order.
using DML_Put = void (*)(char* datum, std::size_t index, int count, void* arg);

struct DML_Layout
{
  int (*node_number)(const int coords[]) = nullptr;
  int (*node_index)(const int coords[]) = nullptr;
  void (*get_coords)(int coords[], int node, int index) = nullptr;
  int (*num_sites)(int node) = nullptr;
  std::vector<int> latsize;
  int latdim = 0;
  std::size_t volume = 0;
  std::size_t sites_on_node = 0;
  int this_node = 0;
  int number_of_nodes = 1;
  bool broadcast_globaldata = true;
  bool discover_dims_mode = false; // the lattice size comes from the file: there are no site lists
  int (*ionode)(int node) = nullptr;
  int master_io_node = 0;
};

// --- Sites, numbered lexicographically: the first coordinate runs fastest ---

using DML_SiteRank = std::uint32_t;

DML_SiteRank DML_lex_rank(const int coords[], int latdim, const int latsize[]);
void DML_lex_coords(int coords[], int latdim, const int latsize[], DML_SiteRank rank);
void DML_lex_init(int coords[], int latdim);
int DML_lex_next(int coords[], int latdim, const int latsize[]); // 0 after the last site

// Lists the lattice sites whose data one file holds, in the file's order. In parallel I/O, lists only the sites that
// this node reads or writes.
struct DML_SiteList
{
  bool use_list = false; // otherwise the sites are the number_of_io_sites from first on
  DML_SiteRank first = 0;
  std::size_t current_index = 0;
  std::size_t number_of_io_sites = 0;
  int number_of_nodes = 1;
  std::vector<DML_SiteRank> list;

  DML_SiteRank rank(std::size_t i) const { return use_list ? list[i] : first + DML_SiteRank(i); }
};

DML_SiteList* DML_init_sitelist(int volfmt, int serpar, const DML_Layout* layout);
int DML_fill_sitelist(DML_SiteList* sites, int volfmt, int serpar, const DML_Layout* layout);
void DML_free_sitelist(DML_SiteList* sites);
int DML_read_sitelist(DML_SiteList* sites, LRL_FileReader* file, const DML_Layout* layout, const char** type);
int DML_compare_sitelists(const DML_SiteRank a[], const DML_SiteRank b[], std::size_t n);
DML_SiteRank DML_init_site_loop(DML_SiteList* sites);
int DML_next_site_loop(DML_SiteRank* rank, DML_SiteList* sites);

// The number of the node that reads and writes files on behalf of this node.
int DML_my_ionode(int volfmt, int serpar, const DML_Layout* layout);

// --- Checksums and byte order ---

// The checksum of a field: every site's CRC-32, rotated left by the site's number modulo 29 (suma) or 31 (sumb), joined
// by exclusive or. Sites can be added in any order and on any node.
struct DML_Checksum
{
  std::uint32_t suma = 0, sumb = 0;
};

void DML_checksum_init(DML_Checksum* checksum);
void DML_checksum_accum(DML_Checksum* checksum, DML_SiteRank rank, const char* datum, std::size_t size);
void DML_checksum_combine(DML_Checksum* checksum); // replaces it by that of all nodes; collective
void DML_checksum_peq(DML_Checksum* a, const DML_Checksum* b);
std::uint32_t DML_crc32(std::uint32_t crc, const void* buffer, std::size_t length); // continues crc, 0 at first

int DML_big_endian();
void DML_byterevn(char* buffer, std::size_t size, int word_size);
void DML_byterevn32(char* buffer, std::size_t size);
void DML_byterevn64(char* buffer, std::size_t size);

// --- Buffers: all to be freed with free() ---

int* DML_allocate_coords(int latdim, const char* caller, int node);
std::size_t DML_max_buf_sites(std::size_t size, int factor);
char* DML_allocate_buf(std::size_t size, std::size_t sites);
char* DML_allocate_msg(std::size_t size, const char* caller, int node); // a datum with the rank of its site
std::size_t DML_msg_sizeof(std::size_t size);
char* DML_msg_datum(char* msg, std::size_t size);
DML_SiteRank* DML_msg_rank(char* msg, std::size_t size);

// --- Moving whole fields. Collective; returns the number of bytes that went through this node's file ---

std::uint64_t DML_partition_out(LRL_RecordWriter* record, DML_Get get, int count, std::size_t size, int word_size,
                                void* arg, const DML_Layout* layout, DML_SiteList* sites, int volfmt, int serpar,
                                DML_Checksum* checksum);
std::uint64_t DML_partition_in(LRL_RecordReader* record, DML_Put put, int count, std::size_t size, int word_size,
                               void* arg, const DML_Layout* layout, DML_SiteList* sites, int volfmt, int serpar,
                               DML_Checksum* checksum);
std::uint64_t DML_multifile_out(LRL_RecordWriter* record, DML_Get get, int count, std::size_t size, int word_size,
                                void* arg, const DML_Layout* layout, DML_Checksum* checksum);
std::uint64_t DML_multifile_in(LRL_RecordReader* record, DML_Put put, int count, std::size_t size, int word_size,
                               void* arg, const DML_Layout* layout, DML_Checksum* checksum);
std::uint64_t DML_global_out(LRL_RecordWriter* record, DML_Get get, int count, std::size_t size, int word_size,
                             void* arg, const DML_Layout* layout, int volfmt, DML_Checksum* checksum);
std::uint64_t DML_global_in(LRL_RecordReader* record, DML_Put put, int count, std::size_t size, int word_size,
                            void* arg, const DML_Layout* layout, int volfmt, bool broadcast, DML_Checksum* checksum);

// --- Site by site: nodes that share an I/O node pass the same sites, in the file's order unless I/O is parallel ---

struct DML_RecordWriter;
struct DML_RecordReader;

DML_RecordWriter* DML_partition_open_out(LRL_RecordWriter* record, std::size_t size, std::size_t buffer_sites,
                                         const DML_Layout* layout, DML_SiteList* sites, int volfmt, int serpar,
                                         DML_Checksum* checksum);
int DML_partition_sitedata_out(DML_RecordWriter* writer, DML_Get get, DML_SiteRank rank, int count, std::size_t size,
                               int word_size, void* arg, const DML_Layout* layout);
int DML_partition_allsitedata_out(DML_RecordWriter* writer, DML_Get get, int count, std::size_t size, int word_size,
                                  void* arg, const DML_Layout* layout);
std::uint64_t DML_partition_close_out(DML_RecordWriter* writer);

DML_RecordReader* DML_partition_open_in(LRL_RecordReader* record, std::size_t size, std::size_t buffer_sites,
                                        const DML_Layout* layout, DML_SiteList* sites, int volfmt, int serpar,
                                        DML_Checksum* checksum);
int DML_partition_sitedata_in(DML_RecordReader* reader, DML_Put put, DML_SiteRank rank, int count, std::size_t size,
                              int word_size, void* arg, const DML_Layout* layout);
int DML_partition_allsitedata_in(DML_RecordReader* reader, DML_Put put, int count, std::size_t size, int word_size,
                                 void* arg, const DML_Layout* layout);
std::uint64_t DML_partition_close_in(DML_RecordReader* reader);

// Lets every node write into the record that the master I/O node has opened, for parallel I/O. Collective.
int DML_synchronize_out(LRL_RecordWriter* record, const DML_Layout* layout);
int DML_synchronize_in(LRL_RecordReader* record, const DML_Layout* layout);
