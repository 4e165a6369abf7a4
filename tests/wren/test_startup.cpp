/*
 * Starts Wren with made-up command lines and checks the declared node grid, the state afterwards,
 * and that the arguments are still there for the caller. Standard error is replaced by a socket
 * for one test, to see in which pieces messages arrive. The remaining tests expect a fatal message
 * for bad options or for calls in the wrong order: initialize must come once, before finalize, and
 * Layout::create before the first field.
 */
#include "skua.h"
#include "support/fatal_cases.h"
#include "wren_init.h"
#include "wren_stdio.h"
#include "wren_types.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>

#include <sys/socket.h>
#include <unistd.h>

namespace {
std::vector<std::string> initialize(std::vector<std::string> arguments)
{
  arguments.insert(arguments.begin(), "program");
  // The pointers lead into the strings of `arguments`, which therefore must stay unchanged while
  // the words are in use.
  std::vector<char*> words;
  for (std::string& argument : arguments) words.push_back(argument.data());
  int argc = static_cast<int>(words.size());
  char** argv = words.data();
  Wren::Wren_initialize(&argc, &argv);
  // Returns what the call left in argc and argv, without the program name.
  return {argv + 1, argv + argc};
}

// Standard error as the launcher sees it: each write arrives by itself.
class ErrorsInPieces
{
public:
  ErrorsInPieces()
  {
    // This socket type keeps message borders, so one recv returns one write, which a pipe would
    // not promise.
    socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends);
    dup2(ends[0], STDERR_FILENO);
  }
  ~ErrorsInPieces()
  {
    dup2(before, STDERR_FILENO);
    for (const int end : {ends[0], ends[1], before}) close(end);
  }
  std::string next()
  {
    char text[1000];
    // Does not wait: with nothing to read, recv returns -1, which max turns into an empty string.
    return {text, text + std::max<ssize_t>(0, recv(ends[1], text, sizeof text, MSG_DONTWAIT))};
  }

private:
  // `before` is set ahead of the constructor body, so it still refers to the real standard error
  // when dup2 replaces it.
  int ends[2], before = dup(STDERR_FILENO);
};
} // namespace

TEST(Startup, DeclaresTheGridAndLeavesTheOptions)
{
  const std::string nodes = std::to_string(Skua_get_number_of_nodes());
  const std::vector<std::string> arguments = {"-V", "3", "-geom", "1", "1", nodes, "1", "-i", "input.xml"};
  // Holds only in a process where no earlier test has started Wren.
  EXPECT_FALSE(Wren::Wren_isInitialized());
  ErrorsInPieces errors;
  std::fputs("said before the start\n", stderr);
  EXPECT_EQ(initialize(arguments), arguments);
  Wren::WrenIO::cerr << "node " << 0 << " says" << std::endl;
  EXPECT_EQ(errors.next(), "said before the start\n");
  // The line is put together with several << operators but must arrive as one piece, and from the
  // primary node alone.
  EXPECT_EQ(errors.next(), Skua_is_primary_node() ? "node 0 says\n" : "");
  EXPECT_TRUE(Wren::Wren_isInitialized());
  EXPECT_EQ(Skua_get_logical_dimensions()[2], Skua_get_number_of_nodes());
  EXPECT_EQ(Skua_verbose(0), 1);
  EXPECT_EQ(Wren::Layout::numNodes(), Skua_get_number_of_nodes());
  EXPECT_EQ(Wren::Layout::nodeNumber(), Skua_get_node_number());
}

FATAL_TEST(Startup, Help, "    -geom     %d %d %d %d [-1,-1,-1,-1] logical machine geometry")
{
  initialize({"x", "-h"});
}
FATAL_TEST(Startup, GridCutShort, "Wren_initialize: missing argument at the end")
{
  // -geom needs four numbers and gets three.
  initialize({"-geom", "1", "1", "1"});
}
FATAL_TEST(Startup, GridNotANumber, "expected an integer after -geom, found \"1x\"")
{
  initialize({"-geom", "1", "1", "1x", "1"});
}
FATAL_TEST(Startup, GridRefused, "Wren_initialize: Skua_declare_logical_topology failed")
{
  initialize({"-geom", "1", "1", "1", "3"});
}
FATAL_TEST(Startup, Twice, "Wren already inited")
{
  initialize({});
  initialize({});
}
FATAL_TEST(Startup, FinalizeFirst, "Wren is not inited") { Wren::Wren_finalize(); }
FATAL_TEST(Startup, AbortAfterFinalize, "Wren is not inited")
{
  initialize({});
  Wren::Wren_finalize();
  // The first finalize is legal; the second finds nothing left to end.
  Wren::Wren_finalize();
}
FATAL_TEST(Startup, FieldBeforeLayout, "a lattice field was made before Layout::create")
{
  initialize({});
  // Wren has been started, but no lattice has been created.
  const Wren::LatticeReal x = 1.0;
}
