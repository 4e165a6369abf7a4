#include "dwf_ward_identity_w.h"

#include "util/ft/sftmom.h"

namespace Kestrel {
// With r = N5 - 1 - s and T[s] = U_mu psi[s](x + mu), slice s carries the vector current
//   C[s] = (psi[r]^dag gamma5 (gamma_mu - 1) T[s] + T[r]^dag gamma5 (gamma_mu + 1) psi[s]) / 2,
// and the axial one is the sum of C[s] over the upper half of the slices less that over the lower half. With
// F[s] = psi[r]^dag gamma5 (gamma_mu - 1) T[s] that is C[s] = (F[s] - F[r]^*) / 2, so one product a slice is enough.
template <class Quark>
void dwf_conserved_axial_ps_corr(LatticeComplex& corr, const GaugeField& u, const multi1d<Quark>& psi, int mu)
{
  const int N5 = psi.size();
  const auto sign = [N5](int s) { return s < N5 / 2 ? -0.5 : 0.5; };
  Quark T;
  LatticeComplex F;
  corr = zero;
  for (int s = 0, r = N5 - 1; s < N5; ++s, --r) {
    T = u[mu] * shift(psi[s], FORWARD, mu);
    F = localInnerProduct(psi[r], Gamma(15) * (Gamma(1 << mu) * T - T));
    corr += sign(s) * F - sign(r) * conj(F);
  }
}

template void dwf_conserved_axial_ps_corr(LatticeComplex&, const GaugeField&, const multi1d<LatticeFermion>&, int);
template void dwf_conserved_axial_ps_corr(LatticeComplex&, const GaugeField&, const multi1d<LatticePropagator>&, int);

void check_dwf_ward_identity(const multi1d<LatticeComplex>& A, const LatticePropagator& q_src,
                             const LatticePropagator& q, const LatticePropagator& q_mp, const Real& m_q, int j_decay)
{
  const std::string name = "check_dwf_ward_identity: ";
  WrenIO::cout << name << "Checking the chiral Ward Identity..." << std::endl;

  LatticeComplex divA = zero;
  for (int mu = 0; mu < Nd; ++mu) divA += A[mu] - shift(A[mu], BACKWARD, mu);
  const LatticeReal ps = localNorm2(q), mp = localNorm2(q_mp);
  const LatticeComplex qbq = localInnerProduct(q_src, q);
  const LatticeComplex gmor = m_q * ps + mp - qbq;
  const LatticeComplex WI = divA - 2.0 * gmor;

  const auto w = sumMulti(localNorm2(WI), SftMom(0, false, j_decay).sliceSet());
  WrenIO::cout << name << "Ward Identity violation per timeslice: " << std::endl;
  for (int t = 0; t < w.size(); ++t)
    WrenIO::cout << std::string(8, ' ') << t << std::string(16, ' ') << sqrt(w[t]) << std::endl;

  const auto print = [&](const char* what, const Real& value) { WrenIO::cout << name << what << value << std::endl; };
  print("Ward Identity violation: ", sqrt(norm2(WI)));
  print("|divA|^2    : ", norm2(divA));
  print("|ps_ps|^2   : ", norm2(ps));
  print("|mpps_ps|^2 : ", norm2(mp));
  print("|q_bar_q|^2 : ", norm2(qbq));
  print("GMOR        : ", sqrt(localNorm2(Complex(sum(gmor)))));
}

void check_dwf_ward_identity(const GaugeField& u, const multi1d<LatticePropagator>& S, const LatticePropagator& q_src,
                             const LatticePropagator& q, const LatticePropagator& q_mp, const Real& m_q, int j_decay)
{
  multi1d<LatticeComplex> A(Nd);
  for (int mu = 0; mu < Nd; ++mu) dwf_conserved_axial_ps_corr(A[mu], u, S, mu);
  check_dwf_ward_identity(A, q_src, q, q_mp, m_q, j_decay);
}
} // namespace Kestrel
