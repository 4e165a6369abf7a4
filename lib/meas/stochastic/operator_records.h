// The records of stochastic operator files: a document, and all tables [momentum][slice] as one array of numbers.
#pragma once

#include "kestrel.h"

#include <array>
#include <functional>
#include <vector>

namespace Kestrel {
struct BaryonOperator_t
{
  struct BaryonOperatorInsertion_t
  {
    struct BaryonOperatorIndex_t
    {
      multi1d<multi2d<Complex>> mom_projs; // a table for each component of the operator
    };
    multi3d<BaryonOperatorIndex_t> elems; // by the dilutions of the first, second and third quark
  };

  multi1d<multi1d<int>> perms; // for each ordering, the lines of the three quarks
  Seed seed_l, seed_m, seed_r; // of the lines 0, 1, 2
  int mom2_max = 0, j_decay = 0;
  multi1d<BaryonOperatorInsertion_t> orderings;

  multi1d<Complex> serialize() const;
};

struct MesonOperator_t
{
  struct MesonOperatorInsertion_t
  {
    struct MesonOperatorElement_t
    {
      multi2d<Complex> mom_proj;
    };
    multi2d<MesonOperatorElement_t> elems; // by the dilutions of the noise and of the solution
  };

  std::string smearing_l, smearing_r; // XML
  int mom2_max = 0, j_decay = 0;
  Seed seed_l, seed_r;                          // of the noise and of the solutions
  multi1d<MesonOperatorInsertion_t> insertions; // by gamma matrix

  multi1d<Complex> serialize() const;
};

// Writes the XML part of an operator record: everything but the tables of numbers. The path "." writes into the element
// that is open.
void write(XMLWriter& xml, const std::string& path, const BaryonOperator_t& op);
void write(XMLWriter& xml, const std::string& path, const MesonOperator_t& op);

// --- Packing ---

// The sizes that an operator record begins with, from which a reader can unpack its tables.
struct RecordSizes
{
  int count;                             // quark orderings of a baryon, or gamma matrices of a meson
  std::vector<std::array<int, 2>> pairs; // all other extents

  int length() const; // of the whole record; more than 2^31 - 1 values end the run
};

// A function that makes the error message for an operator record whose length does not fit its sizes. values is that
// length.
using SizeMismatch = std::function<std::string(long values)>;

multi1d<Complex> packTables(const RecordSizes& sizes, const std::vector<const multi2d<Complex>*>& tables,
                            const SizeMismatch& mismatch);

// Packs a baryon operator into one array of numbers: its sizes, then its tables [momentum][slice]. Works for any class
// of operators: elems and tablesOf are pointers to the members that hold the tables.
template <class Ordering, class Element>
multi1d<Complex> packOrderings(const multi1d<Ordering>& orderings, multi3d<Element> Ordering::*elems,
                               multi1d<multi2d<Complex>> Element::*tablesOf, const SizeMismatch& mismatch)
{
  std::vector<const multi2d<Complex>*> tables;
  for (const Ordering& ordering : orderings)
    for (const Element& element : ordering.*elems)
      for (const multi2d<Complex>& table : element.*tablesOf) tables.push_back(&table);

  int P = 0, Q = 0, R = 0, C = 0, M = 0, T = 0;
  if (orderings.size() > 0) {
    const multi3d<Element>& first = orderings[0].*elems;
    P = first.planeCount(), Q = first.rowCount(), R = first.rowLength();
    if (first.begin() != first.end()) C = (*first.begin().*tablesOf).size();
    if (C > 0) M = tables[0]->rowCount(), T = tables[0]->rowLength();
  }
  return packTables({orderings.size(), {{Q, R}, {P, C}, {M, T}}}, tables, mismatch);
}
} // namespace Kestrel
