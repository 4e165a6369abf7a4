/*
 * Stores Complex and Seed values as an element with the parts below it. Reading appends the part's
 * name to the caller's path, and a part of a Complex that cannot be read is reported with both
 * paths.
 */
#include "wren_xmlio_fields.h"

namespace Wren {

namespace {

void readPart(XMLReader& xml, const std::string& path, double& value, const std::string& part, const char* failure)
{
  try {
    read(xml, part, value);
  } catch (const std::string&) {
    throw "XPath Query: " + path + failure + part;
  }
}

} // namespace

void read(XMLReader& xml, const std::string& path, Complex& z)
{
  // A reference to the innermost number, so the two reads below store straight into z.
  RComplex<double>& value = z.elem().elem().elem();
  readPart(xml, path, value.real(), path + "/re",
           " Error: Failed to match real part of RComplex Object with self constructed path: ");
  readPart(xml, path, value.imag(), path + "/im",
           " Error:Failed to match imaginary part of RComplex Object with self constructed path: ");
}

void write(XMLWriter& xml, const std::string& name, const Complex& z)
{
  xml.openTag(name);
  xml << z.elem();
  xml.closeTag();
}

void read(XMLReader& xml, const std::string& path, Seed& seed)
{
  multi1d<RScalar<int>> limbs;
  read(xml, path + "/Seed", limbs);
  // Fewer than four limbs are refused; from a longer list the first four are taken.
  if (limbs.size() < 4) throw "A Seed has four limbs, " + path + "/Seed has " + std::to_string(limbs.size()) + "\n";
  for (int i = 0; i < 4; ++i) seed.elem().elem().elem(i) = limbs[i];
}

void write(XMLWriter& xml, const std::string& name, const Seed& seed)
{
  multi1d<RScalar<int>> limbs(4);
  for (int i = 0; i < 4; ++i) limbs[i] = seed.elem().elem().elem(i);
  // The outer element makes this readable again: under the name rng the limbs stand at rng/Seed.
  xml.openTag(name);
  write(xml, "Seed", limbs);
  xml.closeTag();
}

} // namespace Wren
