/*
 * Writes a stored object into a record file, with the file and record XML that the store holds for
 * it. IbisWriteField makes one record of a field, in the precision that the type name asks for;
 * IbisWriteEigenInfo makes a series of records, which IbisReadEigenInfo reads back in the same
 * order.
 */
#include "meas/inline/io/ibis_write_obj_funcmap.h"

#include "io/in_precision.h"
#include "meas/inline/io/object_transfer.h"
#include "util/ferm/eigeninfo.h"

namespace Kestrel::IbisWriteObjCallMapEnv {
namespace {
template <class T, class InFile = T>
void IbisWriteField(const std::string& id, const std::string& file, Wren_volfmt_t volfmt, Wren_serialparallel_t serpar)
{
  const StoredObject<T> object(id);
  const InFile& field = inPrecisionOf<InFile>(file, object.data);
  WrenFileWriter out(object.file_xml, file, volfmt, serpar);
  write(out, object.record_xml, field);
  // ibisWriteErase erases the object after this function returns, so the file must be closed by
  // then.
  out.close();
}

void IbisWriteEigenInfo(const std::string& id, const std::string& file, Wren_volfmt_t volfmt,
                        Wren_serialparallel_t serpar)
{
  const StoredObject<EigenInfo> object(id);
  const auto& [eigenvalues, eigenvectors, largestEigenvalue] = object.data;
  XMLBufferWriter number_xml;
  push(number_xml, "NumElem");
  // The reader takes this count from /NumElem/n_vec and uses it for both arrays, so there must be
  // as many vectors as eigenvalues: with 3 eigenvalues it goes on to read 3 vectors.
  write(number_xml, "n_vec", eigenvalues.size());
  pop(number_xml);

  WrenFileWriter out(object.file_xml, file, volfmt, serpar);
  write(out, number_xml, largestEigenvalue);
  write(out, object.record_xml, eigenvalues);
  for (const LatticeFermion& psi : eigenvectors) write(out, EmptyDocument("dummy_record_xml"), psi);
  out.close();
}
} // namespace

bool registerAll()
{
  return registerTypes<IbisWriteObjCallMap>({
      {"LatticePropagator", IbisWriteField<LatticePropagator>},
      {"LatticePropagatorF", IbisWriteField<LatticePropagator, LatticePropagatorF>},
      {"LatticePropagatorD", IbisWriteField<LatticePropagator>},
      {"LatticeFermion", IbisWriteField<LatticeFermion>},
      {"EigenInfo", IbisWriteEigenInfo},
      {"LatticeStaggeredPropagator", IbisWriteField<LatticeStaggeredPropagator>},
      {"LatticeStaggeredPropagatorF", IbisWriteField<LatticeStaggeredPropagator, LatticeStaggeredPropagatorF>},
      {"LatticeStaggeredPropagatorD", IbisWriteField<LatticeStaggeredPropagator>},
      {"Multi1dLatticeColorMatrix", IbisWriteField<GaugeField>},
      {"Multi1dLatticeColorMatrixF", IbisWriteField<GaugeField, Multi1dLatticeColorMatrixF>},
      {"Multi1dLatticeColorMatrixD", IbisWriteField<GaugeField>},
  });
}
} // namespace Kestrel::IbisWriteObjCallMapEnv
