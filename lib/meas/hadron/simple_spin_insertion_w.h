// A product of gamma matrices as spin insertion: "LEFT_GAMMA_INSERTION" and "RIGHT_GAMMA_INSERTION" for propagators,
// "GAMMA_INSERTION" for fermions.
#pragma once

#include "meas/hadron/spin_insertion.h"
#include "meas/smear/gamma_displacement.h"

namespace Kestrel::SimpleSpinInsertionEnv {
bool registerAll();

using Params = GammaDisplacementEnv::Params; // "gamma", from 0 to 15

template <class T> struct LeftSpinInsert : SpinInsertion<T>
{
  explicit LeftSpinInsert(const Params& param) : gamma(param.gamma) {}
  T operator()(const T& quark) const override { return Gamma(gamma) * quark; }
  const int gamma;
};

template <class T> struct RightSpinInsert : SpinInsertion<T>
{
  explicit RightSpinInsert(const Params& param) : gamma(param.gamma) {}
  T operator()(const T& quark) const override { return quark * Gamma(gamma); }
  const int gamma;
};

// Makes the spin insertion that multiplies by a gamma matrix from the left. Its parameters are in the XML group at
// path; a bad group throws std::string.
SpinInsertion<LatticePropagator>* leftSpinProp(XMLReader& xml, const std::string& path);
SpinInsertion<LatticePropagator>* rightSpinProp(XMLReader& xml, const std::string& path);
SpinInsertion<LatticeFermion>* leftSpinFerm(XMLReader& xml, const std::string& path);
} // namespace Kestrel::SimpleSpinInsertionEnv
