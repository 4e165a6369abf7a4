// What the two measurements of building blocks share: most parameters, the text log, and all up to the backward field.
#pragma once

#include "io/qprop_io.h"
#include "meas/hadron/BuildingBlocks_w.h"
#include "meas/inline/hadron/stored_quark.h"
#include "meas/inline/inline_measurement.h"
#include "wren_io.h"

namespace Kestrel {
// The group "Param" of the input for building blocks, the parts of three-point functions.
struct BlockOptions
{
  bool use_sink_offset = false;
  int mom2_max = 0, links_max = 0;
  bool canonical = false, time_reverse = false, translate = false;
  GroupXML_t cfs;

  // Version numbers of the input: the first that has the element use_sink_offset, and the first that has translate.
  struct Since
  {
    int use_sink_offset, translate;
  };
  void members(Members& m, const std::string& measurement, const Since& since);
};

// What the input says about one set of building blocks: a gamma matrix, the quark's flavour, and a pattern for the
// names of the files.
struct BlockCurrent
{
  int GammaInsertion = 0;
  std::string Flavor, BBFileNamePattern;

  void members(Members& m);
};

// What the group "BuildingBlocks" of the input begins with: the file of the text log, the gauge field and the forward
// propagator.
struct BlockIds
{
  std::string OutFileName, GaugeId, FrwdPropId;

  void members(Members& m);
};

struct BlockParams : InlineParams
{
  BlockOptions param;
};

// Throws std::string if the pattern for file names is malformed, or if the file for momentum 0 cannot be written. With
// "use_sink_offset" that file is not tried.
void checkBlockPattern(const BlockParams& params, const BlockCurrent& current);

// The text log of a measurement of building blocks. Each line is in the file at once, for those who watch a long run.
class BlockLog
{
public:
  explicit BlockLog(const BlockIds& bb); // writes the head, up to the forward propagator

  template <class... Text> void line(const Text&... text)
  {
    (file << ... << text) << "\n";
    file.flush();
  }
  template <class T> void setting(std::string name, const T& value)
  {
    name.resize(36, ' ');
    line("  ", name, "= ", value);
  }

  void settings(const BlockCurrent& current);
  void endHead(const BlockOptions& options, const BlockIds& bb, bool withTranslate);
  void finish(const std::string& measurement);

private:
  TextWriter file;
};

void writeBlockPlaquettes(XMLWriter& xml_out, BlockLog& log, const GaugeField& u);

// Writes a quark field's two XML records and its norm on each slice, with the tags prefix + "XML", prefix + "RecordXML"
// and prefix + "Check". The log calls the field by the name `what`.
void writeChecks(XMLWriter& xml_out, const std::string& prefix, StoredQuark& quark, BlockLog& log, const char* what);

// Takes the forward propagator from the store and writes the group "ForwardProp" about it. Throws std::string or
// std::bad_cast.
const LatticePropagator& readBlockForward(XMLWriter& xml_out, BlockLog& log, const std::string& id,
                                          PropSourceConst_t& source);

// Writes building blocks, which are three-point functions with a path of links in the current, to one file for each
// momentum. A bad file name or flavour ends the run.
class BlockOutput
{
public:
  BlockOutput(const std::string& measurement, const BlockParams& params, const BlockCurrent& current,
              const multi1d<int>& origin, const multi1d<int>& mom_offset, int j_decay);

  const Set& slices() const { return Phases.sliceSet(); }

  // Computes the building blocks from B, which holds one backward field, and the forward propagator F, and writes them
  // to their files. sink gives the sink's kind, slice and momentum. Returns the seconds that it took.
  double compute(BlockLog& log, const multi1d<LatticePropagator>& B, const LatticePropagator& F, const GaugeField& u,
                 int t_source, const SeqSource_t& sink) const;

private:
  const BlockOptions& options;
  SftMom Phases, PhasesCanonical;
  multi2d<std::string> names;
  multi1d<int> GammaInsertions{1}, Flavors{1};
};

// Ends the run unless GammaInsertion is from 0 to 15.
void checkBlockGamma(const char* record, int GammaInsertion);
} // namespace Kestrel
