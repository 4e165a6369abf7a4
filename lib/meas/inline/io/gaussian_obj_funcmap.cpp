/*
 * Makes a propagator or a gauge field of Gaussian noise and stores it under the given id, with
 * empty file and record XML. registerAll enters both makers into the map by type name.
 */
#include "meas/inline/io/gaussian_obj_funcmap.h"

#include "meas/inline/io/object_transfer.h"

namespace Kestrel::GaussianInitObjCallMapEnv {
namespace {
template <class T> void storeNoise(const std::string& id, T noise)
{
  storeWithDocuments(id, std::move(noise), EmptyDocument("FileXML"), EmptyDocument("RecordXML"));
}

void GaussianInitLatProp(const std::string& id)
{
  LatticePropagator q;
  gaussian(q);
  storeNoise(id, std::move(q));
}

void GaussianInitMulti1dLatColMat(const std::string& id)
{
  // The array needs its Nd links before the loop can fill them.
  GaugeField u(Nd);
  for (LatticeColorMatrix& link : u) gaussian(link);
  storeNoise(id, std::move(u));
}
} // namespace

bool registerAll()
{
  return registerTypes<GaussianInitObjCallMap>({
      {"LatticePropagator", GaussianInitLatProp},
      {"Multi1dLatticeColorMatrix", GaussianInitMulti1dLatColMat},
  });
}
} // namespace Kestrel::GaussianInitObjCallMapEnv
