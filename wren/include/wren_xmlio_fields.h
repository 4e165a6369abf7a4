// How site constants stand in XML, and how whole lattice fields are written.
#pragma once

#include "DML_route.h"
#include "wren_types.h"
#include "wren_xmlio.h"

namespace Wren {

// --- Constants that hold one number are written, alone and in lists, as that number ---

template <Primitive T> T& numberIn(OScalar<RealSite<T>>& x) { return x.elem().elem().elem().elem(); }

template <Primitive T> void read(XMLReader& xml, const std::string& path, OScalar<RealSite<T>>& x)
{
  read(xml, path, numberIn(x));
}
template <Primitive T> void write(XMLWriter& xml, const std::string& name, const OScalar<RealSite<T>>& x)
{
  write(xml, name, x.elem().elem().elem().elem());
}

// --- A complex number has the elements "re" and "im" ---

template <class T> XMLWriter& operator<<(XMLWriter& xml, const RComplex<T>& z)
{
  write(xml, "re", z.real());
  write(xml, "im", z.imag());
  return xml;
}

void read(XMLReader& xml, const std::string& path, Complex& z);
void write(XMLWriter& xml, const std::string& name, const Complex& z);

// --- A seed has an element "Seed" with one "elem" a limb ---

void read(XMLReader& xml, const std::string& path, Seed& seed);
void write(XMLWriter& xml, const std::string& name, const Seed& seed);

inline void read(XMLReader& xml, const std::string& path, RScalar<int>& x) { read(xml, path, x.elem()); }
inline void write(XMLWriter& xml, const std::string& name, const RScalar<int>& x) { write(xml, name, x.elem()); }

// Computes an expression of site-independent constants and writes its value as an XML element.
template <class Tree, class T> void write(XMLWriter& xml, const std::string& name, const WrenExpr<Tree, OScalar<T>>& x)
{
  write(xml, name, OScalar<T>(x));
}

// --- The value at one site: a "Matrix" or a "Vector" of "elem" for each level that has indices ---

template <class T> XMLWriter& operator<<(XMLWriter& xml, const PScalar<T>& a) { return xml << a.elem(); }

template <class T, int N, template <class, int> class C>
XMLWriter& operator<<(XMLWriter& xml, const PVector<T, N, C>& a)
{
  xml.openTag("Vector");
  for (int row = 0; row < N; ++row) {
    xml.openTag("elem", {{"row", row}});
    xml << a.elem(row);
    xml.closeTag();
  }
  xml.closeTag();
  return xml;
}

template <class T, int N, template <class, int> class C>
XMLWriter& operator<<(XMLWriter& xml, const PMatrix<T, N, C>& a)
{
  xml.openTag("Matrix");
  for (int row = 0; row < N; ++row)
    for (int col = 0; col < N; ++col) {
      xml.openTag("elem", {{"row", row}, {"col", col}});
      xml << a.elem(row, col);
      xml.closeTag();
    }
  xml.closeTag();
  return xml;
}

// --- A field: one "elem" a site, the first coordinate running fastest. Collective; one site travels at a time ---

template <class T> XMLWriter& operator<<(XMLWriter& xml, const OLattice<T>& field)
{
  xml.openTag("OLattice");
  Coords x{};
  for (int site = 0; site < Layout::vol(); ++site) {
    const int node = Layout::nodeNumber(x);
    T value;
    if (Layout::nodeNumber() == node) value = field.elem(Layout::linearSiteIndex(x));
    if (node != 0) DML_route_bytes(&value, sizeof value, node, 0);
    if (Layout::primaryNode()) {
      xml.holdFlush();
      xml.openTag("elem", {{"site", site}});
      xml << value;
      xml.closeTag();
      xml.releaseFlush();
    }
    for (int mu = 0; mu < Nd && ++x[mu] == Layout::lattSize()[mu]; ++mu) x[mu] = 0;
  }
  xml.closeTag();
  return xml;
}

} // namespace Wren
