// What the stochastic measurements share: they read quark lines from solution files, and write a source and a sink
// operator to a file.
#pragma once

#include "meas/inline/output_head.h"
#include "meas/stochastic/quark_solutions.h"

#include <vector>

namespace Kestrel {
struct StochasticParams : InlineParams
{
  struct Prop_t
  {
    using Operator_t = SolutionFiles;

    std::string op_file;
    multi1d<Operator_t> op; // by quark line
  };

  std::string gauge_id;
  Prop_t prop;

  void namedObject(Members& m); // "NamedObject", with gauge_id and prop
};

// Says whether an operator belongs to the source or to the sink of a correlator.
struct OperatorSide
{
  bool source;

  std::string letter() const { return source ? "A" : "B"; }
  std::string word() const { return source ? "source" : "sink"; }
};

// Runs a step. An error in it ends the run with a line that says what was being created.
void whileCreating(const std::string& what, const std::function<void()>& step);

// One run of a measurement that makes hadron operators from noise sources and their solutions. Holds these quark
// fields, and prints how long each phase takes.
class StochasticRun
{
public:
  using Field = LatticeFermion QuarkSourceSolutions_t::QuarkSolution_t::*;
  static constexpr Field sources = &QuarkSourceSolutions_t::QuarkSolution_t::source;
  static constexpr Field solutions = &QuarkSourceSolutions_t::QuarkSolution_t::soln;

  // Reads the quark lines from their solution files and checks them. The run ends unless their number is `lines`.
  StochasticRun(const StochasticParams::Prop_t& files, int lines, XMLWriter& xml_out);

  const QuarkSourceSolutions_t& line(int j) const { return quarks[j]; }
  int j_decay() const { return quarks[0].j_decay; }

  // The sources or the solutions of quark line j. They are handed over, not copied, so each can be taken once.
  std::vector<LatticeFermion> take(int j, Field field);

  // Computes operatorOf(side) for the source and the sink, and writes the records "Source" + name and "Sink" + name.
  // The source's operator is in the file, and out of memory, before the sink's is made.
  template <class OperatorOf>
  void writeOperators(const XMLBufferWriter& file_xml, const std::string& name, OperatorOf operatorOf)
  {
    watch.reset();
    watch.start();
    WrenFileWriter file;
    for (const OperatorSide side : {OperatorSide{true}, OperatorSide{false}}) {
      XMLBufferWriter record_xml;
      multi1d<Complex> data; // on the primary node
      {
        const auto op = operatorOf(side);
        write(record_xml, (side.source ? "Source" : "Sink") + name, op);
        if (Layout::primaryNode()) data = op.serialize();
      }
      report("Operator " + side.letter() + " computed");
      if (side.source) file.open(file_xml, op_file, WRENIO_SINGLEFILE, WRENIO_SERIAL);
      file.write(record_xml, data);
    }
    file.close();
    report("Operators written");
  }

private:
  void report(const std::string& phase);

  const std::string op_file;
  multi1d<QuarkSourceSolutions_t> quarks;
  StopWatch watch;
};

// The base class of a measurement that makes hadron operators from noise sources and their solutions. A derived class
// adds title() and measure(). Params derives from StochasticParams.
template <class Params> class StochasticMeasurement : public InlineMeasurement<Params>
{
protected:
  using InlineMeasurement<Params>::InlineMeasurement;

  virtual const char* title() const = 0;
  virtual void measure(const GaugeField& u, const XMLBufferWriter& gauge_xml, XMLWriter& xml_out) const = 0;

private:
  void func(unsigned long update_no, XMLWriter& xml_out) final
  {
    XMLBufferWriter gauge_xml;
    const GaugeField& u = this->gaugeField(this->params.gauge_id, gauge_xml);
    this->pushGroup(xml_out, update_no);
    WrenIO::cout << this->kindName() << ": " << title() << std::endl;
    writeHead(xml_out, this->params, u, gauge_xml, 1);
    measure(u, gauge_xml, xml_out);
    pop(xml_out);
  }
};
} // namespace Kestrel
