#include "staggered_qprop.h"

#include "actions/ferm/invert/lane_cg.h"

namespace Kestrel {
// So many columns take about the memory of the links, whose reading they share.
int EvenOddFermActQprop::columnsAtOnce() const { return 12; }

// psi_o = (chi_o - D_oe psi_e) / 2m. Returns |M psi - chi|.
Real EvenOddFermActQprop::complete(T& psi, const T& chi) const
{
  T tmp;
  M->oddEvenLinOp(tmp, psi, PLUS);
  psi[rb[1]] = 1 / (2 * Mass) * (chi - tmp);
  (*M)(tmp, psi, PLUS);
  tmp -= chi;
  return sqrt(norm2(tmp));
}

std::vector<SystemSolverResults_t> EvenOddFermActQprop::solveAnnounced(std::span<T> psi, std::span<const T> chi,
                                                                       const std::function<void(int)>& announce) const
{
  // The source on the even sites is 2 m chi: where its norm underflows, zero passes for the solution.
  if (std::abs(toDouble(Mass)) < 1e-100)
    abortRun("The even-odd staggered solve divides by the mass: Mass must not be 0, nor within 1e-100 of it");

  int column = 0;
  return inGroupsOf(columnsAtOnce(), psi, chi, [&](std::span<T> psi, std::span<const T> chi) {
    // (M^dag M psi)_e = (M^dag chi)_e
    std::vector<T> sources(chi.size());
    for (std::size_t c = 0; c < chi.size(); ++c) {
      M->evenOddLinOp(sources[c], chi[c], MINUS);
      sources[c][rb[0]] += 2 * Mass * chi[c];
    }
    LaneCG<T> cg(MdagM->evenColumns(), rb[0], LanesHold::columns, RightHandSide::chi, sources, psi);
    const std::vector<CGRun> runs = cg.run(toDouble(param.RsdCG), param.MaxCG);
    cg.solution().unpack(psi);

    std::vector<SystemSolverResults_t> results;
    for (std::size_t c = 0; c < chi.size(); ++c) {
      announce(column++);
      if (!runs[c].converged()) Wren_error_exit("too many CG iterations: count = %d", runs[c].iterations);
      if (runs[c].iterations == param.MaxCG) Wren_error_exit("no convergence in the inverter");
      results.push_back({runs[c].iterations, complete(psi[c], chi[c])});
      WrenIO::cout << "eoprec_staggered_qprop:  true residual:  " << results[c].resid << std::endl;
    }
    return results;
  });
}
} // namespace Kestrel
