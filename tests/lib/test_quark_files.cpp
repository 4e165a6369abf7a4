// Files of quark fields, as far as no input file reaches them.
#include "test_frame.h"

#include "ibis/scratch.h"
#include "io/qprop_file.h"
#include "io/readsmewferm_w.h"
#include "io/readsmewqprop_w.h"
#include "io/writesmewqprop_w.h"
#include "meas/inline/io/ibis_write_obj_funcmap.h"
#include "meas/inline/io/object_transfer.h"

namespace {
// The extents all differ, so an exchange of axes would show. They give 4 * 2 * 6 * 8 = 384 sites
// and are written into the block formula of the Smew test below.
struct QuarkFiles : ScratchTest
{
  QuarkFiles() { makeLattice(4, 2, 6, 8); }
};

template <class Field> Field noise()
{
  Field field;
  gaussian(field);
  return field;
}

TEST_F(QuarkFiles, PropagatorWithItsHeader)
{
  const KestrelProp_t header{QUARK_SPIN_TYPE_LOWER, groupOfKind("FermionAction", "FermAct", "WILSON"), false,
                             groupOfKind("InvertParam", "invType", "CG_INVERTER")};
  const auto q = noise<LatticePropagator>();
  writeQprop(EmptyDocument("file"), header, q, path("q"), WRENIO_SINGLEFILE, WRENIO_SERIAL);

  XMLReader file_xml;
  KestrelProp_t found;
  LatticePropagator r;
  readQprop(file_xml, found, r, path("q"), WRENIO_SERIAL);
  // The difference must vanish exactly, so nothing may be rounded to single precision on the way
  // through the file.
  EXPECT_EQ(toDouble(norm2(q - r)), 0);
  EXPECT_EQ(file_xml.count("/file"), 1);
  EXPECT_TRUE(found.quarkSpinType == QUARK_SPIN_TYPE_LOWER && found.fermact.id == "WILSON" && !found.obsvP);

  // The record document is now an empty one instead of a propagator header, so filling a
  // KestrelProp_t from it has to throw.
  writeQprop(EmptyDocument("file"), EmptyDocument("other"), q, path("q"), WRENIO_MULTIFILE, WRENIO_SERIAL);
  EXPECT_THROW(readQprop(file_xml, found, r, path("q"), WRENIO_SERIAL), std::string);
}

TEST_F(QuarkFiles, Fermion)
{
  const auto psi = noise<LatticeFermion>();
  writeFermion(EmptyDocument("file"), EmptyDocument("record"), psi, path("psi"), WRENIO_PARTFILE, WRENIO_SERIAL);
  XMLReader file_xml, record_xml;
  LatticeFermion chi;
  readFermion(file_xml, record_xml, chi, path("psi"), WRENIO_SERIAL);
  EXPECT_EQ(toDouble(norm2(psi - chi)), 0);
  EXPECT_EQ(record_xml.count("/record"), 1);
}

TEST_F(QuarkFiles, StaggeredPropagatorInBothPrecisions)
{
  const auto q = noise<LatticeStaggeredPropagator>();
  // Going to single precision and back leaves just the values that a file written with the ending
  // F can hold.
  const LatticeStaggeredPropagator rounded = LatticeStaggeredPropagatorF(q);
  storeWithDocuments("q", q, EmptyDocument("file"), EmptyDocument("record"));
  ASSERT_TRUE(IbisWriteObjCallMapEnv::registerAll());
  for (const std::string ending : {"F", "", "D"}) {
    IbisWriteObjCallMap::Instance().callFunction("LatticeStaggeredPropagator" + ending, "q", path("q"),
                                                 WRENIO_SINGLEFILE, WRENIO_SERIAL);
    XMLReader file_xml, record_xml;
    LatticeStaggeredPropagator r;
    WrenFileReader(file_xml, path("q"), WRENIO_SERIAL).read(record_xml, r);
    EXPECT_EQ(toDouble(norm2(r - (ending == "F" ? rounded : q))), 0) << ending;
  }
  // The object map is shared by the whole program, so the name is freed for a later store.
  TheNamedObjMap::Instance().erase("q");
}

TEST_F(QuarkFiles, SmewKappa)
{
  LatticePropagator q = noise<LatticePropagator>();
  // 0.125 is a power of two and exact in binary, so the comparison below needs no tolerance.
  writeSmewQprop(q, path("q"), 0.125);
  XMLReader header;
  readSmewQprop(header, q, path("q"));
  EXPECT_EQ(valueAt<double>(std::move(header), "/smew_prop/Kappa"), 0.125);
}

// The numbers 0, 1, 2, ...
void writeCounting(const std::string& file, int count)
{
  BinaryWriter out(file);
  for (int i = 0; i < count; ++i) out << double(i);
  out.finish("test");
}

TEST_F(QuarkFiles, SmewFermionHasEvenSitesFirst)
{
  writeCounting(path("psi"), 24 * Layout::vol() + 1); // what follows the sites is not looked at
  LatticeFermion psi;
  readSmewFerm(psi, path("psi"));
  int wrong = 0;
  Layout::forEachSite([&](int i, const Coords& x) {
    const int parity = (x[0] + x[1] + x[2] + x[3]) % 2;
    // Sites of one parity are two apart along x[0], hence the halving. The site (3,1,0,0) is even
    // and gets block 1 + 2 * 1 = 3; (1,0,0,0) is odd and gets 2 * 2 * 6 * 8 = 192, the first block
    // after the 192 even sites.
    const int block = x[0] / 2 + 2 * (x[1] + 2 * (x[2] + 6 * (x[3] + 8 * parity)));
    for (int s = 0; s < Ns; ++s)
      for (int c = 0; c < Nc; ++c) {
        const RComplex<double> z = psi.elem(i).elem(s).elem(c);
        // A block holds 4 * 3 * 2 = 24 numbers with colour running faster than spin: s = 3, c = 2
        // expects 22 and 23, the last pair.
        wrong += z.real() != 24 * block + 6 * s + 2 * c || z.imag() != z.real() + 1;
      }
  });
  EXPECT_EQ(wrong, 0);
}

FATAL_TEST(QuarkFiles, ShortFermion, "readSmewFerm: error reading file /")
{
  makeLattice(4, 4, 4, 4);
  // One number is missing from the last site: 6143 are there where 256 sites need 6144.
  writeCounting(fatalCaseFile("short"), 24 * Layout::vol() - 1);
  LatticeFermion psi;
  readSmewFerm(psi, fatalCaseFile("short"));
}
FATAL_TEST(QuarkFiles, FullDisk, "file /dev/full")
{
  makeLattice(4, 4, 4, 4);
  // On Linux this device can be opened, but writes to it fail for lack of space, so the error has
  // to be noticed while writing.
  writeQprop(EmptyDocument("f"), EmptyDocument("r"), noise<LatticePropagator>(), "/dev/full", WRENIO_SINGLEFILE,
             WRENIO_SERIAL);
}
} // namespace
