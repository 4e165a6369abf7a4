// The Schroedinger-functional gauge boundary conditions. Each is named after the field at its two ends.
#pragma once

#include "actions/gauge/gaugebcs/schr_gaugebc.h"

namespace Kestrel {
// Schroedinger-functional condition with unit matrices at its two ends.
class SchrTrivialGaugeBC : public SchrSFGaugeBC
{
public:
  explicit SchrTrivialGaugeBC(const SchrGaugeBCParams& param);
};

// Schroedinger-functional condition whose field at the ends is the one for non-perturbative improvement.
class SchrNonPertGaugeBC : public SchrSFGaugeBC
{
public:
  explicit SchrNonPertGaugeBC(const SchrGaugeBCParams& param);
};

// Schroedinger-functional condition whose field at the ends is the one that defines the running coupling.
class SchrCouplingGaugeBC : public SchrSFGaugeBC
{
public:
  explicit SchrCouplingGaugeBC(const SchrGaugeBCParams& param);
};

// Schroedinger-functional condition that sets the links at its two ends to zero.
class SchrSFZeroGaugeBC : public SchrSFGaugeBC
{
public:
  explicit SchrSFZeroGaugeBC(const SchrGaugeBCParams& param);
  void modify(GaugeField& u) const override { zero(u); } // ignores SFBndFld(), which is 1
};

// Schroedinger-functional condition with a constant chromomagnetic field at its ends: phases on the direction-0 links.
class SchrChromoMagGaugeBC : public SchrGaugeBC
{
public:
  explicit SchrChromoMagGaugeBC(const SchrGaugeBCParams& param);
};

// Sets all links to zero that touch the first or the last slice of any direction.
class SchrDirichletGaugeBC : public SchrGaugeBC
{
public:
  explicit SchrDirichletGaugeBC(const SchrGaugeBCParams& param);
};

// Marks the sites on the first or last slice of any direction.
LatticeBoolean onAnyFace();

namespace SchrTrivialGaugeBCEnv {
extern const std::string name;
GaugeBC<>* createGaugeBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SchrTrivialGaugeBCEnv
namespace SchrNonPertGaugeBCEnv {
extern const std::string name;
GaugeBC<>* createGaugeBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SchrNonPertGaugeBCEnv
namespace SchrCouplingGaugeBCEnv {
extern const std::string name;
GaugeBC<>* createGaugeBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SchrCouplingGaugeBCEnv
namespace SchrSFZeroGaugeBCEnv {
extern const std::string name;
GaugeBC<>* createGaugeBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SchrSFZeroGaugeBCEnv
namespace SchrChromoMagGaugeBCEnv {
extern const std::string name;
GaugeBC<>* createGaugeBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SchrChromoMagGaugeBCEnv
namespace SchrDirichletGaugeBCEnv {
extern const std::string name;
GaugeBC<>* createGaugeBC(XMLReader& xml, const std::string& path);
bool registerAll();
} // namespace SchrDirichletGaugeBCEnv
} // namespace Kestrel
