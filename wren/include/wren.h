// The lattice library: what a program that works on fields includes. examples/fields.cpp shows it at work.
//
//   fields      LatticeFermion, LatticePropagator, LatticeColorMatrix, LatticeComplex, LatticeReal ... (wren_types.h)
//   constants   Fermion, ColorMatrix, SpinMatrix, Complex, Real ...: one value for the whole lattice
//   formulas    + - * /, adj, trace, real, sqrt, where, peekSpin ... (wren_operations.h), Gamma(n) (wren_gamma.h)
//   neighbours  shift(f, FORWARD, mu) and shift(f, BACKWARD, mu) (wren_shift.h)
//   sums        sum, norm2, innerProduct, sumMulti (wren_reductions.h)
//   subsets     f[even] = ..., norm2(f, odd) (wren_subset.h)
//
// A formula refers to its fields and is computed by the statement that assigns it: keep none in an auto variable.
#pragma once

#include "wren_arrays.h"
#include "wren_byteorder.h"
#include "wren_config.h"
#include "wren_constant_io.h"
#include "wren_contractions.h"
#include "wren_crc32.h"
#include "wren_flopcount.h"
#include "wren_fused_kernels.h"
#include "wren_gamma.h"
#include "wren_init.h"
#include "wren_iogauge.h"
#include "wren_layout.h"
#include "wren_map.h"
#include "wren_random.h"
#include "wren_reductions.h"
#include "wren_shift.h"
#include "wren_spinproject.h"
#include "wren_stdio.h"
#include "wren_stopwatch.h"
#include "wren_subset.h"
#include "wren_types.h"
#include "wren_util.h"
#include "wren_wrenio.h"
#include "wren_xmlio_fields.h"
