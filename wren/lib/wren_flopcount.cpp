/*
 * Prints a counter's rate for this node and the global sum of the rates over nodes, in which each
 * node must take part. For example, 3e9 flops in 2 s make 1500 Mflops per node.
 */
#include "wren_flopcount.h"

#include "wren_parscalar_specific.h"
#include "wren_stdio.h"

namespace Wren {
void FlopCounter::report(const std::string& name, double seconds) const
{
  const double flops = static_cast<double>(count);
  const double mflops = flops / (seconds * 1e6);
  double total = mflops;
  Internal::globalSumArray(&total, 1);

  WrenIO::cout << "Wren:FlopCount:" << name << " Performance/CPU: t=" << seconds << "(s) Flops=" << flops << " => "
               << mflops << " Mflops/cpu." << std::endl;
  WrenIO::cout << "Wren:FlopCount:" << name << " Total performance:  " << total << " Mflops = " << total / 1000
               << " Gflops = " << total / 1000 / 1000 << " Tflops" << std::endl;
}
} // namespace Wren
