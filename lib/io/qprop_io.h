// Records of how sources and propagators were made, which are stored with them as XML. Each has a version: readers take
// older ones too, and an unknown one ends the run.
#pragma once

#include "io/enum_io/enum_quarkspintype_io.h"
#include "io/members.h"

namespace Kestrel {
// --- One step in the making of a field ---

// How a propagator was solved for. Written as XML of version 9; versions 4 to 10 can be read.
struct KestrelProp_t
{
  QuarkSpinType quarkSpinType = QUARK_SPIN_TYPE_FULL; // the source spins solved for
  GroupXML_t fermact;                                 // "FermionAction", its kind in "FermAct"
  bool obsvP = true;                                  // whether the solve also measured correlators
  GroupXML_t invParam;                                // "InvertParam", its kind in "invType"
};

// How propagators of several quark masses were solved for. Written as XML of version 9; versions 5 to 9 can be read.
struct KestrelMultiProp_t
{
  QuarkSpinType quarkSpinType = QUARK_SPIN_TYPE_FULL;
  GroupXML_t fermact;
  GroupXML_t invParam;
  multi1d<Real> MultiMasses;
};

// How a source was made. Written as XML of version 6; version 5 can be read too.
struct PropSourceConst_t
{
  GroupXML_t source; // "Source", its kind in "SourceType"
  int j_decay = -1;  // the direction of time
  int t_source = -1; // the source's slice along it

  // The site of a point-like source. Throws std::string for a source without one, such as a wall.
  multi1d<int> getTSrce() const;
};

// How a propagator was smeared at its source. Read and written as XML of version 6.
struct PropSourceSmear_t
{
  GroupXML_t source; // "Source", its kind in "SourceType"
  int j_decay = -1;
};

// How a propagator was smeared at its sink. Written as XML of version 5; version 4 can be read too.
struct PropSinkSmear_t
{
  GroupXML_t sink; // "Sink", its kind in "SinkType"
  int j_decay = -1;
};

// How a sequential source was made. Its XML text, seqsrc, is written in version 2; version 1 can be read too. The other
// members only repeat values from that text.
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

// --- All steps that led to a stored field, as its record XML; config_info is the gauge field's own record XML ---

struct MakeSourceProp_t // a source, in the element "MakeSource"
{
  PropSourceConst_t prop_source;
  std::string config_info;

  void members(Members& m);
};

struct Propagator_t // a propagator, in the element "Propagator"
{
  KestrelProp_t forward_prop;
  PropSourceConst_t prop_source;
  std::string config_info;

  void members(Members& m);
};

struct ForwardProp_t // a propagator with a smeared sink, in the element "SinkSmear"
{
  PropSinkSmear_t prop_sink;
  KestrelProp_t forward_prop;
  PropSourceConst_t prop_source;
  std::string config_info;

  void members(Members& m);
};

struct SequentialSource_t // a sequential source, in the element "SequentialSource"
{
  PropSinkSmear_t seq_source_sink_smear;
  SeqSource_t seq_source;
  multi1d<ForwardProp_t> forward_props;
  std::string config_info;

  void members(Members& m);
};

struct SequentialProp_t // the propagator from a sequential source, in the element "SequentialProp"
{
  KestrelProp_t seq_prop;
  PropSinkSmear_t seq_source_sink_smear;
  SeqSource_t seq_source;
  multi1d<ForwardProp_t> forward_props;
  std::string config_info;

  void members(Members& m);
};

// --- How the quarks in a file of contractions were made. Written to the path ".", they get no element of their own ---

struct QQbarMescomp_t
{
  bool dirac_basis = true;
  multi1d<ForwardProp_t> forward_props = multi1d<ForwardProp_t>(2);

  void members(Members& m);
};

struct QQQBarcomp_t // read in versions 1 and 2, written in version 2
{
  bool dirac_basis = true;
  multi1d<ForwardProp_t> forward_props = multi1d<ForwardProp_t>(3);

  void members(Members& m);
};
} // namespace Kestrel
