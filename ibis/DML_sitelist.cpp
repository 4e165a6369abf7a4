/*
 * Works out which lattice sites belong in this node's file, and in what order they are visited.
 * Sites are numbered by a rank in which the first coordinate runs fastest. DML_init_sitelist
 * counts the sites and DML_fill_sitelist then collects their ranks, checking them against that
 * count. DML_read_sitelist compares the filled list with the one stored in a file. The site loop
 * finally steps through the ranks, keeping its position in the list structure itself.
 */
#include "DML.h"

#include <algorithm>
#include <cstdio>
#include <exception>
#include <memory>
#include <new>

// Works from the last dimension down to the first. In a 4 by 4 lattice, coordinates {1, 2} give 2,
// then 2 * 4 + 1 = 9.
DML_SiteRank DML_lex_rank(const int coords[], int latdim, const int latsize[])
{
  DML_SiteRank rank = 0;
  for (int d = latdim - 1; d >= 0; --d) rank = rank * latsize[d] + coords[d];
  return rank;
}

// The inverse of DML_lex_rank: with sizes {4, 4}, rank 9 gives 9 % 4 = 1, then 9 / 4 = 2.
void DML_lex_coords(int coords[], int latdim, const int latsize[], DML_SiteRank rank)
{
  for (int d = 0; d < latdim; ++d) {
    coords[d] = int(rank % latsize[d]);
    rank /= latsize[d];
  }
}

void DML_lex_init(int coords[], int latdim) { std::fill_n(coords, latdim, 0); }

// Counts like an odometer, in the order of rising rank: {3, 0} in a 4 by 4 lattice becomes {0, 1}.
// After the last site it returns 0 and the coordinates are back at zero.
int DML_lex_next(int coords[], int latdim, const int latsize[])
{
  for (int d = 0; d < latdim; ++d) {
    if (++coords[d] < latsize[d]) return 1;
    coords[d] = 0;
  }
  return 0;
}

int DML_my_ionode(int volfmt, int serpar, const DML_Layout* layout)
{
  switch (volfmt) {
  case Ibis_SINGLEFILE:
    return serpar == Ibis_SERIAL ? layout->master_io_node : layout->this_node;
  case Ibis_MULTIFILE:
    return layout->this_node;
  case Ibis_PARTFILE:
    return layout->ionode(layout->this_node);
  }
  std::printf("DML_my_ionode: Bad volfmt code %d\n", volfmt);
  return 0;
}

// In these cases the list covers the sites of all nodes that share an I/O node, not just this
// node's own.
static bool isPartition(int volfmt, int serpar)
{
  return volfmt == Ibis_PARTFILE || (volfmt == Ibis_SINGLEFILE && serpar == Ibis_PARALLEL);
}

// Whether two nodes' sites lie in one partition.
static bool sharesIonode(const DML_Layout* layout, int node)
{
  return layout->ionode(node) == layout->ionode(layout->this_node);
}

// Counts the sites but leaves the list empty. Returns null on a bad format or lack of memory;
// otherwise the caller owns the result and gives it back with DML_free_sitelist.
DML_SiteList* DML_init_sitelist(int volfmt, int serpar, const DML_Layout* layout)
{
  std::unique_ptr<DML_SiteList> sites(new (std::nothrow) DML_SiteList);
  if (!sites) {
    std::printf("%s: Can't allocate small sitelist structure\n", __func__);
    return nullptr;
  }
  if (volfmt < Ibis_SINGLEFILE || volfmt > Ibis_PARTFILE) {
    std::printf("%s(%d): bad volume format code = %d\n", __func__, layout->this_node, volfmt);
    return nullptr;
  }
  // A serial single file holds the whole lattice, so it is the one case without a list.
  sites->use_list = volfmt != Ibis_SINGLEFILE || serpar == Ibis_PARALLEL;
  if (layout->discover_dims_mode) return sites.release(); // only global data can be read then

  if (isPartition(volfmt, serpar)) {
    sites->number_of_nodes = 0;
    for (int node = 0; node < layout->number_of_nodes; ++node)
      if (sharesIonode(layout, node)) {
        sites->number_of_io_sites += layout->num_sites(node);
        ++sites->number_of_nodes;
      }
  } else {
    sites->number_of_io_sites = volfmt == Ibis_MULTIFILE ? layout->sites_on_node : layout->volume;
  }
  return sites.release();
}

// Needs the structure from DML_init_sitelist, with the same format and mode. Returns 0 on success
// and 1 on failure.
int DML_fill_sitelist(DML_SiteList* sites, int volfmt, int serpar, const DML_Layout* layout)
{
  if (volfmt < Ibis_SINGLEFILE || volfmt > Ibis_PARTFILE) {
    std::printf("%s(%d): bad volume format code = %d\n", __func__, layout->this_node, volfmt);
    return 1;
  }
  if (!sites->use_list) return 0;

  std::vector<int> coords(layout->latdim);
  const auto append = [&](int node, int n) {
    for (int index = 0; index < n; ++index) {
      layout->get_coords(coords.data(), node, index);
      sites->list.push_back(DML_lex_rank(coords.data(), layout->latdim, layout->latsize.data()));
    }
  };
  try {
    // Filling a second time must not append to the old ranks.
    sites->list.clear();
    sites->list.reserve(sites->number_of_io_sites);
    if (isPartition(volfmt, serpar)) {
      for (int node = 0; node < layout->number_of_nodes; ++node)
        if (sharesIonode(layout, node)) append(node, layout->num_sites(node));
      // The ranks were gathered node by node, so sorting puts them in lattice order. A multifile
      // list keeps the layout's own order instead.
      std::sort(sites->list.begin(), sites->list.end());
    } else {
      append(layout->this_node, int(layout->sites_on_node));
    }
  } catch (const std::exception&) { // no memory
    return 1;
  }
  // Catches a list that was counted for another format or mode than it is filled for.
  if (sites->list.size() == sites->number_of_io_sites) return 0;
  std::printf("%s(%d) Internal error. Can't count I/O sites\n", __func__, layout->this_node);
  return 1;
}

void DML_free_sitelist(DML_SiteList* sites) { delete sites; }

// Tells equal from unequal, 0 or 1; unlike memcmp it gives no order.
int DML_compare_sitelists(const DML_SiteRank a[], const DML_SiteRank b[], std::size_t n)
{
  return std::equal(a, a + n, b) ? 0 : 1;
}

int DML_read_sitelist(DML_SiteList* sites, LRL_FileReader* file, const DML_Layout* layout, const char** type)
{
  // Without a list no record is opened, so the file stays where it was.
  if (!sites->use_list) return 0;
  std::uint64_t size = 0;
  int status = 0;
  LRL_RecordReader* record = LRL_open_read_record(file, &size, type, &status);
  if (!record) return 1;
  // In this mode the sites were never counted, so there is nothing to compare and the record is
  // just closed.
  if (layout->discover_dims_mode) return LRL_close_read_record(record) != LRL_SUCCESS;

  const std::uint64_t expected = sites->number_of_io_sites * sizeof(DML_SiteRank);
  if (size != expected) {
    std::printf("%s(%d): sitelist size mismatch: found %lu expected %lu lime type %s\n", __func__, layout->this_node,
                size, expected, *type);
    std::printf("%s(%d): latdim = %d\n", __func__, layout->this_node, layout->latdim);
    LRL_close_read_record(record);
    return 1;
  }
  std::vector<DML_SiteRank> found(sites->number_of_io_sites);
  const std::uint64_t bytes = size ? LRL_read_bytes(record, found.data(), size) : 0;
  // Closed before the checks, so the returns below need not do it. A failed close counts even when
  // the list is right.
  const bool closed = LRL_close_read_record(record) == LRL_SUCCESS;
  if (bytes != size) {
    std::printf("%s(%d): bytes read %lu != expected rec_size %lu\n", __func__, layout->this_node, bytes, size);
    return 1;
  }
  // The file holds the ranks in big-endian order, so they must be swapped on other machines before
  // the comparison.
  if (!DML_big_endian()) DML_byterevn32(reinterpret_cast<char*>(found.data()), size);
  if (DML_compare_sitelists(found.data(), sites->list.data(), found.size()) != 0) {
    std::printf("%s(%d): sitelist does not conform to I/O layout.\n", __func__, layout->this_node);
    return 1;
  }
  return !closed;
}

// Returns 0 for an empty list too, which is also a valid rank; the caller has to look at the
// number of sites to tell them apart.
DML_SiteRank DML_init_site_loop(DML_SiteList* sites)
{
  sites->current_index = 0;
  return sites->number_of_io_sites ? sites->rank(sites->current_index) : 0;
}

int DML_next_site_loop(DML_SiteRank* rank, DML_SiteList* sites)
{
  // With 3 sites, index 2 gives 3 >= 3 and the loop ends, leaving the rank as it was. An empty
  // list ends at once.
  if (sites->current_index + 1 >= sites->number_of_io_sites) return 0;
  ++sites->current_index;
  *rank = sites->rank(sites->current_index);
  return 1;
}
