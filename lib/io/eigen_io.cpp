/*
 * Stores eigenpairs of a fermion operator in numbered files and reads them back, together with the
 * solver parameters that describe them. Each file written by writeEigen() holds the full header,
 * then a record with the eigenvalue and one with the vector, both tagged with the pair's number.
 * readEigen() takes the header from the first file only, and uses the tags to check that the files
 * are in order. The older layout has a reader of its own and brings no such header. Errors end the
 * run instead of reaching the caller.
 */
#include "io/eigen_io.h"

#include "io/readsmewferm_w.h"
#include "io/state_info_io.h"

namespace Kestrel {
namespace {
// Runs step and ends the run if it throws std::string, the type that the XML code here throws.
// Exceptions of other types pass through.
void exitOnError(const char* prefix, const std::function<void()>& step, const char* farewell = "Exiting\n")
{
  try {
    step();
  } catch (const std::string& e) {
    WrenIO::cerr << prefix + e + "\n";
    Wren_error_exit("%s", farewell);
  }
}

// One list of members serves both directions: m is built on a reader or on a writer, and that
// decides whether param is filled or written out.
void ritzMembers(Members m, const std::string& path, RitzParams_t& param)
{
  m.group(path, [&] {
    m.required("Neig", param.Neig);
    param.solverMembers(m);
  });
}

// The tag lets a reader tell which pair a record belongs to. For "eval" and i = 3 it is a group
// "record_eval" with the element eval_num = 3.
template <class T> void writeNumbered(WrenFileWriter& file, const std::string& what, int i, const T& data)
{
  XMLBufferWriter record_xml;
  push(record_xml, "record_" + what);
  write(record_xml, what + "_num", i);
  pop(record_xml);
  write(file, record_xml, data);
}

// Counterpart of writeNumbered(): fills data and returns the number in the tag. The string "what"
// must be the one used for writing, as the path is built from it.
template <class T> int readNumbered(WrenFileReader& file, const std::string& what, T& data)
{
  XMLReader record_xml;
  read(file, record_xml, data);
  int i = 0;
  // The temporary string behind c_str() lives until the whole call has ended, so the prefix is
  // still valid when an error is printed.
  exitOnError(("Caught exception reading " + what + "_num ").c_str(),
              [&] { read(record_xml, "/record_" + what + "/" + what + "_num", i); });
  return i;
}
} // namespace

void RitzParams_t::solverMembers(Members& m)
{
  m.required("RsdR", RsdR);
  m.required("RsdA", RsdA);
  m.required("RsdZero", RsdZero);
  m.required("ProjApsiP", ProjApsiP);
  m.required("Ndummy", Ndummy);
  m.required("GammaFactor", GammaFactor);
  m.required("MaxKS", MaxKS);
  m.required("MaxCG", MaxCG);
  m.required("MinKSIter", MinKSIter);
  m.required("MaxKSIter", MaxKSIter);
  m.required("Nrenorm", Nrenorm);
}

void read(XMLReader& xml, const std::string& path, RitzParams_t& param)
{
  exitOnError("Caught Exception ", [&] { ritzMembers(Members(xml), path, param); });
}

void write(XMLWriter& xml, const std::string& path, const RitzParams_t& param)
{
  // Members takes references it can change, because the same list also reads; the copy keeps param
  // const.
  RitzParams_t copy = param;
  ritzMembers(Members(xml), path, copy);
}

void read(XMLReader& xml, const std::string& path, EigenIO_t& param)
{
  exitOnError("Caught exception ", [&] {
    XMLReader group(xml, path);
    Members(group).required("eigen_file_stem", param.eigen_file_stem);
    read(group, "eigen_volfmt", param.eigen_volfmt);
    // Set before single(), so that the format does not depend on what param held before the call.
    param.eigen_filefmt = EVEC_TYPE_PLOVER;
    Members(group).single("eigen_filefmt", param.eigen_filefmt);
  });
}

void write(XMLWriter& xml, const std::string& path, const EigenIO_t& param)
{
  push(xml, path);
  write(xml, "eigen_filefmt", param.eigen_filefmt);
  write(xml, "eigen_file_stem", param.eigen_file_stem);
  write(xml, "eigen_volfmt", param.eigen_volfmt);
  pop(xml);
}

void read(XMLReader& xml, const std::string& path, KestrelWilsonRitz_t& param)
{
  // The nested read() calls for RitzParams and Eigen end the run themselves; the exitOnError()
  // below deals with what the other steps throw.
  const auto step = [&] {
    XMLReader group(xml, path);
    read(group, "Param/version", param.version);
    param.fermion_action = elementText(group, "Param/FermionAction");
    read(group, "Param/nrow", param.nrow);
    read(group, "Param/rng", param.seed);
    read(group, "RitzParams", param.ritz_params);
    read(group, "Cfg", param.cfg);
    read(group, "Eigen", param.eigen_io);
    param.state_info = readStateInfo(group, "StateInfo");
  };
  exitOnError("Caught exception ", step, "Exiting \n");
}

void write(XMLWriter& xml, const std::string& path, const KestrelWilsonRitz_t& param)
{
  push(xml, path);
  push(xml, "Param");
  write(xml, "version", param.version);
  write(xml, "FermionAction", param.fermion_action);
  write(xml, "nrow", param.nrow);
  write(xml, "rng", param.seed);
  pop(xml);
  write(xml, "RitzParams", param.ritz_params);
  write(xml, "Cfg", param.cfg);
  try {
    // Parsing the text again picks out the element "StateInfo", and text that cannot be parsed
    // ends the run here.
    std::istringstream text(param.state_info);
    XMLReader state(text);
    xml << elementText(state, "/StateInfo");
  } catch (const std::string& e) {
    abortRun("Caught exception : " + e);
  }
  write(xml, "Eigen", param.eigen_io);
  pop(xml);
}

std::string numberedName(const std::string& stem, int i)
{
  // Pads to three digits: 7 gives _007, 42 gives _042 and 123 gives _123. From 1000 on the number
  // just gets longer, so names no longer sort in numerical order.
  return stem + (i < 10 ? "_00" : i < 100 ? "_0" : "_") + std::to_string(i);
}

void writeEigen(const KestrelWilsonRitz_t& header, const multi1d<Real>& lambda_lo,
                const multi1d<LatticeFermion>& eigv_lo, const Real& lambda_hi, Wren_serialparallel_t serpar)
{
  // Binds by position, so these names must follow the order of the members in EigenIO_t.
  const auto& [format, stem, volfmt] = header.eigen_io;
  if (format != EVEC_TYPE_PLOVER) abortRun("Writing Eigenvectors only supported in Plover format");
  const int Neig = header.ritz_params.Neig;
  // The arrays may be longer than Neig; the pairs beyond it are not written.
  if (Neig > std::min(lambda_lo.size(), eigv_lo.size())) abortRun("writeEigen: Neig exceeds the number of eigenpairs");

  XMLBufferWriter file_xml;
  push(file_xml, "WilsonRitzEigen");
  write(file_xml, "InputParams", header);
  write(file_xml, "lambda_hi", lambda_hi);
  // The number of pairs in each file, not in the set; the size of the set is Neig in the header's
  // RitzParams.
  write(file_xml, "Neig_file", 1);
  pop(file_xml);

  for (int i = 0; i < Neig; ++i) {
    WrenIO::cout << "Opening eigenvector file: " << numberedName(stem, i) << std::endl;
    WrenFileWriter file(file_xml, numberedName(stem, i), volfmt, serpar, WRENIO_OPEN);
    // The eigenvalue goes first: readEigenPair() reads the records in this order.
    writeNumbered(file, "eval", i, lambda_lo[i]);
    writeNumbered(file, "evec", i, eigv_lo[i]);
    close(file); // ends the run if a record was not written
  }
}

void readEigenPair(Real& lambda_lo, int& eig_index, LatticeFermion& eigv, const std::string& filename,
                   Wren_serialparallel_t serpar, XMLReader& file_xml)
{
  WrenIO::cout << "Attempting to read from " << filename << std::endl;
  WrenFileReader file(file_xml, filename, serpar);
  eig_index = readNumbered(file, "eval", lambda_lo);
  // Differing tags mean that the value and the vector are not of the same pair.
  if (readNumbered(file, "evec", eigv) != eig_index) Wren_error_exit("Eval num and evec_num are different\n");
  close(file);
}

void readEigen(KestrelWilsonRitz_t& header, multi1d<Real>& lambda_lo, multi1d<LatticeFermion>& eigv_lo, Real& lambda_hi,
               const std::string& stem, int Neig, Wren_serialparallel_t serpar)
{
  // Neig can shrink during the first round, once the header is known. If it is 0 or less at the
  // start, no file is opened and the header and arrays stay as they were.
  for (int i = 0; i < Neig; ++i) {
    Real lambda;
    int index;
    LatticeFermion vector;
    XMLReader file_xml;
    readEigenPair(lambda, index, vector, numberedName(stem, i), serpar, file_xml);

    if (i == 0) {
      exitOnError("Caught Exception reading header: ", [&] { read(file_xml, "/WilsonRitzEigen/InputParams", header); });
      exitOnError("Caught Exception reading lambda_hi: ",
                  [&] { read(file_xml, "/WilsonRitzEigen/lambda_hi", lambda_hi); });
      int& stored = header.ritz_params.Neig;
      if (stored < Neig)
        WrenIO::cout << "Requested " << Neig << " eigenpairs but only " << stored << " were computed. Will only read "
                     << stored << " pairs" << std::endl;
      // The smaller of the two counts becomes the loop's limit, the array size and the header's
      // entry. With 10 requested and 6 stored all three are 6; with 20 stored they are 10. The
      // lower bound turns a negative stored count into 0.
      stored = Neig = std::clamp(stored, 0, Neig);
      lambda_lo.resize(Neig);
      eigv_lo.resize(Neig);
      if (Neig == 0) return;
    }
    // Finds a file whose name does not fit its contents, for example after renaming.
    if (index != i) {
      WrenIO::cerr << "Error: index and eig_index dont match lo = " << i << " eig_index = " << index << std::endl;
      Wren_error_exit("Exiting\n");
    }
    lambda_lo[i] = lambda;
    // vector is a new object in each round, so its contents can be moved out instead of copied.
    eigv_lo[i] = std::move(vector);
  }
}

void readEigenSmew(multi1d<Real>& lambda_lo, multi1d<LatticeFermion>& eigv_lo, Real& lambda_hi, int Neig,
                   const std::string& stem)
{
  WrenIO::cout << "Attempting to open " << stem << ".xml" << std::endl;
  try {
    XMLReader xml(stem + ".xml");
    read(xml, "/Eigenvalues/lambda_lo", lambda_lo);
    read(xml, "/Eigenvalues/lambda_hi", lambda_hi);
  } catch (const std::string& e) {
    abortRun("Caught exception : " + e);
  }
  // Unlike readEigen(), this demands an exact match: a file with more eigenvalues than Neig also
  // ends the run.
  if (Neig != lambda_lo.size())
    abortRun("Mismatch in no of low eigenvalues. Neig = " + std::to_string(Neig) + "but read " +
             std::to_string(lambda_lo.size()));

  eigv_lo.resize(Neig);
  for (int i = 0; i < Neig; ++i) try {
      WrenIO::cout << "Attempting to open " << numberedName(stem, i) << std::endl;
      readSmewFerm(eigv_lo[i], numberedName(stem, i));
    } catch (const std::string& e) {
      abortRun("Caught exception " + e);
    }
}
} // namespace Kestrel
