// write_links INPUT.xml FILE: the links that a run of this input starts from, as doubles; x runs fastest, then
// direction, row and column. On one process.
#include "init/gauge_startup.h"
#include "init/run_input.h"

#include <fstream>

using namespace Kestrel;

int main(int argc, char** argv)
{
  Wren_initialize(&argc, &argv);
  const std::string filename = argv[1];
  XMLReader xml(filename), file_xml, gauge_xml;
  Inline_input_t input;
  read(xml, "/kestrel", input);
  Layout::setLattSize(input.param.nrow);
  Layout::create();
  RNG::setrn(input.rng_seed);
  GaugeField u(Nd);
  gaugeStartup(file_xml, gauge_xml, u, input.cfg);

  std::ofstream file(argv[2], std::ios::binary);
  for (int site = 0; site < Layout::vol(); ++site)
    for (const LatticeColorMatrix& link : u)
      file.write(reinterpret_cast<const char*>(&link.elem(Layout::linearSiteIndex(site))),
                 sizeof(ColorMatrixOf<double>));
  file.close();
  const bool written = file.good();
  Wren_finalize();
  return written ? 0 : 1;
}
