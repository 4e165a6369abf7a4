// The text file that defines the operators of "GROUP_BARYON"; docs/stochastic.md has its layout.
#pragma once

#include "meas/stochastic/group_baryon_operator_w.h"

namespace Kestrel::GroupBaryonOperatorEnv {
// Reads baryon operators, and the elementals (three-quark terms) that they sum, from the file params.input_file_name.
// second_elementals are the first ones with gamma_4 on every quark. Elementals point into first_ops and second_ops,
// which must not be resized. params has to hold the gauge field, and gets the sizes and names in the file. A bad value
// ends the run.
void ReadTextInput(Params& params, multi1d<GroupBaryonOp>& first_ops, multi1d<GroupBaryonOp>& second_ops,
                   multi1d<GroupBaryonQQQ>& first_elementals, multi1d<GroupBaryonQQQ>& second_elementals);
} // namespace Kestrel::GroupBaryonOperatorEnv
