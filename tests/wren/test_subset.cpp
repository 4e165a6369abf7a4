/*
 * Checks how sets divide the sites of a node into subsets by colour. The central helper walks
 * through the site tables of a set and compares them with the colouring function, with the ranges
 * and with the stored colours. Around it stand tests for colours without sites, for copies, and
 * for colourings that a set has to refuse. Sets of their own are made after the layout exists,
 * since make asks for the colour of its sites.
 */
#include "geometry.h"
#include "support/fatal_cases.h"
#include "wren_subset.h"

#include <vector>

using namespace Wren;

namespace {
// Of `colors` colours the last is never used where the lattice has fewer time slices.
struct TimeSlices : SetFunc
{
  explicit TimeSlices(int colors) : colors(colors) {}
  int operator()(const multi1d<int>& x) const override { return x[3]; }
  int numSubsets() const override { return colors; }
  int colors;
};

// Still colours by parity while announcing three colours, so colour 2 never occurs.
struct ParityOfThree : SetRBFunc
{
  int numSubsets() const override { return 3; }
};

// Every site stands once in the tables, in that of its colour, and a range says the same as the table beside it.
void expectPartition(const Set& set, const SetFunc& coloring)
{
  // -1 marks a site that no table has named yet, so a second visit shows up as a colour already
  // set.
  std::vector<int> color(Layout::sitesOnNode(), -1);
  for (int c = 0; c < set.numSubsets(); ++c) {
    const Subset& s = set[c];
    EXPECT_EQ(s.color(), c);
    for (int j = 0; j < s.numSiteTable(); ++j) {
      const int i = (*s.siteTable())[j];
      EXPECT_EQ(color.at(i), -1);
      color[i] = c;
      if (s.hasOrderedRep()) {
        EXPECT_EQ(i, s.start() + j);
      }
    }
    // A range includes its end: sites 30 to 59 are 59 - 30 + 1 = 30 sites.
    if (s.hasOrderedRep())
      EXPECT_EQ(s.end() - s.start() + 1, s.numSiteTable());
    else
      EXPECT_EQ(s.start(), -1);
  }
  for (int i = 0; i < Layout::sitesOnNode(); ++i) {
    // A site missing from all tables still has -1 here and fails.
    EXPECT_EQ(color[i], coloring(Layout::siteCoords(Layout::nodeNumber(), i)));
    EXPECT_EQ(color[i], set.latticeColoring()[i]);
  }
}
} // namespace

TEST(Subset, SetsSplitTheSitesByColour)
{
  onEveryGrid([] {
    expectPartition(rb, SetRBFunc());
    expectPartition(mcb, Set32CBFunc());
    expectPartition(set_all, SetAllFunc());
    UnorderedSet slices;
    // One colour more than there are time slices leaves the last one empty on any node grid.
    slices.make(TimeSlices(Layout::lattSize()[3] + 1));
    // Only the colouring is used here, so the number of colours given may be 0.
    expectPartition(slices, TimeSlices(0));

    const int V = Layout::sitesOnNode();
    const auto expectRange = [](const Subset& s, int start, int end) {
      EXPECT_TRUE(s.hasOrderedRep());
      EXPECT_EQ(s.start(), start);
      EXPECT_EQ(s.end(), end);
    };
    expectRange(all, 0, V - 1);
    expectRange(even, 0, V / 2 - 1);
    expectRange(odd, V / 2, V - 1);
  });
}

TEST(Subset, UnusedColourIsEmpty)
{
  onEveryGrid([] {
    OrderedSet ordered;
    ordered.make(ParityOfThree());
    EXPECT_EQ(ordered[2].numSiteTable(), 0);
    // Start 0 and end -1 make an empty range that fits the inclusive count: -1 - 0 + 1 = 0.
    EXPECT_EQ(ordered[2].start(), 0);
    EXPECT_EQ(ordered[2].end(), -1);

    UnorderedSet unordered;
    unordered.make(ParityOfThree());
    EXPECT_TRUE(unordered[1].hasOrderedRep());
    // In an unordered set an empty colour has no range, while the odd sites, which lie side by
    // side, do have one.
    EXPECT_FALSE(unordered[2].hasOrderedRep());
    EXPECT_EQ(unordered[2].end(), -1);
  });
}

TEST(Subset, HypercubeColours)
{
  // The expected colours follow the parities of the four coordinates as bits 0 to 3, plus 16 if
  // the halved coordinates have an odd sum: {3, 1, 0, 0} gives 1 + 2 + 16 = 19, and {2, 2, 1, 1}
  // gives 4 + 8 = 12.
  const std::pair<Coords, int> cases[] = {
      {{1, 0, 0, 0}, 1}, {{2, 0, 0, 0}, 16}, {{3, 1, 0, 0}, 19}, {{2, 2, 1, 1}, 12}};
  for (const auto& [x, color] : cases) EXPECT_EQ(Set32CBFunc()(toArray(x)), color);
}

TEST(Subset, CopyOfASetOutlivesIt)
{
  onEveryGrid([] {
    UnorderedSet copy;
    {
      UnorderedSet original;
      original.make(Set32CBFunc());
      copy = original;
      // Making the original anew and then destroying it must not reach the tables of the copy.
      original.make(SetAllFunc());
    }
    expectPartition(copy, Set32CBFunc());
  });
}

static void createLattice()
{
  Layout::setLattSize(toArray({4, 4, 4, 8}));
  Layout::create();
}

FATAL_TEST(Subset, ScatteredColourInOrderedSet, "OrderedSet: found a subset with sites not contiguous")
{
  createLattice();
  // The sites of a hypercube colour do not lie side by side, and an ordered set accepts nothing
  // but ranges.
  OrderedSet().make(Set32CBFunc());
}

FATAL_TEST(Subset, ColourOutOfRange, "UnorderedSet: coloring is outside legal range: color[")
{
  createLattice();
  // With one colour only 0 is legal, but time slice 1 already asks for colour 1.
  UnorderedSet().make(TimeSlices(1));
}
