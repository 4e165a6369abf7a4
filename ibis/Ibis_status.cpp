#include "Ibis_status.h"

#include "skua.h"

#include <cstdio>
#include <utility>

static int verbosity = 0;

int Ibis_verbose(int level) { return std::exchange(verbosity, level); }
int Ibis_verbosity() { return verbosity; }

int Ibis_share_status(int status)
{
  std::fflush(stdout); // the first node to learn of a failure may end the run, and with it the reason in this buffer
  double lowest = status;
  Skua_min_double(&lowest);
  return int(lowest);
}
