/*
 * Reads the text file of group baryon operators strictly by position: sizes and names first, then
 * the elementals, then the names of the solution files. The sizes go into params and fix the shape
 * of the zeroed operators that are made next. Each elemental then refers to operators by number,
 * and pointInto turns these numbers into addresses. The operator arrays must therefore have their
 * final size before the first elemental is linked.
 */
#include "meas/stochastic/group_baryon_file_w.h"

#include <climits>

namespace Kestrel::GroupBaryonOperatorEnv {
namespace {
class OperatorFile
{
public:
  explicit OperatorFile(const std::string& file) : file(file), in(file) {}

  template <class T> T next()
  {
    T value{};
    in.read(value);
    // Checked after each value, since a failed read would otherwise shift the meaning of
    // everything that follows.
    in.abortRunOnFailure("ReadTextInput");
    return value;
  }

  // Reads an integer that must lie between least and most, both included.
  int number(const std::string& what, int least, int most = INT_MAX)
  {
    const int n = next<int>();
    if (n < least || n > most)
      abortRun("ReadTextInput: " + what + " " + std::to_string(n) + " is out of range in file " + file);
    return n;
  }

  multi1d<int> numbers(int count, const std::string& what, int least, int most = INT_MAX)
  {
    multi1d<int> list(count);
    for (int& n : list) n = number(what, least, most);
    return list;
  }

private:
  const std::string file;
  TextReader in;
};

void readSizesAndNames(OperatorFile& in, Params& p)
{
  p.spin_color_size = Ns * Nc;
  // The XML input may have set nrow already; the extents in the text file replace its first Nd
  // entries.
  if (p.nrow.size() < Nd) p.nrow.resize(Nd);
  for (int mu = 0; mu < Nd; ++mu) p.nrow[mu] = in.number("lattice extent", 1);
  p.corr_rows = 1;
  p.mom2_max = 0;
  p.j_decay = 3;

  p.quark_orders.resize(p.num_orders = in.number("number of orderings", 1));
  for (multi1d<int>& order : p.quark_orders) order = in.numbers(3, "ordering entry", 0, 2);
  p.aux_triples.resize(p.num_aux = in.number("number of triples", 0));
  for (multi1d<int>& triple : p.aux_triples) triple = in.numbers(3, "triple entry", INT_MIN);

  const multi1d<int> D = in.numbers(3, "number of solutions", 0);
  p.dilution_sizes.resize(p.num_orders);
  for (int o = 0; o < p.num_orders; ++o) {
    p.dilution_sizes[o] = D;
    // Ordering 0 keeps the sizes as the file gives them, and the others permute them. Sizes
    // (24,12,36) with the order (1,0,2) become (12,24,36).
    if (o > 0)
      for (int m = 0; m < 3; ++m) p.dilution_sizes[o][m] = D[p.quark_orders[o][m]];
  }

  p.op_names.resize(p.num_ops = in.number("number of operators", 0));
  for (std::string& op_name : p.op_names) {
    // The integer in front of each name is not used, but it has to be read to reach the name.
    in.next<int>();
    op_name = in.next<std::string>();
  }
  p.num_elementals = in.number("number of elementals", 0);
}

BaryonOperator_t zeroOperator(const Params& p)
{
  BaryonOperator_t op;
  // The solutions of a quark are counted over spin and colour as well, so the division leaves the
  // number of dilutions without them. With a spin_color_size of 12, 24 solutions give an extent of
  // 2.
  const auto extent = [&](int m) { return p.dilution_sizes[0][m] / p.spin_color_size; };
  // Only the check matters here and the length is dropped. It comes before the arrays are
  // allocated.
  RecordSizes{1, {{extent(1), extent(2)}, {extent(0), 1}, {p.corr_rows, p.nrow[3]}}}.length(); // or ends the run
  op.orderings.resize(1);
  op.orderings[0].op.resize(extent(0), extent(1), extent(2));
  for (auto& element : op.orderings[0].op) {
    element.ind.resize(1);
    element.ind[0].resize(p.corr_rows, p.nrow[3]);
    element.ind[0] = zero;
  }
  op.mom2_max = p.mom2_max;
  op.j_decay = p.j_decay;
  op.perms.resize(1);
  op.perms[0].resize(3);
  for (int m = 0; m < 3; ++m) op.perms[0][m] = m;
  return op;
}

void readElemental(OperatorFile& in, GroupBaryonQQQ& qqq)
{
  in.next<int>();
  const multi1d<int> spins = in.numbers(3, "spin", 1, Ns), codes = in.numbers(3, "displacement code", -3, 3);
  // The lower limit is -INT_MAX and not INT_MIN, because the length may be negated below and
  // -INT_MIN does not fit in an int.
  const int length = in.number("displacement length", -INT_MAX);
  qqq.quarks.resize(3);
  for (int m = 0; m < 3; ++m) {
    // Splits the code into a sign and a direction counted from 0. Code -3 with length 2 gives
    // direction 2 and length -2, while code 0 gives length 0 whatever the file says. Spins are
    // counted from 1 in the file and from 0 in memory.
    const int code = codes[m], sign = (code > 0) - (code < 0);
    qqq.quarks[m] = {code, spins[m] - 1, code == 0 ? 0 : std::abs(code) - 1, sign * length};
  }

  qqq.num_terms = in.number("number of terms", 0);
  qqq.coeffs.resize(qqq.num_terms);
  qqq.op_index.resize(qqq.num_terms);
  for (int t = 0; t < qqq.num_terms; ++t) {
    // If the file has no operators the upper limit is -1, so any term ends the run.
    qqq.op_index[t] = in.number("operator number", 0, qqq.params.num_ops - 1);
    // Two separate declarators keep the order of the reads, real part first. As arguments of one
    // call they could be evaluated in either order.
    const double re = in.next<double>(), im = in.next<double>();
    qqq.coeffs[t] = cmplx(Real(re), Real(im));
  }
}

void pointInto(multi1d<GroupBaryonOp>& ops, GroupBaryonQQQ& qqq)
{
  qqq.ops.resize(qqq.num_terms);
  for (int t = 0; t < qqq.num_terms; ++t) qqq.ops[t] = &ops[qqq.op_index[t]];
}
} // namespace

void ReadTextInput(Params& params, multi1d<GroupBaryonOp>& first_ops, multi1d<GroupBaryonOp>& second_ops,
                   multi1d<GroupBaryonQQQ>& first_elementals, multi1d<GroupBaryonQQQ>& second_elementals)
{
  WrenIO::cout << "Reading input from text file : " << params.input_file_name << std::endl;
  OperatorFile in(params.input_file_name);
  readSizesAndNames(in, params);

  first_ops.resize(params.num_ops);
  for (GroupBaryonOp& op : first_ops) op.op = zeroOperator(params);
  second_ops = first_ops;

  first_elementals.resize(params.num_elementals);
  second_elementals.resize(params.num_elementals);
  for (int k = 0; k < params.num_elementals; ++k) {
    GroupBaryonQQQ &first = first_elementals[k], &second = second_elementals[k];
    // Must follow readSizesAndNames, because readElemental checks operator numbers against the
    // elemental's own copy of params.
    first.init(params, params.gaugestuff.u);
    readElemental(in, first);
    second = first;
    // Each quark with one of the lower two spins flips the sign once. Spins 0, 1 and 2 negate the
    // coefficients, while 0, 2 and 3 flip them twice and leave them as they were.
    for (const QuarkInfo_t& quark : second.quarks)
      if (quark.spin >= 2) // gamma_4 in the Dirac basis
        for (Complex& c : second.coeffs) c = -c;
    // Each set is linked to its own operators, so that results for the second do not add to those
    // of the first.
    pointInto(first_ops, first);
    pointInto(second_ops, second);
  }

  params.qprop.Quarks.resize(3);
  for (int m = 0; m < 3; ++m) {
    multi1d<std::string>& files = params.qprop.Quarks[m].Soln_file_names;
    // Ordering 0 holds the unpermuted sizes, which is how the file lists the names: all those of
    // quark 0, then of quark 1, then of quark 2.
    files.resize(params.dilution_sizes[0][m]);
    for (std::string& file : files) file = in.next<std::string>();
  }
  WrenIO::cout << "Reading input from text file DONE " << std::endl;
}
} // namespace Kestrel::GroupBaryonOperatorEnv
