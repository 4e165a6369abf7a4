// The parameters of the eigenvalue solver, and sets of eigenpairs with one file each: stem_000, stem_001, ...
#pragma once

#include "io/cfgtype_io.h"
#include "io/enum_io/enum_eigenvectype_io.h"
#include "io/enum_io/enum_wrenvolfmt_io.h"
#include "io/members.h"

namespace Kestrel {
struct RitzParams_t
{
  int Neig = 0;
  Real RsdR = 0, RsdA = 0, RsdZero = 0;
  bool ProjApsiP = false;
  int Ndummy = 0;
  Real GammaFactor = 0;
  int MaxKS = 0, MinKSIter = 0, MaxKSIter = 0, MaxCG = 0, Nrenorm = 0;

  void solverMembers(Members& m); // lists all members but Neig
};

struct EigenIO_t
{
  EigenVecType eigen_filefmt = EVEC_TYPE_PLOVER;
  std::string eigen_file_stem;
  Wren_volfmt_t eigen_volfmt = WRENIO_SINGLEFILE;
};

// How a set of eigenpairs was computed and stored: the header in each of its files.
struct KestrelWilsonRitz_t
{
  int version = 0;
  std::string fermion_action; // XML text; a reader gives it with its element "FermionAction", a writer adds that
  std::string state_info;     // XML text of the element "StateInfo"
  multi1d<int> nrow;
  Seed seed;
  RitzParams_t ritz_params; // Neig is the number of files
  Cfg_t cfg;
  EigenIO_t eigen_io;
};

// Reads param from an XML element. An error ends the run.
void read(XMLReader& xml, const std::string& path, RitzParams_t& param);
void read(XMLReader& xml, const std::string& path, EigenIO_t& param);
void read(XMLReader& xml, const std::string& path, KestrelWilsonRitz_t& param);
void write(XMLWriter& xml, const std::string& path, const RitzParams_t& param);
void write(XMLWriter& xml, const std::string& path, const EigenIO_t& param);
void write(XMLWriter& xml, const std::string& path, const KestrelWilsonRitz_t& param);

// The name of one of several files or objects: stem_007 for i = 7.
std::string numberedName(const std::string& stem, int i);

void writeEigen(const KestrelWilsonRitz_t& header, const multi1d<Real>& lambda_lo,
                const multi1d<LatticeFermion>& eigv_lo, const Real& lambda_hi, Wren_serialparallel_t serpar);

// Reads up to Neig stored eigenpairs, and puts the number read into the header.
void readEigen(KestrelWilsonRitz_t& header, multi1d<Real>& lambda_lo, multi1d<LatticeFermion>& eigv_lo, Real& lambda_hi,
               const std::string& stem, int Neig, Wren_serialparallel_t serpar);
void readEigenPair(Real& lambda_lo, int& eig_index, LatticeFermion& eigv, const std::string& filename,
                   Wren_serialparallel_t serpar, XMLReader& file_xml);

// Reads a set of the older layout: the eigenvalues in stem.xml, and each vector in a Smew fermion file.
void readEigenSmew(multi1d<Real>& lambda_lo, multi1d<LatticeFermion>& eigv_lo, Real& lambda_hi, int Neig,
                   const std::string& stem);
} // namespace Kestrel
