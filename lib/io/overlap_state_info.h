// Where the state of a five-dimensional overlap action gets its low modes, or without any its interval.
#pragma once

#include "io/eigen_io.h"

namespace Kestrel {
// To ask a record that was not read, or for a source of modes that it does not have, ends the run.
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
  Real approxMin = 0, approxMax = 0; // without low modes only
  int NWilsVec = 0;
  bool loadFromFile = false;
  EigenIO_t eigen_io;
  RitzParams_t ritzParams;
};

void read(XMLReader& xml, const std::string& path, OverlapStateInfo& info);
void write(XMLWriter& xml, const std::string& path, const OverlapStateInfo& info); // "." writes into the open group
} // namespace Kestrel
