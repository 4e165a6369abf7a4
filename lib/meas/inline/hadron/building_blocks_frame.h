// What the two measurements of building blocks share: most parameters, the text log, and all up to the backward field.
#pragma once

#include "io/qprop_io.h"
#include "meas/hadron/BuildingBlocks_w.h"
#include "meas/inline/hadron/stored_quark.h"
#include "meas/inline/inline_measurement.h"
#include "wren_io.h"

namespace Kestrel {
// The group "Param".
struct BlockOptions
{
  bool use_sink_offset = false;
  int mom2_max = 0, links_max = 0;
  bool canonical = false, time_reverse = false, translate = false;
  GroupXML_t cfs;

  // The first version that holds each of the two elements in which the measurements differ.
  struct Since
  {
    int use_sink_offset, translate;
  };
  void members(Members& m, const std::string& measurement, const Since& since);
};

// The current between the forward propagator and one backward field, and where its blocks go.
struct BlockCurrent
{
  int GammaInsertion = 0;
  std::string Flavor, BBFileNamePattern;

  void members(Members& m);
};

// The head of the group "BuildingBlocks".
struct BlockIds
{
  std::string OutFileName, GaugeId, FrwdPropId;

  void members(Members& m);
};

struct BlockParams : InlineParams
{
  BlockOptions param;
};

// Tells the run of the files of blocks at rest while the input is read; not with "use_sink_offset", whose momenta are
// not in the input. A bad pattern throws std::string.
void checkBlockPattern(const BlockParams& params, const BlockCurrent& current);

// A text for those who watch a long run: every line of progress is in the file at once.
class BlockLog
{
public:
  explicit BlockLog(const BlockIds& bb); // with the head, up to the forward propagator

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

// The documents and slice norms of a field, as prefix + "XML", "RecordXML" and "Check"; the log calls the field `what`.
void writeChecks(XMLWriter& xml_out, const std::string& prefix, StoredQuark& quark, BlockLog& log, const char* what);

// Throws std::string or std::bad_cast.
const LatticePropagator& readBlockForward(XMLWriter& xml_out, BlockLog& log, const std::string& id,
                                          PropSourceConst_t& source);

// The momenta of one backward field, and their files. What is wrong ends the run with the name of the measurement.
class BlockOutput
{
public:
  BlockOutput(const std::string& measurement, const BlockParams& params, const BlockCurrent& current,
              const multi1d<int>& origin, const multi1d<int>& mom_offset, int j_decay);

  const Set& slices() const { return Phases.sliceSet(); }

  // Makes the files, and returns the seconds that took. The sink gives its kind, slice and momentum.
  double compute(BlockLog& log, const multi1d<LatticePropagator>& B, const LatticePropagator& F, const GaugeField& u,
                 int t_source, const SeqSource_t& sink) const;

private:
  const BlockOptions& options;
  SftMom Phases, PhasesCanonical;
  multi2d<std::string> names;
  multi1d<int> GammaInsertions{1}, Flavors{1};
};

// One outside 0 to 15 ends the run.
void checkBlockGamma(const char* record, int GammaInsertion);
} // namespace Kestrel
