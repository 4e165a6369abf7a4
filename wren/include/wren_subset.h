// Subsets of this node's sites, and the sets that split the lattice into them.
#pragma once

#include "wren_arrays.h"

#include <memory>

namespace Wren {
// Some of this node's sites, by their numbers in increasing order. The table of numbers belongs to the set that made
// the subset, and lives as long as that set or a copy of it. A subset is cheap to copy.
class Subset
{
public:
  int color() const { return colour; }
  // Whether the subset has all sites from start() to end(), both included. If not, both are -1 and loops use
  // siteTable().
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

// Calls f(i) for every site i of the subset, in the order of their numbers.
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

// Divides the lattice into subsets: gives the site with global coordinates x a colour from 0 to numSubsets() - 1.
class SetFunc
{
public:
  virtual ~SetFunc() = default;
  virtual int operator()(const multi1d<int>& x) const = 0;
  virtual int numSubsets() const = 0;
};

// Puts all sites into one subset.
class SetAllFunc : public SetFunc
{
public:
  int operator()(const multi1d<int>&) const override { return 0; }
  int numSubsets() const override { return 1; }
};

// Divides the lattice into even sites, colour 0, and odd sites, colour 1.
class SetRBFunc : public SetFunc
{
public:
  int operator()(const multi1d<int>& x) const override { return (x[0] + x[1] + x[2] + x[3]) % 2; }
  int numSubsets() const override { return 2; }
};

// Divides the lattice into 32 subsets, by a site's place in its hypercube of 2^4 sites and the parity of that
// hypercube.
class Set32CBFunc : public SetFunc
{
public:
  int operator()(const multi1d<int>& x) const override;
  int numSubsets() const override { return 32; }
};

// The subsets into which a SetFunc divides the lattice, each with the sites of this node. Copies share the tables.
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

// A set in which the sites of each subset have consecutive numbers on their node. Ends the run when they do not.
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
