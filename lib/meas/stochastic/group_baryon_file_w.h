// The text file that defines group baryon operators; docs/stochastic.md has its layout.
#pragma once

#include "meas/stochastic/group_baryon_operator_w.h"

namespace Kestrel::GroupBaryonOperatorEnv {
// Reads operators from the file params.input_file_name, and the elementals (three-quark terms) that they sum. The
// second elementals have an extra minus sign for each quark of a lower spin. All elementals point into the arrays of
// operators, which must not be resized. params has to hold the gauge field, and gets the file's sizes and names. A bad
// value ends the run.
void ReadTextInput(Params& params, multi1d<GroupBaryonOp>& first_ops, multi1d<GroupBaryonOp>& second_ops,
                   multi1d<GroupBaryonQQQ>& first_elementals, multi1d<GroupBaryonQQQ>& second_elementals);
} // namespace Kestrel::GroupBaryonOperatorEnv
