/*
 * Sorts this node's sites into subsets by a colouring. Set::color checks and stores each site's
 * colour and builds one table of site indices per colour; the two make() methods turn these tables
 * into subsets. They differ on a table with gaps: OrderedSet ends the run, UnorderedSet marks the
 * subset as not ordered. The global sets and subsets get their contents in initDefaultSets().
 */
#include "wren_subset.h"

#include "wren_layout.h"
#include "wren_util.h"

#include <algorithm>
#include <vector>

namespace Wren {
OrderedSet rb;
UnorderedSet mcb;
OrderedSet set_all;
OrderedSubset all, even, odd;

namespace {
// The indices increase, so their ends tell whether any is left out.
bool isOneRun(const multi1d<int>& table)
{
  const int n = table.size();
  return n > 0 && table[n - 1] - table[0] == n - 1;
}
} // namespace

int Set32CBFunc::operator()(const multi1d<int>& x) const
{
  // For x = (1,2,0,0) the odd coordinate gives place 1 and the halves sum to 1, so the colour is 1
  // + 16 = 17; (1,2,3,0) gives 5 + 0.
  int place = 0, cube = 0;
  for (int mu = 0; mu < 4; ++mu) {
    place += x[mu] % 2 << mu;
    cube += x[mu] / 2;
  }
  return place + 16 * (cube % 2);
}

std::shared_ptr<const Set::Sites> Set::color(const SetFunc& coloring, const char* kind)
{
  const int n = coloring.numSubsets();
  const auto sites = std::make_shared<Sites>();
  sites->colors.resize(Layout::sitesOnNode());
  sites->tables.resize(n);

  std::vector<int> count(n);
  multi1d<int> coordinates(Nd);
  Layout::forEachSite([&](int i, const Coords& x) {
    std::copy(x.begin(), x.end(), coordinates.begin());
    const int c = coloring(coordinates);
    // Has to come before the count below, which c indexes.
    if (c < 0 || c >= n) Wren_error_exit("%s: coloring is outside legal range: color[%d]=%d", kind, i, c);
    sites->colors[i] = c;
    ++count[c];
  });

  std::vector<int*> next(n);
  for (int c = 0; c < n; ++c) {
    sites->tables[c].resize(count[c]);
    next[c] = sites->tables[c].begin();
  }
  // Going through the sites in increasing order leaves each table sorted, which isOneRun() needs.
  for (int i = 0; i < sites->colors.size(); ++i) *next[sites->colors[i]]++ = i;
  return sites;
}

void OrderedSet::make(const SetFunc& coloring)
{
  sites = color(coloring, "OrderedSet");
  subsets.resize(numSubsets());
  for (int c = 0; c < numSubsets(); ++c) {
    const multi1d<int>& table = sites->tables[c];
    const int n = table.size();
    if (n > 0 && !isOneRun(table))
      Wren_error_exit("OrderedSet: found a subset with sites not contiguous in violation of the semantics imposed by "
                      "this class. Maybe this object should have been an UnorderedSet.");
    // A colour without sites gets the range 0 to -1, whose end lies before its start.
    subsets[c].make(n > 0 ? table[0] : 0, n > 0 ? table[n - 1] : -1, &table, c);
  }
}

void UnorderedSet::make(const SetFunc& coloring)
{
  sites = color(coloring, "UnorderedSet");
  subsets.resize(numSubsets());
  for (int c = 0; c < numSubsets(); ++c) {
    const multi1d<int>& table = sites->tables[c];
    const bool ordered = isOneRun(table);
    subsets[c].make(ordered, ordered ? table[0] : -1, ordered ? table[table.size() - 1] : -1, &table, c);
  }
}

void initDefaultSets()
{
  rb.make(SetRBFunc());
  mcb.make(Set32CBFunc());
  set_all.make(SetAllFunc());
  // The sets must be made first: these subsets are taken from them.
  all = set_all[0];
  even = rb[0];
  odd = rb[1];
}
} // namespace Wren
