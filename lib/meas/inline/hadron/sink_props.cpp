/*
 * Turns the records of stored, sink-smeared propagators into the values that hadron measurements
 * need, checks that propagators fit together, and writes their headers, norms and kinds. A
 * container holds the id and not the field, which is looked up in the store at each use. It is
 * filled in two steps: readSinkRecord sets the header and the kinds of source and sink, then
 * readQuark sets the mass and boundary conditions from that header. The checks on the time axis
 * need both steps.
 */
#include "meas/inline/hadron/sink_props.h"

#include "io/decay_axis.h"
#include "io/fermact_queries.h"
#include "meas/inline/hadron/slice_norms.h"
#include "meas/inline/output_head.h"
#include "meas/smear/no_quark_displacement.h"
#include "meas/sources/wall_source_const.h"
#include "named_objmap.h"

namespace Kestrel {
const LatticePropagator& SinkPropContainer_t::field() const
{
  // The reference points into the store, so the object must remain there under prop_id for as long
  // as the reference is used.
  return TheNamedObjMap::Instance().getData<LatticePropagator>(prop_id);
}

int SinkPropContainer_t::decayDir() const { return checkedDecayDir(forward_prop_header.prop_source.j_decay); }
// bc is filled by readQuark, so this has no boundary condition to return before that call.
int SinkPropContainer_t::timeBoundary() const { return entryAlong(bc, decayDir()); }
int SinkPropContainer_t::sourceSlice() const
{
  return sliceOnLattice(forward_prop_header.prop_source.t_source, decayDir());
}

SinkPropContainer_t readSinkRecord(const std::string& prop_id, Displacements displacements)
{
  const auto& store = TheNamedObjMap::Instance();
  store.getData<LatticePropagator>(prop_id); // throws for another type
  SinkPropContainer_t prop;
  prop.prop_id = prop_id;

  XMLReader record_xml;
  store.get(prop_id).getRecordXML(record_xml);
  read(record_xml, "/SinkSmear", prop.forward_prop_header);

  // From the header, not from the record: there an old version has become the newest.
  const auto readKind = [&](const GroupXML_t& end, std::string& type, std::string& disp_type) {
    type = end.id;
    std::istringstream text(end.xml);
    XMLReader xml(text);
    const std::string displacement = end.path + "/Displacement/DisplacementType";
    // With REQUIRED the entry is read without first looking whether it exists, so a missing one is
    // an error. With OPTIONAL a missing entry selects the name for no displacement.
    if (displacements == Displacements::REQUIRED || xml.count(displacement) > 0)
      read(xml, displacement, disp_type);
    else
      disp_type = NoQuarkDisplacementEnv::name;
  };
  readKind(prop.forward_prop_header.prop_source.source, prop.source_type, prop.source_disp_type);
  readKind(prop.forward_prop_header.prop_sink.sink, prop.sink_type, prop.sink_disp_type);
  return prop;
}

void readQuark(SinkPropContainer_t& prop)
{
  const GroupXML_t& fermact = prop.forward_prop_header.forward_prop.fermact;
  WrenIO::cout << "Try action and mass" << std::endl;
  prop.mass = getMass(fermact);
  prop.bc = getFermActBoundary(fermact);
  WrenIO::cout << "FermAct = " << fermact.id << std::endl;
  WrenIO::cout << "Mass = " << toDouble(prop.mass) << std::endl;
}

multi1d<int> sourceSite(const SinkPropContainer_t& prop)
{
  const PropSourceConst_t& source = prop.forward_prop_header.prop_source;
  std::istringstream text(source.source.xml);
  // Only a wall source without t_srce takes this branch; a wall source that has the entry is
  // treated like any other below. With j_decay = 3 and t_source = 5 the site is (0, 0, 0, 5).
  if (prop.source_type == WallQuarkSourceConstEnv::name && XMLReader(text).count(source.source.path + "/t_srce") == 0) {
    Coords origin{};
    origin[checkedDecayDir(source.j_decay)] = source.t_source;
    return toArray(origin);
  }
  const multi1d<int> t_srce = source.getTSrce();
  if (t_srce.size() != Nd)
    throw "the source of " + prop.prop_id + " needs 4 coordinates in t_srce, not " + std::to_string(t_srce.size());
  // The coordinates are returned as recorded; only their number is checked, not their range.
  return t_srce;
}

namespace {
void requireSame(bool same, const char* message)
{
  if (!same) abortRun(message);
}
} // namespace

void checkTimeAxis(const SinkPropContainer_t& first, const SinkPropContainer_t& other)
{
  // The direction is compared first because the two checks below each use the propagator's own
  // direction, and their results are comparable only if it is the same.
  requireSame(first.forward_prop_header.prop_source.j_decay == other.forward_prop_header.prop_source.j_decay,
              "Error!! j_decay must be the same for all propagators ");
  requireSame(first.timeBoundary() == other.timeBoundary(), "Error!! bc must be the same for all propagators ");
  // Compares the slices after sliceOnLattice has mapped them onto the lattice, not the raw
  // t_source values.
  requireSame(first.sourceSlice() == other.sourceSlice(), "Error!! t_source must be the same for all propagators ");
}

void checkPair(const AllSinkProps_t& pair)
{
  const auto& [first, second] = pair;
  checkTimeAxis(first, second);
  // Masses and displacement types are not compared, so a pair may differ in them.
  requireSame(first.source_type == second.source_type, "Error!! source_type must be the same in a pair ");
  requireSame(first.sink_type == second.sink_type, "Error!! sink_type must be the same in a pair ");
}

void printLattice()
{
  WrenIO::cout << "\n     Gauge group: SU(" << Nc << ")" << std::endl;
  printVolume();
}

namespace {
void writeKinds(XMLWriter& xml, const SinkPropContainer_t& prop, const std::string& number)
{
  WrenIO::cout << "Source_type_" << number << " = " << prop.source_type << std::endl;
  WrenIO::cout << "Sink_type_" << number << " = " << prop.sink_type << std::endl;
  write(xml, "source_type_" + number, prop.source_type);
  write(xml, "source_disp_type_" + number, prop.source_disp_type);
  write(xml, "sink_type_" + number, prop.sink_type);
  write(xml, "sink_disp_type_" + number, prop.sink_disp_type);
}

std::string shortName(const std::string& end, const std::string& END, const std::string& type)
{
  // The whole name has to match. For a source, "SHELL_SOURCE" gives "Shell", while "SHELL_SINK"
  // matches nothing and ends the run.
  if (type == "POINT_" + END) return "Point";
  if (type == "SHELL_" + END) return "Shell";
  if (type == "WALL_" + END) return "Wall";
  abortRun("Unsupported " + end + " type = " + type);
}
} // namespace

void writePairs(XMLWriter& xml, const std::vector<AllSinkProps_t>& pairs, bool listed)
{
  // Needs at least one pair. Masses and t0 are taken from the first pair alone, even if later
  // pairs have others.
  write(xml, "Mass_1", pairs[0].first_prop.mass);
  write(xml, "Mass_2", pairs[0].second_prop.mass);
  write(xml, "t0", pairs[0].first_prop.sourceSlice());

  // Output is grouped by topic and not by pair: each call opens one group and goes through all
  // pairs inside it. Without listed the entries stand directly in the group, so several pairs
  // would repeat the same tags with nothing to separate them.
  const auto group = [&](const char* name, auto writePair) {
    push(xml, name);
    for (const auto& [first, second] : pairs) {
      if (listed) push(xml, "elem");
      writePair(first, second);
      if (listed) pop(xml);
    }
    pop(xml);
  };
  group("Forward_prop_headers", [&](const auto& first, const auto& second) {
    write(xml, "First_forward_prop", first.forward_prop_header);
    write(xml, "Second_forward_prop", second.forward_prop_header);
  });
  group("Forward_prop_correlator", [&](const auto& first, const auto& second) {
    // Each norm is computed here from the stored field, with a sum over the whole lattice.
    write(xml, "forward_prop_corr_1", sliceNorms(first.field(), first.decayDir()));
    write(xml, "forward_prop_corr_2", sliceNorms(second.field(), second.decayDir()));
  });
  group("SourceSinkType", [&](const auto& first, const auto& second) {
    writeKinds(xml, first, "1");
    writeKinds(xml, second, "2");
  });
}

ShortNames::ShortNames(const SinkPropContainer_t& prop)
    : source(shortName("source", "SOURCE", prop.source_type)), sink(shortName("sink", "SINK", prop.sink_type))
{
  WrenIO::cout << "Source type = " << source << std::endl;
  WrenIO::cout << "Sink type = " << sink << std::endl;
}
} // namespace Kestrel
