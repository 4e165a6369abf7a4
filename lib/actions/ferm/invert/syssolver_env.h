// How a solver joins its factory. In its header and in its source file,
//   DECLARE_SOLVER(MdagMSysSolverCG, MdagMSystemSolver, LinearOperator)
//   DEFINE_SOLVER(MdagMSysSolverCG, MdagMSystemSolver, LinearOperator, SysSolverCGParams, "CG_INVERTER")
// make the namespace MdagMSysSolverCGEnv with name, createFerm and registerAll.
#pragma once

#include "registration.h"
#include "syssolver.h"

#define DECLARE_SOLVER(Kind, Solver, Operator)                                                                         \
  namespace Kind##Env                                                                                                  \
  {                                                                                                                    \
    extern const std::string name;                                                                                     \
    Solver<LatticeFermion>* createFerm(XMLReader& xml, const std::string& path, Handle<Operator<LatticeFermion>> A);   \
    bool registerAll();                                                                                                \
  }

// Defines what DECLARE_SOLVER declares. registerAll() adds the solver to its factory under the name text. A last
// argument is a further registration under that name.
#define DEFINE_SOLVER(Kind, Solver, Operator, Params, text, ...)                                                       \
  namespace Kind##Env                                                                                                  \
  {                                                                                                                    \
    const std::string name = text;                                                                                     \
    Solver<LatticeFermion>* createFerm(XMLReader& xml, const std::string& path, Handle<Operator<LatticeFermion>> A)    \
    {                                                                                                                  \
      return new Kind<LatticeFermion>(A, Params(xml, path));                                                           \
    }                                                                                                                  \
    bool registerAll()                                                                                                 \
    {                                                                                                                  \
      return registerKind<Solver##Factory<LatticeFermion>, createFerm>(name) __VA_OPT__(&__VA_ARGS__(name));           \
    }                                                                                                                  \
  }
