// Parameters of the state of a five-dimensional overlap action: where its low modes of the kernel come from or, without
// low modes, the interval on which the sign function is approximated.
#pragma once

#include "io/eigen_io.h"

namespace Kestrel {
// Says whether low modes of the overlap kernel are loaded from a file (EigenIO), computed (RitzParams) or not used. To
// ask for parameters that the input did not give ends the run.
class OverlapStateInfo
{
public:
  int getNWilsVec() const { return checked().NWilsVec; }
  const Real& getApproxMin() const { return checked().approxMin; }
  const Real& getApproxMax() const { return checked().approxMax; }
  bool hasEigenIO() const { return getNWilsVec() > 0 && loadFromFile; }
  bool hasRitzParams() const { return getNWilsVec() > 0 && !loadFromFile; }
  const EigenIO_t& getEigenIO() const;
  const RitzParams_t& getRitzParams() const;
  [[noreturn]] void notInited() const;

  friend void read(XMLReader& xml, const std::string& path, OverlapStateInfo& info);

private:
  const OverlapStateInfo& checked() const;

  bool inited = false;
  Real approxMin = 0, approxMax = 0; // the interval, if there are no low modes
  int NWilsVec = 0;
  bool loadFromFile = false;
  EigenIO_t eigen_io;
  RitzParams_t ritzParams;
};

void read(XMLReader& xml, const std::string& path, OverlapStateInfo& info);
void write(XMLWriter& xml, const std::string& path, const OverlapStateInfo& info); // path ".": into the open element
} // namespace Kestrel
