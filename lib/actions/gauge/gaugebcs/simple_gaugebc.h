// The gauge boundary condition that multiplies the links across the boundary by one complex factor for each direction.
#pragma once

#include "boundcond.h"

namespace Kestrel {
struct SimpleGaugeBCParams
{
  multi1d<Complex> boundary; // by direction
};
void read(XMLReader& xml, const std::string& path, SimpleGaugeBCParams& param);
void write(XMLWriter& xml, const std::string& path, const SimpleGaugeBCParams& param);

class SimpleGaugeBC : public GaugeBC<>
{
public:
  explicit SimpleGaugeBC(const SimpleGaugeBCParams& param) : boundary(param.boundary) {}

  void modify(GaugeField& u) const override;
  void zero(GaugeField&) const override {}
  bool nontrivialP() const override { return false; }

private:
  const multi1d<Complex> boundary;
};

namespace SimpleGaugeBCEnv {
extern const std::string name;
bool registerAll();
} // namespace SimpleGaugeBCEnv
} // namespace Kestrel
