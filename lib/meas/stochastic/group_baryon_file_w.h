// The text file that defines group baryon operators; docs/stochastic.md has its layout.
#pragma once

#include "meas/stochastic/group_baryon_operator_w.h"

namespace Kestrel::GroupBaryonOperatorEnv {
// Reads the text file params.input_file_name: fills in params, and replaces the arrays of operators and of elementals,
// the three-quark products that operators are sums of. The second elementals are the first ones with a sign for each
// quark of a lower spin. Elementals point into the arrays of operators, which have to outlive them unresized. The gauge
// field of params has to be there before. A value that is missing or out of range ends the run.
void ReadTextInput(Params& params, multi1d<GroupBaryonOp>& first_ops, multi1d<GroupBaryonOp>& second_ops,
                   multi1d<GroupBaryonQQQ>& first_elementals, multi1d<GroupBaryonQQQ>& second_elementals);
} // namespace Kestrel::GroupBaryonOperatorEnv
