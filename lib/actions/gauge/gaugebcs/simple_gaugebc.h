// The gauge boundary condition that multiplies the links across the boundary by one complex factor for each direction.
#pragma once

#include "boundcond.h"
#include "io/record_forms.h"

namespace Kestrel {
struct SimpleGaugeBCParams
{
  multi1d<Complex> boundary; // a factor for each direction

  SimpleGaugeBCParams() = default;
  SimpleGaugeBCParams(XMLReader& xml, const std::string& path);
  void writeXML(XMLWriter& xml, const std::string& path) const;
};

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
GaugeBC<>* createGaugeBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SimpleGaugeBCEnv
} // namespace Kestrel
