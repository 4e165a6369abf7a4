// Linear updates of fermion fields in one pass over their doubles, for operators and solvers that hold the storage.
#pragma once

namespace Wren {

// Each function sets z to the formula beside it. z may be x or y, and the numbers a and b come by address. n counts
// colour vectors of 6 doubles in vscal to vcaxpy3, and sites of 24 doubles in all others. P+ keeps the first 12 doubles
// of a site and clears the rest, P- the other way round; gamma5 is P+ - P-. What a projection clears is not read.

void vscal(double* z, const double* a, const double* x, int n);                    // a x
void vaxpy3(double* z, const double* a, const double* x, const double* y, int n);  // a x + y
void vaxmy3(double* z, const double* a, const double* x, const double* y, int n);  // a x - y
void vcaxpy3(double* z, const double* a, const double* x, const double* y, int n); // a x + y for complex a

void axmyz_g5ProjPlus(double* z, const double* a, const double* x, const double* y, int n);  // a x - P+ y
void xpayz_g5ProjPlus(double* z, const double* a, const double* x, const double* y, int n);  // x + a P+ y
void xmayz_g5ProjPlus(double* z, const double* a, const double* x, const double* y, int n);  // x - a P+ y
void xmayz_g5ProjMinus(double* z, const double* a, const double* x, const double* y, int n); // x - a P- y
void xmayz_g5(double* z, const double* a, const double* x, const double* y, int n);          // x - a gamma5 y
void xpayz_ig5(double* z, const double* a, const double* x, const double* y, int n);         // x + a i gamma5 y
void xmayz_ig5(double* z, const double* a, const double* x, const double* y, int n);         // x - a i gamma5 y

void axpbyz_g5ProjPlus(double* z, const double* a, const double* x, const double* b, const double* y,
                       int n); // a x + b P+ y
void axpbyz_g5ProjMinus(double* z, const double* a, const double* x, const double* b, const double* y,
                        int n); // a x + b P- y
void axmbyz_g5ProjPlus(double* z, const double* a, const double* x, const double* b, const double* y,
                       int n); // a x - b P+ y
void axmbyz_g5ProjMinus(double* z, const double* a, const double* x, const double* b, const double* y,
                        int n); // a x - b P- y
void axpbyz_g5(double* z, const double* a, const double* x, const double* b, const double* y,
               int n); // a x + b gamma5 y
void g5_axmbyz(double* z, const double* a, const double* x, const double* b, const double* y,
               int n); // gamma5 (a x - b y)
void axpbyz_ig5(double* z, const double* a, const double* x, const double* b, const double* y,
                int n); // a x + b i gamma5 y
void axmbyz_ig5(double* z, const double* a, const double* x, const double* b, const double* y,
                int n); // a x - b i gamma5 y

} // namespace Wren
