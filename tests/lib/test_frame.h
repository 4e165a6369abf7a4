// Small helpers of the frame's tests.
#pragma once

#include "kestrel.h"

#include "support/fatal_cases.h"

#include <gtest/gtest.h>

using namespace Kestrel;

// Sets up the lattice for the frame's tests, reads values out of XML text, and turns a thrown
// string into a result to compare.
inline void makeLattice(int x, int y, int z, int t)
{
  multi1d<int> L(Nd);
  L[0] = x, L[1] = y, L[2] = z, L[3] = t;
  Layout::setLattSize(L);
  Layout::create();
}

inline XMLReader parse(const std::string& text)
{
  std::istringstream stream(text);
  return XMLReader(stream);
}

template <class T> T valueAt(XMLReader&& xml, const std::string& path)
{
  T value;
  read(xml, path, value);
  return value;
}

// Only a thrown std::string is caught; other exceptions reach the caller.
template <class Step> std::string thrownBy(Step step)
{
  try {
    step();
  } catch (const std::string& e) {
    return e;
  }
  return "nothing";
}
