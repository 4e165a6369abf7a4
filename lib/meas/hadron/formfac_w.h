// Form factors: local and point-split currents between a sequential and a forward propagator, and their binary records.
#pragma once

#include "util/ft/sftmom.h"
#include "wren_io.h"

namespace Kestrel {
// The three-point functions of one gamma matrix at one inserted momentum, with a local and with a point-split current.
// Entry t is for a current t slices after the source.
struct FormFac_momenta_t
{
  static constexpr int mark = 20301;

  int magic = mark;
  multi1d<int> inser_mom;
  multi1d<Complex> local_current;
  multi1d<Complex> nonlocal_current; // empty but for vector and axial currents
};

struct FormFac_insertion_t
{
  int gamma_value = 0;
  multi1d<FormFac_momenta_t> momenta;
};

struct FormFac_insertions_t
{
  int version = 1;
  multi1d<FormFac_insertion_t> formFacs; // by gamma matrix
};

// Computes the three-point functions tr[A^+ Gamma(n) S G] for all gamma matrices n and momenta. S is quark_propagator,
// A is gamma_5 seq_quark_prop gamma_5, and G is Gamma(gamma_insertion). Vector and axial currents also get their
// point-split form (docs/three_point.md). t0 is the source's slice. Collective.
void FormFac(FormFac_insertions_t& form, const GaugeField& u, const LatticePropagator& quark_propagator,
             const LatticePropagator& seq_quark_prop, int gamma_insertion, const SftMom& phases, int t0);

// Writes an array as its length and its entries.
template <class T> void write(BinaryWriter& bin, const multi1d<T>& array)
{
  write(bin, array.size());
  for (const T& entry : array) write(bin, entry);
}

void write(BinaryWriter& bin, const FormFac_momenta_t& record);
void write(BinaryWriter& bin, const FormFac_insertion_t& record);
void write(BinaryWriter& bin, const FormFac_insertions_t& record);
void read(BinaryReader& bin, FormFac_momenta_t& record); // another magic number ends the run
void read(BinaryReader& bin, FormFac_insertion_t& record);
void read(BinaryReader& bin, FormFac_insertions_t& record);
} // namespace Kestrel
