// The gauge boundary condition that imposes nothing.
#pragma once

#include "boundcond.h"

namespace Kestrel {
class PeriodicGaugeBC : public GaugeBC<>
{
public:
  void modify(GaugeField&) const override {}
  void zero(GaugeField&) const override {}
  bool nontrivialP() const override { return false; }
};

namespace PeriodicGaugeBCEnv {
extern const std::string name;
GaugeBC<>* createGaugeBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace PeriodicGaugeBCEnv
} // namespace Kestrel
