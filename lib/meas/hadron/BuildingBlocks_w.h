// Building blocks of three-point functions, and their files.
#pragma once

#include "meas/hadron/link_paths.h"
#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes the building blocks tr[B_k^+ Gamma(n) F_path Gamma(GammaInsertions_k)], where F_path is the propagator F
// carried along a path of links: for all n, the paths that LinkPatternFn chooses, the momenta of Phases, and all time
// slices, which T1 to T2 have to be. The file FileNames[k][j] takes the momenta that are number j in PhasesCanonical.
//
// Translate counts the slices from Tsrc, TimeReverse reflects them about it. Flavors, SeqSourceType, SnkMom and
// DecayDir are only noted at the end of the files. A file that cannot be written ends the run. Collective.
void BuildingBlocks(const multi1d<LatticePropagator>& B, const LatticePropagator& F, const GaugeField& U,
                    const multi1d<int>& GammaInsertions, const multi1d<int>& Flavors, unsigned short MaxNLinks,
                    LinkPattern<unsigned short> LinkPatternFn, const SftMom& Phases, const SftMom& PhasesCanonical,
                    const multi2d<std::string>& FileNames, short T1, short T2, short Tsrc, short Tsnk,
                    const std::string& SeqSourceType, const multi1d<int>& SnkMom, short DecayDir, bool TimeReverse,
                    bool Translate);

// The version of this interface and of the file format, for logs.
inline constexpr const char* CVSBuildingBlocks_hh = "$Id: BuildingBlocks_w.h, file format 3 $";

// Writes the versions of this interface and of its implementation to a log.
void CVSBuildingBlocks(TextWriter& log);
} // namespace Kestrel
