// The spin insertion "NONE": the unit matrix.
#pragma once

#include "io/record_forms.h"
#include "meas/hadron/spin_insertion.h"

namespace Kestrel::NoSpinInsertionEnv {
extern const std::string name;
bool registerAll();

struct Params
{
  KESTREL_RECORD_FORMS(Params)
  void members(Members& m) { m.echo("SpinInsertionType", name); }
};

template <class T> class SpinInsert : public SpinInsertion<T>
{
public:
  // Returns by value, so even this insertion costs a copy of the whole field.
  T operator()(const T& quark) const override { return quark; }
};

// Each call makes a new object and passes it to the caller. The reader and the path are ignored,
// as there is nothing to configure.
SpinInsertion<LatticePropagator>* createProp(XMLReader&, const std::string&);
SpinInsertion<LatticeFermion>* createFerm(XMLReader&, const std::string&);
} // namespace Kestrel::NoSpinInsertionEnv
