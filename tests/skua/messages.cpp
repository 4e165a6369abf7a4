// Messages and collective operations, on the real number of nodes.
#include "support/fatal_cases.h"

#include "Skua_mpi.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <numeric>
#include <string>
#include <vector>

#include <unistd.h>

// Exercises message passing and reductions between real nodes, so the nodes run the same tests
// together. Messages go round a ring: a node sends to one neighbour, receives from the other and
// checks what arrives by computing what that neighbour must hold. Memory is declared first, then
// handles on it, which are started and waited for; where both are freed, the handles go first. The
// collective tests compare with results worked out from the number of nodes. The fatal cases at
// the end provoke errors, on the last node while the rest wait in a barrier, or in a nested
// reduction.
static int me() { return Skua_get_node_number(); }
static int nodes() { return Skua_get_number_of_nodes(); }
static int right() { return (me() + 1) % nodes(); }
static int left() { return (me() + nodes() - 1) % nodes(); }

// Both directions around the ring, as one handle that outlives message passing, like those that a program keeps.
struct Ring
{
  std::array<int, 3> to_right{}, to_left{}, from_left{}, from_right{};
  std::vector<Skua_msgmem_t> memories;
  Skua_msghandle_t all = nullptr;

  // A method and not a constructor, because ring is static and is constructed before main can
  // start message passing.
  void declare()
  {
    const auto on = [this](std::array<int, 3>& buffer) {
      return memories.emplace_back(Skua_declare_msgmem(buffer.data(), sizeof buffer));
    };
    // The leftward pair becomes one handle inside the other, so a multiple within a multiple is
    // covered. Afterwards only all is started, waited for and freed.
    const Skua_msghandle_t leftward[] = {Skua_declare_receive_from(on(from_right), right(), 0),
                                         Skua_declare_send_to(on(to_left), left(), 0)};
    const Skua_msghandle_t both[] = {Skua_declare_multiple(leftward, 2),
                                     Skua_declare_receive_from(on(from_left), left(), 0),
                                     Skua_declare_send_to(on(to_right), right(), 0)};
    all = Skua_declare_multiple(both, 3);
  }
  ~Ring()
  {
    Skua_free_msghandle(all);
    for (const Skua_msgmem_t memory : memories) Skua_free_msgmem(memory);
  }
};
static Ring ring;

TEST(Messages, AreStartedAgainAndAgain)
{
  ring.declare();
  EXPECT_EQ(Skua_wait(ring.all), Skua_SUCCESS) << "not started yet";
  for (int round = 0; round < 5; ++round) {
    ring.to_right = {me(), round, +1};
    ring.to_left = {me(), round, -1};
    ASSERT_EQ(Skua_start(ring.all), Skua_SUCCESS);
    // Odd rounds poll until the messages are done and then wait on a finished handle; even rounds
    // go straight to the wait.
    if (round % 2)
      while (!Skua_is_complete(ring.all)) {
      }
    ASSERT_EQ(Skua_wait(ring.all), Skua_SUCCESS);
    EXPECT_EQ(ring.from_left, (std::array{left(), round, +1}));
    EXPECT_EQ(ring.from_right, (std::array{right(), round, -1}));
  }
}

// Sends on one handle to the right while it receives on the other from the left.
static void pass_on(Skua_msgmem_t out, Skua_msgmem_t in)
{
  // The receive comes first, so it is posted before this node's send. Both memories are freed at
  // the end, so the caller must not use them again.
  const Skua_msghandle_t messages[] = {Skua_declare_receive_from(in, left(), 0), Skua_declare_send_to(out, right(), 0)};
  for (const Skua_msghandle_t message : messages) ASSERT_EQ(Skua_start(message), Skua_SUCCESS);
  ASSERT_EQ(Skua_wait_all(messages, 2), Skua_SUCCESS);
  for (const Skua_msghandle_t message : messages) Skua_free_msghandle(message);
  for (const Skua_msgmem_t memory : {out, in}) Skua_free_msgmem(memory);
}

TEST(Messages, LeaveTheGapsOfStridedMemoryAlone)
{
  using Matrix = std::array<std::array<int, 5>, 4>; // rows of five
  // from is what the left neighbour sends, worked out here. Its values start at 1, so a zero in to
  // is a place that nothing was written to.
  Matrix from{}, to{};
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 5; ++column) from[row][column] = 100 * left() + 10 * row + column + 1;
  Matrix mine = from;
  // Moves the numbers from the left node to this one: on node 1, from[2][3] = 24 and mine[2][3] =
  // 124.
  for (auto& row : mine)
    for (int& value : row) value += 100 * (me() - left());
  const std::size_t row = sizeof from[0];

  // Columns 1 and 2 arrive in columns 3 and 4.
  pass_on(Skua_declare_strided_msgmem(&mine[0][1], 2 * sizeof(int), 4, row),
          Skua_declare_strided_msgmem(&to[0][3], 2 * sizeof(int), 4, row));
  for (int i = 0; i < 4; ++i) EXPECT_EQ(to[i], (std::array{0, 0, 0, from[i][1], from[i][2]}));

  // Column 0 of the even rows and column 4 of all arrive as one dense block.
  void* const bases[] = {&mine[0][0], &mine[0][4]};
  // Strides are in bytes from block to block: two blocks two rows apart, then four blocks one row
  // apart, six ints in all.
  const std::size_t sizes[] = {sizeof(int), sizeof(int)}, strides[] = {2 * row, row};
  const int counts[] = {2, 4};
  std::array<int, 6> dense{};
  pass_on(Skua_declare_strided_array_msgmem(bases, sizes, counts, strides, 2),
          Skua_declare_strided_msgmem(dense.data(), sizeof(int), 6, sizeof(int)));
  EXPECT_EQ(dense, (std::array{from[0][0], from[2][0], from[0][4], from[1][4], from[2][4], from[3][4]}));
}

TEST(Messages, AreNotCutShortAboveTwoGibibytes)
{
  constexpr std::size_t gibibyte = std::size_t{1} << 30;
  // Sizes around 2^31 - 1, the largest int, which is the type of a count in MPI. 4 GiB + 4 would
  // come out as 4 if cut to 32 bits.
  for (const std::size_t size : {std::size_t{0}, 2 * gibibyte - 1, 2 * gibibyte, 4 * gibibyte + 4, 5 * gibibyte}) {
    const Skua_msgmem_t memory = Skua_declare_msgmem(nullptr, size);
    MPI_Count bytes = 0;
    MPI_Type_size_x(memory->mpi_type, &bytes);
    EXPECT_EQ(memory->count * bytes, static_cast<MPI_Count>(size));
    Skua_free_msgmem(memory);
  }
}

TEST(Messages, ThatCannotBeDeclaredAreNull)
{
  int value = 0;
  const Skua_msgmem_t memory = Skua_declare_msgmem(&value, sizeof value);
  EXPECT_EQ(Skua_declare_send_to(memory, nodes(), 0), nullptr);
  EXPECT_EQ(Skua_declare_receive_from(nullptr, 0, 0), nullptr);
  EXPECT_EQ(Skua_declare_receive_relative(memory, 4, 1, 0), nullptr);
  EXPECT_EQ(Skua_get_error_number(nullptr), Skua_INVALID_ARG);
  EXPECT_EQ(Skua_start(nullptr), Skua_INVALID_ARG);

  const Skua_msghandle_t member = Skua_declare_send_to(memory, me(), 0);
  const Skua_msghandle_t multiple = Skua_declare_multiple(&member, 1);
  // A member moves only with its multiple. The refusal is kept as the member's error, which the
  // text below reads.
  EXPECT_EQ(Skua_start(member), Skua_INVALID_OP);
  EXPECT_FALSE(Skua_is_complete(member));
  EXPECT_STREQ(Skua_get_error_string(member), "a sending/receiving operation applied in a wrong state");
  Skua_free_msghandle(multiple);
  Skua_free_msgmem(memory);
}

TEST(MessageMemory, IsAligned)
{
  for (const std::size_t alignment : {0, 1, 16, 24, 64, 4096}) {
    Skua_mem_t* const memory = Skua_allocate_aligned_memory(100, alignment, 0);
    const auto address = reinterpret_cast<std::uintptr_t>(Skua_get_memory_pointer(memory));
    EXPECT_EQ(alignment ? address % alignment : 0, 0u);
    std::memset(Skua_get_memory_pointer(memory), 1, 100);
    Skua_free_memory(memory);
  }
  // So close to the largest size that adding room for a header or alignment would wrap round to a
  // small number.
  EXPECT_EQ(Skua_allocate_memory(SIZE_MAX - 8), nullptr);
  Skua_free_memory(nullptr);
}

// --- Collective operations ---

TEST(Collective, OneValueOfEveryNode)
{
  const int n = nodes(), sum = n * (n + 1) / 2;
  // The operation works in place on a copy. The type of the argument decides which pointer is
  // passed, hence 1.0f for float and 1.0 for double.
  const auto result = [](auto operation, auto value) {
    EXPECT_EQ(operation(&value), Skua_SUCCESS);
    return value;
  };
  EXPECT_EQ(result(Skua_sum_int, me() + 1), sum);
  EXPECT_EQ(result(Skua_sum_float, me() + 1.0f), sum);
  EXPECT_EQ(result(Skua_sum_double, me() + 1.0), sum);
  EXPECT_EQ(result(Skua_sum_double_extended, me() + 1.0), sum);
  // On up to five nodes the largest value is negative, on 4 nodes -2, so a maximum that began at 0
  // would show.
  EXPECT_EQ(result(Skua_max_float, me() - 5.0f), n - 6);
  EXPECT_EQ(result(Skua_min_float, me() - 5.0f), -5);
  EXPECT_EQ(result(Skua_max_double, me() - 5.0), n - 6);
  EXPECT_EQ(result(Skua_min_double, me() - 5.0), -5);

  std::uint64_t expected = 0;
  // The factor fills the upper and the lower 32 bits, so losing either half changes the result.
  const auto bits = [](int node) { return 0x9e3779b97f4a7c15u * (node + 1); };
  for (int node = 0; node < n; ++node) expected ^= bits(node);
  EXPECT_EQ(result(Skua_xor_ulong, bits(me())), expected) << "both halves of eight bytes";
}

TEST(Collective, ArraysAreSummedElementByElement)
{
  std::vector<double> doubles(5000);
  std::iota(doubles.begin(), doubles.end(), me());
  std::vector<float> floats(doubles.begin(), doubles.end());
  Skua_sum_double_array(doubles.data(), static_cast<int>(doubles.size()));
  Skua_sum_float_array(floats.data(), static_cast<int>(floats.size()));
  for (std::size_t i = 0; i < doubles.size(); ++i) {
    // Node m holds m + i in element i. On 4 nodes element 10 is 4 * 10 + 6 = 46. The sums are
    // small integers, which float holds exactly too.
    const double expected = static_cast<double>(nodes() * i) + nodes() * (nodes() - 1) / 2;
    ASSERT_EQ(doubles[i], expected);
    ASSERT_EQ(floats[i], expected);
  }
  EXPECT_EQ(Skua_sum_double_array(nullptr, 0), Skua_SUCCESS);
}

// A string of bits that only combines right when the function sees all of it: a shift carries from word to word.
TEST(Collective, BinaryReductionSeesTheWholeValue)
{
  struct Long
  {
    std::uint32_t limb[4096];
  };
  // Adds two numbers of 4096 limbs, lowest first. The carry runs through the whole array, so
  // pieces reduced separately would lose it at their edges.
  const auto add = [](void* inout, void* in) {
    std::uint64_t carry = 0;
    for (int i = 0; i < 4096; ++i) {
      carry += std::uint64_t{static_cast<Long*>(inout)->limb[i]} + static_cast<Long*>(in)->limb[i];
      static_cast<Long*>(inout)->limb[i] = static_cast<std::uint32_t>(carry);
      carry >>= 32;
    }
  };
  // Node 0 holds -1, every other one 1.
  Long value{};
  value.limb[0] = 1;
  if (me() == 0) std::fill(std::begin(value.limb), std::end(value.limb), ~0u);
  ASSERT_EQ(Skua_binary_reduction(&value, sizeof value, add), Skua_SUCCESS);
  Long expected{};
  // The sum is -1 + (nodes - 1). On two nodes that is 0, reached by a carry through all limbs. A
  // single node keeps -1, which needs all limbs set.
  expected.limb[0] = nodes() - 2;
  if (nodes() == 1) std::fill(std::begin(expected.limb), std::end(expected.limb), ~0u);
  EXPECT_EQ(std::memcmp(&value, &expected, sizeof value), 0);

  std::uint32_t largest = me();
  Skua_binary_reduction(&largest, sizeof largest, [](void* inout, void* in) {
    auto& a = *static_cast<std::uint32_t*>(inout);
    a = std::max(a, *static_cast<std::uint32_t*>(in));
  });
  EXPECT_EQ(largest, nodes() - 1u) << "another function afterwards";
}

TEST(Collective, BroadcastComesFromTheFirstNode)
{
  std::vector<int> values(3000, me() + 1);
  EXPECT_EQ(Skua_broadcast(values.data(), values.size() * sizeof(int)), Skua_SUCCESS);
  EXPECT_EQ(values, std::vector<int>(3000, 1));
}

TEST(Collective, BroadcastGoesOnBehindAGibibyte)
{
  if (nodes() != 2) GTEST_SKIP() << "every node but the first fills that much memory";
  constexpr std::size_t size = (std::size_t{1} << 30) + 2;
  char* const bytes = static_cast<char*>(std::calloc(size, 1));
  // The four letters lie across the boundary at 2^30, two bytes on each side.
  if (me() == 0) std::memcpy(bytes + size - 4, "seam", 4);
  EXPECT_EQ(Skua_broadcast(bytes, size), Skua_SUCCESS);
  EXPECT_EQ(std::string(bytes + size - 4, 4), "seam");
  std::free(bytes);
}

// --- Errors and messages ---

TEST(Errors, HaveTheirTexts)
{
  EXPECT_STREQ(Skua_error_string(0), "successful");
  EXPECT_STREQ(Skua_error_string(4097), "general Skua error");
  EXPECT_STREQ(Skua_error_string(4102), "malloc failure");
  EXPECT_STREQ(Skua_error_string(4121), "communication time out");
  EXPECT_STREQ(Skua_error_string(4122), "unknown error code 4122");
  EXPECT_STREQ(Skua_error_string(-1), "unknown error code -1");
  char text[MPI_MAX_ERROR_STRING];
  int length;
  MPI_Error_string(MPI_ERR_COUNT, text, &length);
  EXPECT_STREQ(Skua_error_string(MPI_ERR_COUNT), text);
  // A count of -1 is refused, which yields a real error code. The call has to return for that, so
  // the communicator needs an error handler that does not abort.
  const int failed = MPI_Send(text, -1, MPI_CHAR, 0, 0, MPI_COMM_WORLD); // its code is large with MPICH
  MPI_Error_string(failed, text, &length);
  EXPECT_STREQ(Skua_error_string(failed), text);
}

TEST(Errors, LinesNameTheirNode)
{
  char host[256];
  gethostname(host, sizeof host);
  const std::string prefix = "Skua m" + std::to_string(me()) + ",n" + std::to_string(nodes()) + "@" + host + ": ";
  char* text = nullptr;
  std::size_t length = 0;
  std::FILE* const stream = open_memstream(&text, &length);
  EXPECT_EQ(Skua_fprintf(stream, "%d of %s", 3, "these"), 10);
  // The result is the full 2000, while the line printed holds 1023 characters.
  EXPECT_EQ(Skua_fprintf(stream, "%s", std::string(2000, 'x').c_str()), 2000);
  // Closing brings text and length up to date; the buffer then belongs to this test.
  std::fclose(stream);
  EXPECT_EQ(text, prefix + "3 of these\n" + prefix + std::string(1023, 'x') + "\n");
  std::free(text);

  testing::internal::CaptureStdout();
  Skua_printf("%d", 1);
  Skua_info("%s", "done");
  EXPECT_EQ(testing::internal::GetCapturedStdout(),
            prefix + "1\n" + prefix.substr(0, prefix.size() - 2) + " info: done\n");
}

TEST(Errors, SettingsReturnTheOneBefore)
{
  // Each setting is put back to 0 by its second call, so later tests find it as before.
  EXPECT_EQ(Skua_verbose(1), 0);
  EXPECT_EQ(Skua_verbose(0), 1);
  EXPECT_EQ(Skua_profcontrol(2), 0);
  EXPECT_EQ(Skua_profcontrol(0), 2);
}

// --- One node goes wrong while the others wait ---

template <class F> static void only_the_last_node(F wrong)
{
  if (me() == nodes() - 1) wrong();
  // The others wait here, so the failure of one node has to end them as well.
  Skua_barrier();
}

FATAL_TEST(Skua, SecondStart, "Skua_init_msg_passing called but Skua is already initialized!")
{
  only_the_last_node([] {
    Skua_thread_level_t provided;
    Skua_init_msg_passing(nullptr, nullptr, Skua_THREAD_SINGLE, &provided);
  });
}

FATAL_TEST(Skua, TooLongAMessage, "test unexpectedly failed")
{
  int two[2] = {}, one = 0;
  // Two ints are sent into room for one. The buffers live in the test's own frame, which stays
  // alive while this node waits in the barrier.
  if (me() == 0) Skua_start(Skua_declare_send_to(Skua_declare_msgmem(two, sizeof two), nodes() - 1, 0));
  only_the_last_node([&one] {
    const Skua_msghandle_t message = Skua_declare_receive_from(Skua_declare_msgmem(&one, sizeof one), 0, 0);
    Skua_start(message);
    Skua_wait(message);
  });
}

static Skua_msghandle_t member_of_a_multiple()
{
  // Static, because the message memory keeps this address after the function returns.
  static int value;
  const Skua_msghandle_t member = Skua_declare_send_to(Skua_declare_msgmem(&value, sizeof value), me(), 0);
  Skua_declare_multiple(&member, 1);
  return member;
}

FATAL_TEST(Skua, FreeingAMember, "error: attempt to free one message handle of a multiple")
{
  only_the_last_node([] { Skua_free_msghandle(member_of_a_multiple()); });
}

FATAL_TEST(Skua, ReusingAMember, "error: attempt to reuse message handle used in multiple")
{
  only_the_last_node([] {
    const Skua_msghandle_t member = member_of_a_multiple();
    Skua_declare_multiple(&member, 1);
  });
}

FATAL_TEST(Skua, NestedReduction, "Another binary reduction is in progress.")
{
  int value = 0;
  // The inner call is made from the function of the outer one, while that is still running.
  Skua_binary_reduction(&value, sizeof value, [](void*, void*) { Skua_binary_reduction(nullptr, 0, nullptr); });
}

FATAL_TEST(Skua, AbortWithAText, "the last node gives up")
{
  only_the_last_node([] { Skua_abort_string(1, "the last node gives up"); });
}
