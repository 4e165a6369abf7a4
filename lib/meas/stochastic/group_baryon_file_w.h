// The text file that defines group baryon operators; docs/stochastic.md has its layout.
#pragma once

#include "meas/stochastic/group_baryon_operator_w.h"

namespace Kestrel::GroupBaryonOperatorEnv {
// Reads the file params.input_file_name: operators, and the elementals (three-quark terms) that they sum. The second
// lists repeat the first ones, but an elemental changes its sign for each quark of a lower spin. Elementals point into
// the lists of operators, which must not be resized. params has to hold the gauge field, and gets the sizes and names
// in the file. A bad value ends the run.
void ReadTextInput(Params& params, multi1d<GroupBaryonOp>& first_ops, multi1d<GroupBaryonOp>& second_ops,
                   multi1d<GroupBaryonQQQ>& first_elementals, multi1d<GroupBaryonQQQ>& second_elementals);
} // namespace Kestrel::GroupBaryonOperatorEnv
