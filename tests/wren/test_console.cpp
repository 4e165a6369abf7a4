/*
 * Checks console output, console input and the message functions when the program runs on one or
 * several nodes. The tests point WrenIO::cout and WrenIO::cin at string streams and must point
 * them back before those local streams are destroyed. Output is expected on the primary node
 * alone, while input and failure states must be the same on every node.
 */
#include "skua.h"
#include "support/fatal_cases.h"
#include "wren_constant_io.h"
#include "wren_random.h"
#include "wren_util.h"

#include <gtest/gtest.h>

#include <iostream>
#include <sstream>

#include <unistd.h>

using namespace Wren;

TEST(Console, PrintsOnceWithItsOwnPrecision)
{
  std::ostringstream text;
  text.precision(3);
  WrenIO::cout.init(text);
  // Doubles come out with 15 digits and floats with 7, while the long double uses the stream's own
  // 3. The stream's precision must be unchanged afterwards.
  WrenIO::cout << "a" << std::string("b") << 'c' << true << -1 << 4000000000u << 1.0 / 3 << ' ' << 1.0f / 3 << ' '
               << 1.0L / 3 << std::hex << 255 << std::endl;
  EXPECT_EQ(text.precision(), 3);
  text << std::scientific;
  WrenIO::cout << 0.25;
  EXPECT_FALSE(WrenIO::cout.fail());
  // The stream breaks on the primary node alone, yet fail() has to be true everywhere.
  if (Skua_is_primary_node()) text.setstate(std::ios::badbit);
  EXPECT_TRUE(WrenIO::cout.fail());
  WrenIO::cout.init(std::cout);
  EXPECT_EQ(text.str(),
            Skua_is_primary_node() ? "abc1-140000000000.333333333333333 0.3333333 0.333ff\n2.500000000000000e-01" : "");
}

TEST(Console, SiteConstants)
{
  const Real x = 4.0, y = 0.1;
  Complex z;
  z.elem().elem().elem() = {1.0, -2.0};
  // The seed prints as four 12-bit pieces, lowest first: 5 << 36 is a 5 in the last piece, hence
  // "11 0 0 5".
  const Seed seed(PScalar<PSeed<RScalar<int>>>(PSeed<RScalar<int>>(11 + (std::uint64_t(5) << 36))));
  std::ostringstream text;
  WrenIO::cout.init(text);
  WrenIO::cout << x << ' ' << z << ' ' << sqrt(x) / y << ' ' << Integer(3) << ' ' << seed;
  WrenIO::cout.init(std::cout);
  EXPECT_EQ(text.str(), Skua_is_primary_node() ? "4 ( 1 , -2 ) 20 3 11 0 0 5\n" : "");

  std::istringstream numbers("0.25 7 1");
  Real r;
  Integer i;
  Boolean b;
  numbers >> r >> i >> b;
  EXPECT_TRUE(toDouble(r) == 0.25 && toInt(i) == 7 && toBool(b));
}

TEST(Console, EveryNodeReadsWhatThePrimaryNodeReads)
{
  // The other nodes hold different text, so a node reading its own stream would show.
  std::istringstream input(Skua_is_primary_node() ? "17 word 0.1 -5000000000 x" : "1 other 2 3 4");
  WrenIO::cin.init(input);
  int i = 0;
  std::string word;
  double x = 0;
  long big = 0;
  WrenIO::cin >> i >> word >> x >> big;
  EXPECT_EQ(i, 17);
  EXPECT_EQ(word, "word");
  EXPECT_EQ(x, 0.1);
  EXPECT_EQ(big, -5000000000);
  EXPECT_FALSE(WrenIO::cin.fail());
  // The remaining "x" is no integer; all nodes must learn of the failure.
  WrenIO::cin >> i;
  EXPECT_TRUE(WrenIO::cin.fail());
  WrenIO::cin.init(std::cin);
}

TEST(Messages, NameTheNode)
{
  char host[256] = "";
  // One byte less than the buffer, so a cut-off name still ends in a zero.
  gethostname(host, sizeof host - 1);
  std::ostringstream node;
  node << "Wren m" << Skua_get_node_number() << ",n" << Skua_get_number_of_nodes() << "@" << host;

  testing::internal::CaptureStderr();
  testing::internal::CaptureStdout();
  Wren_info("size %d", 7);
  Wren_error("%s", std::string(5000, 'x').c_str());
  EXPECT_EQ(testing::internal::GetCapturedStdout(), node.str() + " info:  size 7\n");
  // A message of 5000 characters is cut to 1023 and still gets its newline.
  EXPECT_EQ(testing::internal::GetCapturedStderr(), node.str() + " error:  " + std::string(1023, 'x') + "\n");
}

FATAL_TEST(Messages, ErrorExitOfOneNode, "fatal error:  volume 12 does not fit")
{
  // Only the last node fails while the others wait at the barrier, so one node must be able to end
  // the whole program.
  if (Skua_get_node_number() == Skua_get_number_of_nodes() - 1) Wren_error_exit("volume %d does not fit\n", 12);
  Skua_barrier();
}
