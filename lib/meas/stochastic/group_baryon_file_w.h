// The text file that defines the operators of "GROUP_BARYON"; docs/stochastic.md has its layout.
#pragma once

#include "meas/stochastic/group_baryon_operator_w.h"

namespace Kestrel::GroupBaryonOperatorEnv {
// Reads baryon operators and their elementals (three-quark terms) from the text file params.input_file_name. Makes two
// sets of them: the second has gamma_4 on every quark. Elementals keep pointers to the operators, so do not resize
// first_ops and second_ops afterwards.
void ReadTextInput(Params& params, multi1d<GroupBaryonOp>& first_ops, multi1d<GroupBaryonOp>& second_ops,
                   multi1d<GroupBaryonQQQ>& first_elementals, multi1d<GroupBaryonQQQ>& second_elementals);
} // namespace Kestrel::GroupBaryonOperatorEnv
