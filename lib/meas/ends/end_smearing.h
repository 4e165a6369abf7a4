// What is done at either end of a quark line: a smearing and a displacement, along smeared links. Point and shell,
// source and sink differ only in their data.
#pragma once

#include "meas/ends/quark_source_sink.h"
#include "meas/smear/link_smearing_aggregate.h"
#include "meas/smear/quark_displacement_aggregate.h"
#include "meas/smear/quark_fields.h"
#include "meas/smear/quark_smearing_aggregate.h"
#include "registration.h"

#include <optional>

namespace Kestrel {
struct QuarkEnd
{
  GroupXML_t link_smearing, displacement;
  PlusMinus isign;                               // of the displacement: MINUS at a source, PLUS at a sink
  std::optional<GroupXML_t> quark_smearing = {}; // a point has none
  bool smearFirst = false;                       // else the displacement comes first
  std::string title = {};   // printed on the console, for a shell with the kinds of both steps; not if empty
  std::string failure = {}; // starts the line with which an error ends the run
};

// Smears and displaces a quark field of type T, as one source or sink asks for. The constructor throws std::string for
// a kind of smearing or displacement that is unknown or has bad parameters.
template <class T> class QuarkSteps
{
public:
  explicit QuarkSteps(const QuarkEnd& end) : isign(end.isign), smearFirst(end.smearFirst)
  {
    const bool shell = end.quark_smearing.has_value(), console = shell && !end.title.empty();
    if (console) WrenIO::cout << "Quark smearing type = " << end.quark_smearing->id << std::endl;
    if (shell) smear = create<QuarkSmearing<T>>(*end.quark_smearing, "/SmearingParam");
    if (console) WrenIO::cout << "Displacement type = " << end.displacement.id << std::endl;
    displace = create<QuarkDisplacement<T>>(end.displacement, "/Displacement");
  }

  void operator()(T& quark, const GaugeField& u) const
  {
    if (smear && smearFirst) (*smear)(quark, u);
    (*displace)(quark, u, isign);
    if (smear && !smearFirst) (*smear)(quark, u);
  }

private:
  template <class Kind> static std::unique_ptr<Kind> create(const GroupXML_t& group, const char* path)
  {
    return std::unique_ptr<Kind>(createFromGroup<Factory<Kind>>({group.xml, group.id, path}));
  }

  const PlusMinus isign;
  const bool smearFirst;
  std::unique_ptr<QuarkSmearing<T>> smear;
  std::unique_ptr<QuarkDisplacement<T>> displace;
};

template <class T, class Params, QuarkEnd endOf(const Params&, bool fermion)>
class EndSmearing : public QuarkSourceSink<T>
{
public:
  EndSmearing(const Params& param, const GaugeField& u)
      : end(endOf(param, std::is_same_v<T, LatticeFermion>)), smeared_u(u)
  {
    this->create(smeared_u, end.link_smearing);
  }

  void operator()(T& quark) const override
  {
    if (!end.title.empty()) WrenIO::cout << end.title << std::endl;
    try {
      const QuarkSteps<T> steps(end);
      steps(quark, smeared_u);
    } catch (const std::string& e) {
      abortRun(end.failure + e);
    }
  }

private:
  const QuarkEnd end;
  GaugeField smeared_u;
};

// Registers all kinds of link smearing, quark smearing and quark displacement.
bool registerQuarkSteps();

// Registers Kind<T>, the smearing of a source or sink, under its name for three types of field T: propagators,
// staggered propagators and fermions.
template <template <class> class Kind, class Params> bool registerEndSmearing(const std::string& name)
{
  const bool steps = registerQuarkSteps();
  return steps & registerFor<LatticePropagator, LatticeStaggeredPropagator, LatticeFermion>([&name]<class T>() {
           constexpr auto create = createKind<QuarkSourceSink<T>, Kind<T>, Params, const GaugeField&>;
           return registerKind<QuarkSourceSinkFactory<T>, create>(name);
         });
}
} // namespace Kestrel
