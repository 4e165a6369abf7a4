// One run: a gauge field, and the measurements on it that the input file lists.
#include "init/gauge_startup.h"
#include "init/kestrel_init.h"
#include "init/run_input.h"
#include "meas/glue/mesplq.h"
#include "meas/inline/inline_aggregate.h"
#include "meas/inline/io/default_gauge_field.h"
#include "util/info/proginfo.h"

#include <cstdlib>
#include <typeinfo>

using namespace Kestrel;

namespace {
bool linkageHack() { return InlineAggregateEnv::registerAll(); }

// Any error in these steps ends the run on every process.
template <class Steps> auto endOnError(const std::string& caughtString, const char* caughtUnknown, Steps steps)
{
  const auto fail = [](const std::string& message) { abortRun(message); };
  try {
    return steps();
  } catch (const std::bad_cast&) {
    fail("KESTREL: caught cast error");
  } catch (const std::string& e) {
    fail(caughtString + e);
  } catch (const std::exception& e) { // may be this process's alone, like a lack of memory
    Wren_error_exit_console(("KESTREL: Caught standard library exception: " + std::string(e.what())).c_str());
  } catch (...) {
    fail(caughtUnknown);
  }
  std::abort(); // not reached
}

void run()
{
  StopWatch total, watch;
  total.start();

  XMLReader xml_in;
  const Inline_input_t input =
      endOnError("KESTREL: Caught Exception reading XML: ", "KESTREL: caught generic exception reading XML", [&] {
        Inline_input_t input;
        xml_in.open(getXMLInputFileName());
        read(xml_in, "/kestrel", input);
        return input;
      });

  endOnError("KESTREL: Caught Exception: ", "KESTREL: caught generic exception during measurement", [&] {
    reserveRunFiles();
    Layout::setLattSize(input.param.nrow);
    Layout::create();
    RNG::setrn(input.rng_seed);

    GaugeField u(Nd);
    XMLReader gauge_file_xml, gauge_xml;
    WrenIO::cout << "Attempt to read gauge field" << std::endl;
    watch.start();
    gaugeStartup(gauge_file_xml, gauge_xml, u, input.cfg);
    watch.stop();
    WrenIO::cout << "Gauge field successfully read: time= " << watch.getTimeInSeconds() << " secs" << std::endl;

    // All are made before the first one works, and before the output takes the place of an older file: a mistake in the
    // last one shows at once, and costs nothing.
    const auto measurements = readMeasurements(input.param);
    WrenIO::cout << "There are " << measurements.size() << " measurements " << std::endl;

    XMLFileWriter& xml_out = getXMLOutputInstance();
    push(xml_out, "kestrel");
    write(xml_out, "Input", xml_in);
    proginfo(xml_out);
    write(xml_out, "RNG", input.rng_seed);
    XMLBufferWriter config_xml;
    if (gauge_xml.is_open()) config_xml << gauge_xml; // some files say nothing about themselves
    write(xml_out, "Config_info", config_xml);
    MesPlq(xml_out, "Observables", u);
    InlineDefaultGaugeField::reset();
    InlineDefaultGaugeField::set(std::move(u), config_xml);

    push(xml_out, "InlineObservables");
    WrenIO::cout << "Doing " << measurements.size() << " measurements" << std::endl;
    watch.reset();
    watch.start();
    for (int i = 0; i < measurements.size(); ++i) {
      xml_out.flush(); // a full disk ends the run before the next measurement
      WrenIO::cout << "Doing elem[" << i + 1 << "]" << std::endl;
      push(xml_out, "elem");
      (*measurements[i])(0, xml_out);
      pop(xml_out);
    }
    watch.stop();
    WrenIO::cout << "KESTREL measurements: time= " << watch.getTimeInSeconds() << " secs" << std::endl;
    pop(xml_out);
    InlineDefaultGaugeField::reset();
    pop(xml_out);
    xml_out.close(); // which fails where the disk was full: before success is announced
  });

  total.stop();
  WrenIO::cout << "KESTREL: total time = " << total.getTimeInSeconds() << " secs" << std::endl;
  WrenIO::cout << "KESTREL: ran successfully" << std::endl;
}
} // namespace

int main(int argc, char** argv)
{
  initialize(&argc, &argv);
  WrenIO::cout << "Linkage = " << linkageHack() << std::endl;
  run();
  finalize();
  std::exit(0);
}
