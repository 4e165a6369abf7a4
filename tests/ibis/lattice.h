// A lattice over the processes of the test, and fields on it whose every number tells its place.
#pragma once

#include "ibis.h"

#include "skua.h"

#include <bit>
#include <cstring>
#include <string>
#include <vector>

struct TestLattice
{
  static inline std::vector<int> size, grid, local; // extents of the lattice, the grid of nodes, a node's part

  // Splits the first direction too, so that neighbours in the file have different owners.
  explicit TestLattice(std::vector<int> extents = {4, 2, 3, 6})
  {
    size = std::move(extents);
    switch (Skua_get_number_of_nodes()) {
    case 1:
      grid = {1, 1, 1, 1};
      break;
    case 2:
      grid = {1, 1, 1, 2};
      break;
    case 4:
      grid = {2, 1, 1, 2};
      break;
    case 8:
      grid = {2, 2, 1, 2};
      break;
    default:
      Skua_abort_string(1, "no grid for this number of processes");
    }
    local.clear();
    for (std::size_t d = 0; d < size.size(); ++d) local.push_back(size[d] / grid[d]);
  }

  static int product(const std::vector<int>& extents)
  {
    int n = 1;
    for (const int extent : extents) n *= extent;
    return n;
  }

  static int nodeNumber(const int x[])
  {
    int node = 0;
    for (int d = 3; d >= 0; --d) node = node * grid[d] + x[d] / local[d];
    return node;
  }

  // A node keeps its sites in an order of its own: last site first.
  static int nodeIndex(const int x[])
  {
    int index = 0;
    for (int d = 3; d >= 0; --d) index = index * local[d] + x[d] % local[d];
    return product(local) - 1 - index;
  }

  static void getCoords(int x[], int node, int index)
  {
    index = product(local) - 1 - index;
    for (int d = 0; d < 4; ++d) {
      x[d] = node % grid[d] * local[d] + index % local[d];
      node /= grid[d];
      index /= local[d];
    }
  }

  static int numSites(int) { return product(local); }

  int volume() const { return product(size); }
  int sitesOnNode() const { return product(local); }

  Ibis_Layout layout() const
  {
    return {nodeNumber,
            nodeIndex,
            getCoords,
            numSites,
            size.data(),
            4,
            std::size_t(volume()),
            std::size_t(sitesOnNode()),
            Skua_get_node_number(),
            Skua_get_number_of_nodes()};
  }
};

// count numbers a site. Global data are one site, which every node has.
template <class T> struct TestField
{
  int count;
  std::vector<T> numbers;

  static T number(std::size_t rank, int count, int k) { return T(0.25 + rank * count + k); }

  TestField(const TestLattice& lattice, int count, bool global = false)
      : count(count), numbers(count * (global ? 1 : lattice.sitesOnNode()))
  {
  }

  static TestField filled(const TestLattice& lattice, int count, bool global = false)
  {
    TestField field(lattice, count, global);
    for (std::size_t index = 0; index * count < field.numbers.size(); ++index) {
      int x[4] = {};
      if (!global) TestLattice::getCoords(x, Skua_get_node_number(), int(index));
      const int rank = x[0] + lattice.size[0] * (x[1] + lattice.size[1] * (x[2] + lattice.size[2] * x[3]));
      for (int k = 0; k < count; ++k) field.numbers[index * count + k] = number(rank, count, k);
    }
    return field;
  }

  std::size_t bytes() const { return count * sizeof(T); }

  static void get(char* datum, std::size_t index, int, void* arg)
  {
    const auto* field = static_cast<const TestField*>(arg);
    std::memcpy(datum, &field->numbers[index * field->count], field->bytes());
  }
  static void put(char* datum, std::size_t index, int, void* arg)
  {
    auto* field = static_cast<TestField*>(arg);
    std::memcpy(&field->numbers[index * field->count], datum, field->bytes());
  }

  // What a file holds of it, site after site.
  static std::string stored(std::size_t sites, int count)
  {
    std::string bytes;
    for (std::size_t rank = 0; rank < sites; ++rank)
      for (int k = 0; k < count; ++k) {
        const T value = number(rank, count, k);
        char word[sizeof(T)];
        std::memcpy(word, &value, sizeof word);
        bytes.append(std::make_reverse_iterator(std::end(word)), std::make_reverse_iterator(std::begin(word)));
      }
    return bytes;
  }
};
