// The text file that defines group baryon operators; docs/stochastic.md has its layout.
#pragma once

#include "meas/stochastic/group_baryon_operator_w.h"

namespace Kestrel::GroupBaryonOperatorEnv {
// Reads operators and their elementals, the three-quark terms that an operator sums, from the file
// params.input_file_name. The second elementals are the first ones with a sign for each quark of a lower spin.
// Elementals point into the arrays of operators, which have to outlive them unresized. params gets the file's sizes and
// names, and has to bring its gauge field. A value that is missing or out of range ends the run.
void ReadTextInput(Params& params, multi1d<GroupBaryonOp>& first_ops, multi1d<GroupBaryonOp>& second_ops,
                   multi1d<GroupBaryonQQQ>& first_elementals, multi1d<GroupBaryonQQQ>& second_elementals);
} // namespace Kestrel::GroupBaryonOperatorEnv
