/*
 * Checks directions before they are used as an index, and wraps time slices onto the lattice.
 */
#include "io/decay_axis.h"

namespace Kestrel {
void checkDirection(const std::string& name, int dir)
{
  if (dir < 0 || dir >= Nd)
    throw name + " should be a direction from 0 to " + std::to_string(Nd - 1) + " but is " + std::to_string(dir);
}

int checkedDecayDir(int j_decay)
{
  checkDirection("j_decay", j_decay);
  return j_decay;
}

int entryAlong(const multi1d<int>& entries, int j_decay)
{
  // The direction is checked first, since a negative j_decay would pass the comparison with the
  // size.
  if (checkedDecayDir(j_decay) >= entries.size())
    throw "a list of " + std::to_string(entries.size()) + " entries has none for j_decay " + std::to_string(j_decay);
  return entries[j_decay];
}

int sliceOnLattice(int t_source, int j_decay)
{
  const int Lt = Layout::lattSize()[checkedDecayDir(j_decay)];
  // With Lt = 32, a t_source of -3 gives -3, then 29, then 29; 35 gives 3, then 35, then 3.
  return (t_source % Lt + Lt) % Lt;
}
} // namespace Kestrel
