// What five-dimensional operators do within a site: matrices that mix the slices of the fifth dimension.
#pragma once

#include "kestrel.h"

#include <array>
#include <vector>

namespace Kestrel {
// A real matrix X that mixes the slices of the fifth dimension. Each chirality has a matrix of its own:
// X = X+ P+ + X- P-, where P+ keeps spins 0 and 1, and P- spins 2 and 3.
class SliceMatrix
{
public:
  enum Chirality { plus, minus };
  static constexpr std::array<Chirality, 2> chiralities{plus, minus};
  static constexpr int mostSlices = 1024; // products and inverses take the cube of the number; more end the run
  static int checkedSize(int N5);

  SliceMatrix() = default;
  explicit SliceMatrix(int N5, double diagonal = 0);
  explicit SliceMatrix(const multi1d<Real>& diagonal);

  int size() const { return N5; }
  double& operator()(Chirality c, int row, int column) { return entries[(c * N5 + row) * N5 + column]; }
  double operator()(Chirality c, int row, int column) const { return entries[(c * N5 + row) * N5 + column]; }
  // Adds a + b gamma5 to the matrix element in a row and column.
  void add(int row, int column, double a, double b = 0);

  // Whether the entries for both chiralities agree. The matrix then commutes with every four-dimensional operator.
  bool isBlindToChirality() const;

  friend SliceMatrix operator+(SliceMatrix X, const SliceMatrix& Y);
  friend SliceMatrix operator-(const SliceMatrix& X, const SliceMatrix& Y) { return X + -1 * Y; }
  friend SliceMatrix operator*(double a, SliceMatrix X);
  friend SliceMatrix operator*(const SliceMatrix& X, const SliceMatrix& Y);
  friend SliceMatrix adjoint(const SliceMatrix& X);
  friend SliceMatrix inverse(const SliceMatrix& X); // a singular one ends the run

  // chi = X psi on the given sites, with this matrix X. Gives chi its size; chi must not be psi itself.
  void apply(multi1d<LatticeFermion>& chi, const multi1d<LatticeFermion>& psi, const OrderedSubset& sites) const;
  // chi += X psi on the given sites, with this matrix X. chi must not be psi itself.
  void addTo(multi1d<LatticeFermion>& chi, const multi1d<LatticeFermion>& psi, const OrderedSubset& sites) const;

private:
  int N5 = 0;
  std::vector<double> entries;
};

// Gives chi N5 slices. If it has as many already, it keeps its contents.
inline void ensureSlices(multi1d<LatticeFermion>& chi, int N5)
{
  if (chi.size() != N5) chi.resize(N5);
}

// The parts of a five-dimensional operator M = A + L D R, where D is the Wilson hopping term on every slice, and A, L
// and R mix the slices of a site.
struct SliceBlocks
{
  SliceMatrix A, L, R;
};
// Returns the parts A^dag, R^dag and L^dag of the adjoint of M = A + L D R. They go with D^dag, the adjoint of the
// Wilson hopping term D.
inline SliceBlocks adjoint(const SliceBlocks& M) { return {adjoint(M.A), adjoint(M.R), adjoint(M.L)}; }
} // namespace Kestrel
