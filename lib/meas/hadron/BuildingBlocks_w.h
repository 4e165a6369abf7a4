// Building blocks of three-point functions, and their files.
#pragma once

#include "meas/hadron/link_paths.h"
#include "util/ft/sftmom.h"

namespace Kestrel {
// Writes building blocks of three-point functions: tr[B[k]^+ Gamma(n) F' Gamma(GammaInsertions[k])], where F' is the
// propagator F carried along a path of links. LinkPatternFn chooses the paths. The file FileNames[k][j] gets the blocks
// of the backward propagator B[k] at all momenta of Phases that count as momentum j in PhasesCanonical.
//
// T1 and T2 must be the first and last slice. With Translate the files count time from the source's slice Tsrc;
// TimeReverse mirrors time about Tsrc. Flavors, SeqSourceType, SnkMom and DecayDir are only noted. Collective.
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
