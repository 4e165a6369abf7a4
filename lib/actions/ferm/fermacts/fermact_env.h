// How an action joins the factory of all actions and that of its family. In its header and in its source file,
//   DECLARE_FERMACT_4D(UnprecWilsonFermAct)
//   DEFINE_FERMACT_4D(UnprecWilsonFermAct, WilsonFermActParams, "UNPRECONDITIONED_WILSON")
// make the namespace UnprecWilsonFermActEnv with name, createFermAct4D, createFermAct and registerAll.
#pragma once

#include "actions/ferm/fermstates/fermstate_aggregate.h"
#include "fermact5d.h"
#include "registration.h"

// Declares the functions through which the factories make Action. T is the type of field on which
// it acts, Family the narrower interface that createInFamily returns, and createInFamily itself a
// name that the caller of the macro chooses. The extern matters: a const object at namespace scope
// is otherwise private to its source file, so the source file has to see this declaration before
// DEFINE_FERMACT defines name.
#define DECLARE_FERMACT(Action, T, Family, createInFamily)                                                             \
  namespace Action##Env                                                                                                \
  {                                                                                                                    \
    extern const std::string name;                                                                                     \
    Family* createInFamily(XMLReader& xml, const std::string& path);                                                   \
    FermionAction<T>* createFermAct(XMLReader& xml, const std::string& path);                                          \
    bool registerAll();                                                                                                \
  }

// An action is made of what readFirst finds in its group, usually the creator of its states, and of its parameters.
// A last argument is the registration of kinds that it needs.
#define DEFINE_FERMACT(Action, T, Family, createInFamily, readFirst, Params, text, ...)                                \
  namespace Action##Env                                                                                                \
  {                                                                                                                    \
    const std::string name = text;                                                                                     \
    Family* createInFamily(XMLReader& xml, const std::string& path)                                                    \
    {                                                                                                                  \
      const auto first = readFirst(xml, path);                                                                         \
      return new Action(first, Params(xml, path));                                                                     \
    }                                                                                                                  \
    FermionAction<T>* createFermAct(XMLReader& xml, const std::string& path) { return createInFamily(xml, path); }     \
    bool registerAll()                                                                                                 \
    {                                                                                                                  \
      return __VA_OPT__(__VA_ARGS__()&) registerKind<Factory<FermionAction<T>>, createFermAct>(name) &                 \
             registerKind<Factory<Family>, createInFamily>(name);                                                      \
    }                                                                                                                  \
  }

// For four-dimensional actions on LatticeFermion. Their general factory, that of
// FermionAction<LatticeFermion>, is also the one that five-dimensional actions join; only the
// family's factory differs.
#define DECLARE_FERMACT_4D(Action)                                                                                     \
  DECLARE_FERMACT(Action, LatticeFermion, WilsonTypeFermAct<LatticeFermion>, createFermAct4D)
// Action needs a constructor that takes the result of CreateFermStateEnv::reader and a Params, in
// this order. The optional last argument is the name of a function, without parentheses:
// registerAll calls it and joins its result to the others with &, which, unlike &&, evaluates both
// sides, so one failure does not keep the other registrations from being tried. Without that
// argument __VA_OPT__ leaves the call out.
#define DEFINE_FERMACT_4D(Action, Params, text, ...)                                                                   \
  DEFINE_FERMACT(Action, LatticeFermion, WilsonTypeFermAct<LatticeFermion>, createFermAct4D,                           \
                 CreateFermStateEnv::reader, Params, text, __VA_ARGS__)

// The family's function is called createFermAct5D here, and it returns the five-dimensional
// interface. createFermAct calls it and returns the same object as a FermionAction.
#define DECLARE_FERMACT_5D(Action)                                                                                     \
  DECLARE_FERMACT(Action, LatticeFermion, WilsonTypeFermAct5D<LatticeFermion>, createFermAct5D)
// Takes no registration of further kinds. The creator of states is read before Params, both from
// the same group at path.
#define DEFINE_FERMACT_5D(Action, Params, text)                                                                        \
  DEFINE_FERMACT(Action, LatticeFermion, WilsonTypeFermAct5D<LatticeFermion>, createFermAct5D,                         \
                 CreateFermStateEnv::reader, Params, text)

// These actions work on LatticeStaggeredFermion, so both of their factories are separate from
// those of the Wilson type, although the family's function is again called createFermAct4D.
#define DECLARE_FERMACT_STAGGERED(Action)                                                                              \
  DECLARE_FERMACT(Action, LatticeStaggeredFermion, StaggeredTypeFermAct, createFermAct4D)
// The states come from the staggered reader, so StaggeredCreateFermStateEnv has to be registered
// before an input is read. As name is built during static initialization, registerAll should not
// be called from a static initializer of another file, which may run earlier.
#define DEFINE_FERMACT_STAGGERED(Action, Params, text)                                                                 \
  DEFINE_FERMACT(Action, LatticeStaggeredFermion, StaggeredTypeFermAct, createFermAct4D,                               \
                 StaggeredCreateFermStateEnv::reader, Params, text)
