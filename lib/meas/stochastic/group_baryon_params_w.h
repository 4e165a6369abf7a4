// The parameters of the baryon operator "GROUP_BARYON": from its XML group, and from its text file of operators.
#pragma once

#include "boundcond.h"
#include "io/cfgtype_io.h"
#include "io/members.h"
#include "io/qprop_io.h"

namespace Kestrel::GroupBaryonOperatorEnv {
struct Params
{
  struct Qprop_t
  {
    struct Solutions_t
    {
      multi1d<std::string> Soln_file_names;
      Seed seed;

      void members(Members& m) { m.required("Soln_file_names", Soln_file_names); }
    };
    multi1d<Solutions_t> Quarks;

    void members(Members& m) { m.required("Quarks", Quarks); }
  };

  struct gaugestuff_t
  {
    Cfg_t cfg;
    GaugeField u; // for the elementals; whoever reads the text file fills it first
    GroupXML_t link_smearing;
  };

  // A source of diluted Z(N) noise: its masks say on which sites, colours and spins the noise is not zero. Only the
  // masks are read from XML; the caller sets the other members.
  struct dilution_t
  {
    int N = 4;
    multi1d<int> spatial_mask_size;
    multi1d<multi1d<int>> spatial_mask;
    multi1d<int> color_mask, spin_mask;
    int j_decay = 3;
    int t_source = 0;
    Seed ran_seed = 0;

    void members(Members& m);
  };

  Params() = default;
  Params(XMLReader& xml, const std::string& path); // throws std::string
  void writeXML(XMLWriter& xml, const std::string& path) const;

  PropSourceSmear_t source_smearing;
  PropSinkSmear_t sink_smearing;
  std::string baryon_type, name;
  int j_decay = 3;
  std::string input_file_name;
  multi1d<std::string> op_names;
  multi1d<int> nrow;
  int corr_rows = 0, mom2_max = 0;
  int num_ops = 0, num_elementals = 0, num_orders = 0, num_aux = 0;
  multi1d<multi1d<int>> quark_orders, aux_triples;
  multi1d<multi1d<int>> dilution_sizes; // for each ordering, the number of solutions of the quark in each position
  Qprop_t qprop;
  gaugestuff_t gaugestuff;
  multi1d<dilution_t> dilutions;
  int spin_color_size = 0;
};

// Reads the names of the quarks' solution files, the gauge configuration's file and the dilutions of the noise into
// params. Its other members stay as they are.
void read(XMLReader& xml, const std::string& path, Params& params);
void write(XMLWriter& xml, const std::string& path, const Params& params);
} // namespace Kestrel::GroupBaryonOperatorEnv
