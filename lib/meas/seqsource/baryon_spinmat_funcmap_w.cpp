/*
 * Fills the map from names to spin matrices of baryons. Two adapters bring the matrix functions to
 * the one signature of the map: fixed for those without a parameter, directed for those that take
 * a direction from the input. A new matrix needs a row in the table with the adapter that fits.
 */
#include "meas/seqsource/baryon_spinmat_funcmap_w.h"

#include "meas/hadron/barspinmat_w.h"
#include "registration.h"

namespace Kestrel::BaryonSpinMatrixEnv {
namespace {
// The reader and the path are there for the signature alone and stay unread.
template <SpinMatrix (*matrix)()> SpinMatrix fixed(XMLReader&, const std::string&) { return matrix(); }

template <SpinMatrix (*matrix)(int)> SpinMatrix directed(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  int k;
  read(group, "k", k);
  return matrix(k);
}

bool registerMatrices()
{
  using namespace BaryonSpinMats;
  const std::pair<const char*, SpinMatrix (*)(XMLReader&, const std::string&)> matrices[] = {
      {"NR", fixed<NR>},
      {"NRnegPar", fixed<NRnegPar>},
      {"C", fixed<C>},
      {"CNR", fixed<CNR>},
      {"Cg5g4", fixed<Cg5g4>},
      {"Cgk", directed<Cgk>},
      {"Cg4gk", directed<Cg4gk>},
      {"CgkNR", directed<CgkNR>},
      {"Cg5", fixed<Cg5>},
      {"Cg5NR", fixed<Cg5NR>},
      {"Cg5NRnegPar", fixed<Cg5NRnegPar>},
      {"Cgm", fixed<Cgm>},
      {"Cg4m", fixed<Cg4m>},
      {"CgmNR", fixed<CgmNR>},
      {"Tunpol", fixed<Tunpol>},
      {"TunpolNegPar", fixed<TunpolNegPar>},
      {"Tpol", fixed<Tpol>},
      {"TpolNegPar", fixed<TpolNegPar>},
      {"Tmixed", fixed<Tmixed>},
      {"TmixedNegPar", fixed<TmixedNegPar>},
  };
  // The &= does not short-circuit: after a failure the remaining names are still registered, and
  // the result is false.
  bool success = true;
  for (const auto& [name, matrix] : matrices) success &= BaryonSpinMatrixMap::Instance().registerFunction(name, matrix);
  return success;
}
} // namespace

bool registerAll()
{
  static bool registered = false;
  return registerOnce(registered, {registerMatrices});
}
} // namespace Kestrel::BaryonSpinMatrixEnv
