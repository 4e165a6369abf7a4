// What the tests of smearings, sources and sinks share: groups as text, and gauge transformations.
#pragma once

#include "support/fatal_cases.h"
#include "test_gauge.h"

#include "io/xml_group_reader.h"

#include <sstream>

// <name>the values, with nothing between them</name>
template <class... Values> std::string tag(const std::string& name, const Values&... values)
{
  std::ostringstream text;
  text << "<" << name << ">";
  (text << ... << values) << "</" << name << ">";
  return text.str();
}

// An object of a kind, from the elements of its group.
template <class ObjectFactory, class... Arguments>
auto make(const std::string& kind, const std::string& elements, const Arguments&... arguments)
{
  return std::unique_ptr<std::remove_pointer_t<decltype(createFromGroup<ObjectFactory>({}, arguments...))>>(
      createFromGroup<ObjectFactory>({tag("Group", elements), kind, "/Group"}, arguments...));
}

template <class T> T randomField()
{
  T field;
  gaussian(field);
  return field;
}

inline GaugeField unitGauge()
{
  GaugeField u(Nd);
  for (LatticeColorMatrix& link : u) link = 1.0;
  return u;
}

inline GaugeField transformed(const GaugeField& u, const LatticeColorMatrix& g)
{
  GaugeField v(Nd);
  for (int mu = 0; mu < Nd; ++mu) v[mu] = g * u[mu] * adj(shift(g, FORWARD, mu));
  return v;
}

// The same text on every process, without white space between the tags.
inline std::string withoutIndents(const XMLBufferWriter& out)
{
  std::string text;
  for (const char c : out.printCurrentContext())
    if (!std::isspace(c) || (!text.empty() && text.back() != '>')) text += c;
  Wren::Internal::broadcast_str(text);
  return text;
}

// What a record writes of the elements that it has read.
template <class Params> std::string echoOf(const std::string& elements)
{
  std::istringstream text(tag("Group", elements));
  XMLReader in(text);
  XMLBufferWriter out;
  Params(in, "/Group").writeXML(out, "Group");
  return withoutIndents(out);
}
