/*
 * Inverts the clover term in place, site by site, and writes it as XML. Each Hermitian block is
 * split into triangular factors, the factor is inverted, and the product of that inverse with its
 * adjoint replaces the block. The pivots met on the way also give the logarithm of the
 * determinant.
 */
#include "clover_blocks.h"

namespace Kestrel {
double PrimitiveClovTriang::invert(int site)
{
  using Number = RComplex<double>;
  double logDet = 0;
  for (int b = 0; b < 2; ++b) {
    // A = L L^dag, and W = L^-1; both are lower triangles.
    Number L[rows][rows], W[rows][rows];
    // Kept as reciprocals, since both the factorisation and the inversion of L divide by the
    // diagonal.
    double inverseDiagonal[rows];
    for (int n = 0; n < rows; ++n)
      for (int r = n; r < rows; ++r) {
        Number v = element(b, r, n);
        for (int k = 0; k < n; ++k) v = v - L[r][k] * conj(L[n][k]);
        if (r == n) {
          // Written as a negation so that a NaN ends the run too.
          if (!(v.real() > 0))
            Wren_error_exit("Clover term has negative diagonal element: diag_g[%d]= %.15g at site: %d", n, v.real(),
                            site);
          // The pivot is the square of L's diagonal element, so its logarithm needs no factor 2: a
          // pivot of 4 gives L[n][n] = 2 and adds ln 4.
          logDet += std::log(v.real());
          inverseDiagonal[n] = 1 / std::sqrt(v.real());
        }
        L[r][n] = inverseDiagonal[n] * v;
      }

    for (int r = 0; r < rows; ++r)
      for (int c = 0; c <= r; ++c) {
        // Forward substitution in L W = 1, where row r needs the rows of W above it.
        Number v(r == c, 0);
        for (int k = c; k < r; ++k) v = v - L[r][k] * W[k][c];
        W[r][c] = inverseDiagonal[r] * v;
      }

    // A^-1 = W^dag W
    for (int r = 0; r < rows; ++r)
      for (int c = 0; c <= r; ++c) {
        Number v(0, 0);
        // Starts at r because W[k][r] is zero for k < r. The block may be overwritten here, as L
        // and W no longer need it.
        for (int k = r; k < rows; ++k) v = v + conj(W[k][r]) * W[k][c];
        if (c == r)
          diag[b][r] = v.real();
        else
          offd[b][below(r, c)] = v;
      }
  }
  return logDet;
}

XMLWriter& operator<<(XMLWriter& xml, const PrimitiveClovTriang& t)
{
  const auto group = [&xml](const char* name, const auto& blocks) {
    xml.openTag(name);
    for (int b = 0; b < 2; ++b)
      for (int col = 0; col < std::ssize(blocks[b]); ++col) {
        // For Offd, col runs from 0 to 14 through the packed lower triangle; it is no matrix
        // column.
        xml.openTag("elem", {{"block", b}, {"col", col}});
        xml << blocks[b][col];
        xml.closeTag();
      }
    xml.closeTag();
  };
  xml.openTag("PrimClovTriang");
  group("Diag", t.diag);
  group("Offd", t.offd);
  xml.closeTag();
  return xml;
}

void write(XMLWriter& xml, const std::string& path, const PrimitiveClovTriang& t)
{
  push(xml, path);
  xml << t;
  pop(xml);
}

void read(XMLReader&, const std::string&, PrimitiveClovTriang&) { Wren_error_exit("clover reader not implemented"); }
} // namespace Kestrel
