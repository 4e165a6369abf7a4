/*
 * Reads, checks and writes the choice of low modes. NWilsVec picks the branch: 0 leads to an
 * approximation interval, any other value needs exactly one of the groups Eig and Ritz. The
 * getters go through checked(), so an object that was not read ends the run instead of giving out
 * its defaults.
 */
#include "io/overlap_state_info.h"

namespace Kestrel {
namespace {
const std::string noSource =
    "Must specify either Eig for loadable eigenvalues or Ritz Parameters for compuing eigenvalues";

void ritzGroup(Members m, RitzParams_t& ritz)
{
  m.group("Ritz", [&] { ritz.solverMembers(m); });
}
} // namespace

void OverlapStateInfo::notInited() const { abortRun("OverlapStateInfo not inited"); }

const OverlapStateInfo& OverlapStateInfo::checked() const
{
  if (!inited) notInited();
  return *this;
}

const EigenIO_t& OverlapStateInfo::getEigenIO() const
{
  if (!hasEigenIO()) abortRun("No loadable Eigenvalues. No eigen_io member ");
  return eigen_io;
}

const RitzParams_t& OverlapStateInfo::getRitzParams() const
{
  if (!hasRitzParams()) abortRun("Eigenvalues should not be computed. No Ritz Member");
  return ritzParams;
}

void read(XMLReader& xml, const std::string& path, OverlapStateInfo& info)
{
  XMLReader group(xml, path);
  Members m(group);
  // Nothing from an earlier read may survive in a branch that does not fill it.
  info = {};
  info.inited = true;
  try {
    m.optional("NWilsVec", info.NWilsVec);
    if (info.NWilsVec == 0) {
      info.approxMax = 8;
      m.optional("ApproxMin", info.approxMin);
      m.optional("ApproxMax", info.approxMax);
      return;
    }
  } catch (const std::string& e) {
    abortRun("Caught exception : " + e);
  }

  info.loadFromFile = group.count("Eig") == 1;
  // Equal flags mean both groups or neither: true == true and false == false both end the run.
  // Only a count of 1 sets a flag, so a repeated group counts as absent.
  if (info.loadFromFile == (group.count("Ritz") == 1))
    abortRun(info.loadFromFile ? "Cannot specify both Eig and Ritz " : noSource);
  if (info.loadFromFile) return read(group, "Eig", info.eigen_io);
  try {
    ritzGroup(m, info.ritzParams);
    // Set after the group is read, so that NWilsVec has the last word.
    info.ritzParams.Neig = info.NWilsVec;
  } catch (const std::string& e) {
    abortRun("Caught exception: " + e);
  }
}

void write(XMLWriter& xml, const std::string& path, const OverlapStateInfo& info)
{
  if (path != ".") push(xml, path);
  write(xml, "NWilsVec", info.getNWilsVec());
  if (info.getNWilsVec() == 0) {
    write(xml, "ApproxMin", info.getApproxMin());
    write(xml, "ApproxMax", info.getApproxMax());
  } else if (info.hasEigenIO())
    write(xml, "Eig", info.getEigenIO());
  else if (info.hasRitzParams()) {
    // A copy, because ritzGroup serves reading as well as writing and takes a non-const reference.
    RitzParams_t ritz = info.getRitzParams();
    ritzGroup(Members(xml), ritz);
  } else
    WrenIO::cerr << noSource + "\n";
  if (path != ".") pop(xml);
}
} // namespace Kestrel
