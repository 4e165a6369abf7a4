#include "meas/inline/hadron/sink_props.h"

#include "io/decay_axis.h"
#include "io/fermact_queries.h"
#include "meas/smear/no_quark_displacement.h"
#include "meas/sources/wall_source_const.h"
#include "named_objmap.h"

namespace Kestrel {
SinkPropContainer_t readSinkRecord(const std::string& prop_id)
{
  const auto& store = TheNamedObjMap::Instance();
  store.getData<LatticePropagator>(prop_id); // throws for another type
  SinkPropContainer_t prop;
  prop.prop_id = prop_id;

  XMLReader record_xml;
  store.get(prop_id).getRecordXML(record_xml);
  read(record_xml, "/SinkSmear", prop.forward_prop_header);

  const auto readKind = [&record_xml](const std::string& end, const std::string& typeTag, std::string& type,
                                      std::string& disp_type) {
    read(record_xml, end + typeTag, type);
    const std::string displacement = end + "Displacement/DisplacementType";
    if (record_xml.count(displacement) > 0)
      read(record_xml, displacement, disp_type);
    else
      disp_type = NoQuarkDisplacementEnv::name;
  };
  readKind("/SinkSmear/PropSource/Source/", "SourceType", prop.source_type, prop.source_disp_type);
  readKind("/SinkSmear/PropSink/Sink/", "SinkType", prop.sink_type, prop.sink_disp_type);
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
  if (prop.source_type == WallQuarkSourceConstEnv::name && XMLReader(text).count(source.source.path + "/t_srce") == 0) {
    Coords origin{};
    origin[checkedDecayDir(source.j_decay)] = source.t_source;
    return toArray(origin);
  }
  const multi1d<int> t_srce = source.getTSrce();
  if (t_srce.size() != Nd)
    throw "the source of " + prop.prop_id + " needs 4 coordinates in t_srce, not " + std::to_string(t_srce.size());
  return t_srce;
}

void checkPair(const AllSinkProps_t& pair)
{
  const auto& [first, second] = pair;
  const PropSourceConst_t &source1 = first.forward_prop_header.prop_source,
                          &source2 = second.forward_prop_header.prop_source;
  const int j_decay = source1.j_decay;
  const auto requireSame = [](bool same, const char* message) {
    if (!same) abortRun(message);
  };
  requireSame(j_decay == source2.j_decay, "Error!! j_decay must be the same for all propagators ");
  requireSame(entryAlong(first.bc, j_decay) == entryAlong(second.bc, j_decay),
              "Error!! bc must be the same for all propagators ");
  requireSame(sliceOnLattice(source1.t_source, j_decay) == sliceOnLattice(source2.t_source, j_decay),
              "Error!! t_source must be the same for all propagators ");
  requireSame(first.source_type == second.source_type, "Error!! source_type must be the same in a pair ");
  requireSame(first.sink_type == second.sink_type, "Error!! sink_type must be the same in a pair ");
}

namespace {
std::string shortName(const std::string& end, const std::string& END, const std::string& type)
{
  if (type == "POINT_" + END) return "Point";
  if (type == "SHELL_" + END) return "Shell";
  if (type == "WALL_" + END) return "Wall";
  abortRun("Unsupported " + end + " type = " + type);
}
} // namespace

std::string shortSourceName(const std::string& source_type) { return shortName("source", "SOURCE", source_type); }
std::string shortSinkName(const std::string& sink_type) { return shortName("sink", "SINK", sink_type); }
} // namespace Kestrel
