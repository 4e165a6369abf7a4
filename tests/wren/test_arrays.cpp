/*
 * Checks the one-, two-, three- and n-dimensional arrays: storage order, copying, writing through
 * rows, resizing and arithmetic. Two small helpers translate between these arrays and std::vector,
 * so that contents can be compared as a whole. The fatal cases at the end each pair a misuse with
 * the message it must produce.
 */
#include "support/fatal_cases.h"
#include "wren_arrays.h"
#include "wren_util.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using namespace Wren;

namespace {
multi1d<int> list(const std::vector<int>& values)
{
  multi1d<int> result(static_cast<int>(values.size()));
  std::copy(values.begin(), values.end(), result.begin());
  return result;
}

// Parentheses are needed: with braces the vector would hold the two iterators instead of the
// elements.
template <class Array> auto values(const Array& a) { return std::vector(a.begin(), a.end()); }

// Elements that own memory, as fields do: a shared or lost one shows.
multi2d<std::string> names()
{
  multi2d<std::string> m(2, 3);
  // Element (i, j) is 40 times the letter at 3 * i + j, so [1][2] is all 'f'. Strings of that
  // length are normally kept on the heap.
  for (int i = 0; i < 2; ++i)
    for (int j = 0; j < 3; ++j) m[i][j] = std::string(40, "abcdef"[3 * i + j]);
  return m;
}
} // namespace

TEST(Arrays, LastIndexRunsFastest)
{
  multi3d<int> a(2, 3, 4);
  multiNd<int> b(list({2, 3, 4}));
  multi1d<int> index(3);
  std::vector<int> expected;
  for (int i = 0; i < 2; ++i)
    for (int j = 0; j < 3; ++j)
      for (int k = 0; k < 4; ++k) {
        index[0] = i, index[1] = j, index[2] = k;
        // The value spells its own index, 123 for [1][2][3], so a misplaced element tells where it
        // came from.
        a[i][j][k] = b[index] = 100 * i + 10 * j + k;
        expected.push_back(100 * i + 10 * j + k);
      }
  EXPECT_EQ(values(a), expected);
  EXPECT_EQ(values(b), expected);
  EXPECT_EQ(a[1].rowCount(), 3);
  EXPECT_EQ(a[1].rowLength(), 4);
  const multi3d<int>& constant = a;
  EXPECT_EQ(constant[1][2][3], 123);
  EXPECT_EQ(std::as_const(b)[list({1, 0, 2})], 102);
  // A single value fills all 2 * 3 * 4 = 24 elements and keeps the shape.
  a = 7;
  b = 7;
  EXPECT_EQ(values(a), std::vector(24, 7));
  EXPECT_EQ(values(b), std::vector(24, 7));
}

TEST(Arrays, CopiesShareNothing)
{
  const multi2d<std::string> original = names();
  multi2d<std::string> copy = original;
  // Starts with another shape, so the assignment has to replace the storage and both extents.
  multi2d<std::string> assigned(5, 1);
  assigned = original;
  EXPECT_EQ(values(copy), values(original));
  EXPECT_EQ(values(assigned), values(original));
  EXPECT_EQ(assigned.rowLength(), 3);
  copy = std::string("x");
  assigned[1][2] = "y";
  // A fresh names() is the measure here, since both copies have just been changed.
  EXPECT_EQ(values(original), values(names()));

  // Assigning through this reference is a self-assignment, which must not release the elements
  // before reading them.
  const auto& self = copy;
  copy = self;
  EXPECT_EQ(copy[1][2], "x");

  // An array without any extents must be copyable too; its list of extents is empty.
  const multiNd<int> empty;
  const multiNd<int> emptyCopy = empty;
  EXPECT_EQ(emptyCopy.size().size(), 0);
}

TEST(Arrays, RowsWriteThroughAndAreNeverEmptied)
{
  multi2d<std::string> m = names();
  multi1d<std::string> taken;
  // The target has no storage yet and must get its own, as row 1 is overwritten later.
  taken = m[1];
  multi1d<std::string> first = m[0];
  multi1d<std::string> built(std::move(first));
  // Copies the elements into row 0 of m. Row 1 must keep its strings although m[1] is a temporary
  // expression.
  m[0] = m[1];
  EXPECT_EQ(m[0][2], std::string(40, 'f'));
  EXPECT_EQ(m[1][2], std::string(40, 'f'));
  // Row 0 now begins with 'd', so finding 'a' here shows that built does not look into m.
  EXPECT_EQ(built[0], std::string(40, 'a'));
  EXPECT_EQ(taken[0], std::string(40, 'd'));

  multi1d<std::string> row(3);
  row = std::string("r");
  // Moving a free array into a row must still land in the storage of m, not replace it.
  m[1] = std::move(row);
  EXPECT_EQ(m[1][0], "r");
  EXPECT_EQ(m[0][0], std::string(40, 'd'));
}

TEST(Arrays, AssignmentOfEqualSizeStaysInPlace)
{
  multi1d<int> a = list({1, 2, 3});
  // Pointers into the array stay valid as long as the assigned size is the same.
  const int* const first = a.begin();
  a = list({4, 5, 6});
  EXPECT_EQ(a.begin(), first);
  EXPECT_EQ(values(a), (std::vector{4, 5, 6}));
  a = list({7, 8});
  EXPECT_EQ(values(a), (std::vector{7, 8}));
}

TEST(Arrays, Arithmetic)
{
  multi1d<multi1d<int>> a(2), b(2); // element by element, to any depth
  for (int i = 0; i < 2; ++i) {
    a[i] = list({1, 2, 3});
    b[i] = list({10 * i, 5, 5});
  }
  // Added twice and subtracted once leaves one b: {1, 2, 3} + {10, 5, 5} = {11, 7, 8} for the
  // second element.
  a += b;
  a += b;
  a -= b;
  EXPECT_EQ(values(a[0]), (std::vector{1, 7, 8}));
  EXPECT_EQ(values(a[1]), (std::vector{11, 7, 8}));
  a[0] = 0;
  EXPECT_EQ(values(a[0]), (std::vector{0, 0, 0}));
  multi1d<int> none(0);
  none = 3; // has storage, though of no elements
  EXPECT_EQ(none.size(), 0);
}

TEST(Arrays, UniquifyList)
{
  // Keeps the first appearance of each value in its original order, without sorting; a single
  // entry and an empty list are covered as well.
  const std::vector<std::pair<std::vector<int>, std::vector<int>>> cases = {
      {{5, 5, 3, 5, 3, 7}, {5, 3, 7}}, {{2}, {2}}, {{4, 4, 4}, {4}}, {{}, {}}};
  for (const auto& [all, distinct] : cases) EXPECT_EQ(values(uniquify_list(list(all))), distinct);
}

// Even the length the row already has is refused, since a row does not own its storage.
FATAL_TEST(Arrays, ResizeRow, "invalid resize in 1d") { multi2d<int>(2, 3)[0].resize(3); }
FATAL_TEST(Arrays, AssignLongerToRow, "invalid resize in 1d") { multi2d<int>(2, 3)[0] = multi1d<int>(4); }
// The shapes agree, yet a plane cannot be assigned as a whole, unlike a row.
FATAL_TEST(Arrays, AssignToPlane, "invalid resize in 2d") { multi3d<int>(2, 3, 4)[0] = multi2d<int>(3, 4); }
// A default-constructed array differs from one of size 0, which accepts a value.
FATAL_TEST(Arrays, ValueWithoutStorage, "multi1d: left hand side not initialized in =") { multi1d<int>() = 0; }
FATAL_TEST(Arrays, ValueWithoutStorage2d, "left hand side not initialized") { multi2d<int>() = 0; }
FATAL_TEST(Arrays, AddOtherSize, "multi1d: Sizes incompatible in +=") { multi1d<int>(4) += multi1d<int>(3); }
FATAL_TEST(Arrays, SubtractOtherSize, "multi1d: Sizes incompatible in -=") { multi1d<int>(4) -= multi1d<int>(3); }
FATAL_TEST(Arrays, WrongRank, "multiNd: improper rank of array indices") { multiNd<int>(list({2, 2}))[list({1})] = 0; }
FATAL_TEST(Arrays, TooLarge, "fatal error:  Unable to new memory in multi2d::resize()")
{
  // 2^40 elements: the product does not fit 32 bits, where it would wrap to 0 and seem to succeed.
  multi2d<int>(1 << 20, 1 << 20);
}
FATAL_TEST(Arrays, NegativeSize, "fatal error:  Unable to allocate memory in multi1d::resize()") { multi1d<int>(-1); }
