// Subsets of this node's sites, and the sets that split the lattice into them.
#pragma once

#include "wren_arrays.h"

#include <memory>

namespace Wren {
// The local indices of some sites, in increasing order. The table belongs to the set that made the subset and lives as
// long as that set or a copy of it; a copy of a subset costs a few words.
class Subset
{
public:
  int color() const { return colour; }
  // Whether the sites are those from start() to end(), both included. Where not, both are -1: loop over the site table.
  bool hasOrderedRep() const { return ordered; }
  int start() const { return first; }
  int end() const { return last; }
  const multi1d<int>* siteTable() const { return table; }
  int numSiteTable() const { return table ? table->size() : 0; }

protected:
  Subset() = default;
  Subset(bool ordered, int start, int end, const multi1d<int>* table, int color)
      : table(table), first(start), last(end), colour(color), ordered(ordered)
  {
  }

private:
  const multi1d<int>* table = nullptr;
  int first = 0;
  int last = -1;
  int colour = 0;
  bool ordered = true;
};

// f(i) for every site i of the subset, in the order of their numbers.
template <class F> void forEachSite(const Subset& s, F f)
{
  if (s.hasOrderedRep())
    for (int i = s.start(); i <= s.end(); ++i) f(i);
  else if (s.siteTable())
    for (int i : *s.siteTable()) f(i);
}

class OrderedSubset : public Subset
{
public:
  OrderedSubset() = default;
  void make(int start, int end, const multi1d<int>* table, int color) { *this = {start, end, table, color}; }
  void make(const OrderedSubset& other) { *this = other; }

private:
  OrderedSubset(int start, int end, const multi1d<int>* table, int color) : Subset(true, start, end, table, color) {}
};

class UnorderedSubset : public Subset
{
public:
  UnorderedSubset() : UnorderedSubset(false, -1, -1, nullptr, 0) {}
  void make(bool ordered, int start, int end, const multi1d<int>* table, int color)
  {
    *this = {ordered, start, end, table, color};
  }
  void make(const UnorderedSubset& other) { *this = other; }

private:
  UnorderedSubset(bool ordered, int start, int end, const multi1d<int>* table, int color)
      : Subset(ordered, start, end, table, color)
  {
  }
};

// A colouring of the lattice: global coordinates to a colour from 0 to numSubsets() - 1.
class SetFunc
{
public:
  virtual ~SetFunc() = default;
  virtual int operator()(const multi1d<int>& x) const = 0;
  virtual int numSubsets() const = 0;
};

// One colour.
class SetAllFunc : public SetFunc
{
public:
  int operator()(const multi1d<int>&) const override { return 0; }
  int numSubsets() const override { return 1; }
};

// Even sites 0, odd sites 1.
class SetRBFunc : public SetFunc
{
public:
  int operator()(const multi1d<int>& x) const override { return (x[0] + x[1] + x[2] + x[3]) % 2; }
  int numSubsets() const override { return 2; }
};

// The site's place in its hypercube of 2^4 sites, and the parity of that hypercube.
class Set32CBFunc : public SetFunc
{
public:
  int operator()(const multi1d<int>& x) const override;
  int numSubsets() const override { return 32; }
};

// The subsets of one colouring, every node for its own sites. Copies share the tables.
class Set
{
public:
  virtual ~Set() = default;
  virtual void make(const SetFunc& coloring) = 0;
  virtual const Subset& operator[](int color) const = 0;
  int numSubsets() const { return sites->tables.size(); }
  const multi1d<int>& latticeColoring() const { return sites->colors; } // by local index

protected:
  struct Sites
  {
    multi1d<int> colors;
    multi1d<multi1d<int>> tables; // by colour
  };
  static std::shared_ptr<const Sites> color(const SetFunc& coloring, const char* kind);

  std::shared_ptr<const Sites> sites = std::make_shared<const Sites>();
};

// Every colour is one run of local indices; a colouring without that property ends the run.
class OrderedSet : public Set
{
public:
  void make(const SetFunc& coloring) override;
  const OrderedSubset& operator[](int color) const override { return subsets[color]; }

private:
  multi1d<OrderedSubset> subsets;
};

class UnorderedSet : public Set
{
public:
  void make(const SetFunc& coloring) override;
  const UnorderedSubset& operator[](int color) const override { return subsets[color]; }

private:
  multi1d<UnorderedSubset> subsets;
};

extern OrderedSet rb;      // the two checkerboards
extern UnorderedSet mcb;   // the 32 colours of Set32CBFunc
extern OrderedSet set_all; // every site
extern OrderedSubset all, even, odd;

void initDefaultSets();
} // namespace Wren
