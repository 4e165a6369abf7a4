// Building blocks of three-point functions, and their files.
#pragma once

#include "meas/hadron/link_paths.h"
#include "util/ft/sftmom.h"

namespace Kestrel {
// tr[B_k^+ Gamma(n) F_path Gamma(GammaInsertions_k)] for all n, chosen paths, momenta of Phases and slices, into the
// file FileNames[k][j], j being the momentum's number in PhasesCanonical. The slices T1 to T2 are all of them;
// Translate counts them from Tsrc, TimeReverse reflects them about it. The footer alone takes Flavors, SeqSourceType,
// SnkMom and DecayDir. A file that cannot be written ends the run. Collective.
void BuildingBlocks(const multi1d<LatticePropagator>& B, const LatticePropagator& F, const GaugeField& U,
                    const multi1d<int>& GammaInsertions, const multi1d<int>& Flavors, unsigned short MaxNLinks,
                    LinkPattern<unsigned short> LinkPatternFn, const SftMom& Phases, const SftMom& PhasesCanonical,
                    const multi2d<std::string>& FileNames, short T1, short T2, short Tsrc, short Tsnk,
                    const std::string& SeqSourceType, const multi1d<int>& SnkMom, short DecayDir, bool TimeReverse,
                    bool Translate);

// For logs: two lines that identify this interface and its implementation.
inline constexpr const char* CVSBuildingBlocks_hh = "$Id: BuildingBlocks_w.h, file format 3 $";
void CVSBuildingBlocks(TextWriter& log);
} // namespace Kestrel
