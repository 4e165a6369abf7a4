/*
 * Turns baryon and meson operators into the two parts of a record: an XML document and one array
 * of complex numbers. Each serialize() collects pointers to the tables inside the operator and
 * takes the sizes from the first elements; packTables then checks the total against these sizes
 * before it copies anything.
 */
#include "meas/stochastic/operator_records.h"

#include <algorithm>
#include <climits>
#include <cstdint>

namespace Kestrel {
namespace {
// Writes the fields that both kinds of operator share, then lets rest add its own while the same
// element is still open.
template <class Record>
void writeRecord(XMLWriter& xml, const std::string& path, const Record& op, const std::function<void()>& rest)
{
  if (path != ".") push(xml, path);
  write(xml, "version", 1);
  write(xml, "mom2_max", op.mom2_max);
  write(xml, "j_decay", op.j_decay);
  write(xml, "seed_l", op.seed_l);
  rest();
  if (path != ".") pop(xml);
}
} // namespace

void write(XMLWriter& xml, const std::string& path, const BaryonOperator_t& op)
{
  writeRecord(xml, path, op, [&] {
    write(xml, "seed_m", op.seed_m);
    write(xml, "seed_r", op.seed_r);
    write(xml, "perms", op.perms);
  });
}

void write(XMLWriter& xml, const std::string& path, const MesonOperator_t& op)
{
  writeRecord(xml, path, op, [&] {
    write(xml, "seed_r", op.seed_r);
    write(xml, "smearing_l", op.smearing_l);
    write(xml, "smearing_r", op.smearing_r);
  });
}

int RecordSizes::length() const
{
  std::int64_t values = count;
  // Each product is cut to 2^31 - 1 before the next factor, and a later size of 0 still brings it
  // to 0. For 16 gamma matrices, 2 x 3 dilutions, 7 momenta and 32 slices it is 21504, and the
  // three leading numbers make 21507.
  for (const auto& pair : pairs)
    for (const int size : pair) values = std::min<std::int64_t>(values * size, INT_MAX); // so that 64 bits do
  values += 1 + std::ssize(pairs);
  if (values > INT_MAX) abortRun("An operator record cannot hold more than 2^31 - 1 values");
  return static_cast<int>(values);
}

multi1d<Complex> packTables(const RecordSizes& sizes, const std::vector<const multi2d<Complex>*>& tables,
                            const SizeMismatch& mismatch)
{
  long values = 1 + std::ssize(sizes.pairs);
  for (const auto* table : tables) values += table->end() - table->begin();
  // The copy below has no bounds check of its own: this equality keeps it inside packed.
  if (values != sizes.length()) abortRun(mismatch(values));

  multi1d<Complex> packed(sizes.length());
  Complex* next = packed.begin();
  *next++ = cmplx(Real(sizes.count), Real(0));
  // Two sizes share one complex number, as its real and its imaginary part.
  for (const auto& [re, im] : sizes.pairs) *next++ = cmplx(Real(re), Real(im));
  for (const auto* table : tables) next = std::copy(table->begin(), table->end(), next);
  return packed;
}

multi1d<Complex> BaryonOperator_t::serialize() const
{
  using Ordering = BaryonOperatorInsertion_t;
  return packOrderings(orderings, &Ordering::elems, &Ordering::BaryonOperatorIndex_t::mom_projs,
                       [](long) { return "STOCH_BARYON: size mismatch in serialization"; });
}

multi1d<Complex> MesonOperator_t::serialize() const
{
  std::vector<const multi2d<Complex>*> tables;
  for (const auto& insertion : insertions)
    for (const auto& element : insertion.elems) tables.push_back(&element.mom_proj);

  RecordSizes sizes{insertions.size(), {{0, 0}, {0, 0}}};
  // Without insertions there is no first table to ask, and the sizes stay 0. Such an operator,
  // which nodes other than the primary get from mesonInsertions, packs to three numbers.
  if (insertions.size() > 0) sizes.pairs[0] = {insertions[0].elems.rowCount(), insertions[0].elems.rowLength()};
  if (!tables.empty()) sizes.pairs[1] = {tables[0]->rowCount(), tables[0]->rowLength()};
  return packTables(sizes, tables, [](long) { return "STOCH_MESON: size mismatch in serialization"; });
}
} // namespace Kestrel
