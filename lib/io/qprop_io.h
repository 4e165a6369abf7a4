// The records that travel with every source and propagator: how it was made, in XML that groups keep for years. Writers
// write the newest version of a record, readers take the older ones too; an unknown version ends the run.
#pragma once

#include "io/enum_io/enum_quarkspintype_io.h"
#include "io/members.h"

namespace Kestrel {
// --- One step each ---

// The solution for a source. Versions 4 to 10.
struct KestrelProp_t
{
  QuarkSpinType quarkSpinType = QUARK_SPIN_TYPE_FULL; // the source spins solved for
  GroupXML_t fermact;                                 // "FermionAction", its kind in "FermAct"
  bool obsvP = true;                                  // whether the action measures along the way
  GroupXML_t invParam;                                // "InvertParam", its kind in "invType"
};

// The solutions for a source at several masses. Versions 5 to 9.
struct KestrelMultiProp_t
{
  QuarkSpinType quarkSpinType = QUARK_SPIN_TYPE_FULL;
  GroupXML_t fermact;
  GroupXML_t invParam;
  multi1d<Real> MultiMasses;
};

// The construction of a source. Versions 5 and 6.
struct PropSourceConst_t
{
  GroupXML_t source; // "Source", its kind in "SourceType"
  int j_decay = -1;  // the direction of time
  int t_source = -1; // the source's slice along it

  // The source's site. Throws std::string for a source that has none.
  multi1d<int> getTSrce() const;
};

// Smearing at the source's end. Version 6.
struct PropSourceSmear_t
{
  GroupXML_t source; // "Source", its kind in "SourceType"
  int j_decay = -1;
};

// Smearing at the sink's end. Versions 4 and 5.
struct PropSinkSmear_t
{
  GroupXML_t sink; // "Sink", its kind in "SinkType"
  int j_decay = -1;
};

// The construction of a sequential source. Versions 1 and 2. Only the group is written: the others are copies from it.
struct SeqSource_t
{
  SeqSource_t() { sink_mom = 0; }

  GroupXML_t seqsrc; // "SeqSource", its kind in "SeqSourceType"
  multi1d<int> sink_mom = multi1d<int>(Nd - 1);
  int t_sink = -1;
  int j_decay = -1;
};

void read(XMLReader& xml, const std::string& path, KestrelProp_t& param);
void read(XMLReader& xml, const std::string& path, KestrelMultiProp_t& param);
void read(XMLReader& xml, const std::string& path, PropSourceConst_t& param);
void read(XMLReader& xml, const std::string& path, PropSourceSmear_t& param);
void read(XMLReader& xml, const std::string& path, PropSinkSmear_t& param);
void read(XMLReader& xml, const std::string& path, SeqSource_t& param);
void write(XMLWriter& xml, const std::string& path, const KestrelProp_t& param);
void write(XMLWriter& xml, const std::string& path, const KestrelMultiProp_t& param);
void write(XMLWriter& xml, const std::string& path, const PropSourceConst_t& param);
void write(XMLWriter& xml, const std::string& path, const PropSourceSmear_t& param);
void write(XMLWriter& xml, const std::string& path, const PropSinkSmear_t& param);
void write(XMLWriter& xml, const std::string& path, const SeqSource_t& param);

// --- All steps up to a stored field: its record XML. config_info is the XML text of the gauge field's record ---

struct MakeSourceProp_t // of a source, as "MakeSource"
{
  PropSourceConst_t prop_source;
  std::string config_info;

  void members(Members& m);
};

struct Propagator_t // of a propagator, as "Propagator"
{
  KestrelProp_t forward_prop;
  PropSourceConst_t prop_source;
  std::string config_info;

  void members(Members& m);
};

struct ForwardProp_t // of a propagator with a smeared sink, as "SinkSmear"
{
  PropSinkSmear_t prop_sink;
  KestrelProp_t forward_prop;
  PropSourceConst_t prop_source;
  std::string config_info;

  void members(Members& m);
};

struct SequentialSource_t // of a sequential source, as "SequentialSource"
{
  PropSinkSmear_t seq_source_sink_smear;
  SeqSource_t seq_source;
  multi1d<ForwardProp_t> forward_props;
  std::string config_info;

  void members(Members& m);
};

struct SequentialProp_t // of the propagator from a sequential source, as "SequentialProp"
{
  KestrelProp_t seq_prop;
  PropSinkSmear_t seq_source_sink_smear;
  SeqSource_t seq_source;
  multi1d<ForwardProp_t> forward_props;
  std::string config_info;

  void members(Members& m);
};

// --- The quarks in a file of contractions. The path "." writes the members into the element that is open ---

struct QQbarMescomp_t
{
  bool dirac_basis = true;
  multi1d<ForwardProp_t> forward_props = multi1d<ForwardProp_t>(2);

  void members(Members& m);
};

struct QQQBarcomp_t // versions 1 and 2
{
  bool dirac_basis = true;
  multi1d<ForwardProp_t> forward_props = multi1d<ForwardProp_t>(3);

  void members(Members& m);
};
} // namespace Kestrel
