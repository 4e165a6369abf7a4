/*
 * Reads the parameters of the group baryon operator from XML and writes a summary of them. The
 * constructor reads the operator's own settings, while the free read function fills in the
 * propagators, the gauge configuration and the dilution schemes of an existing object. The sizes
 * that depend on the operators come later, from the text file named here.
 */
#include "meas/stochastic/group_baryon_params_w.h"

#include "io/record_version.h"

namespace Kestrel::GroupBaryonOperatorEnv {
void Params::dilution_t::members(Members& m)
{
  m.required("spatial_mask_size", spatial_mask_size);
  m.required("spatial_mask", spatial_mask);
  m.required("spin_mask", spin_mask);
  m.required("color_mask", color_mask);
}

Params::Params(XMLReader& xml, const std::string& path)
{
  XMLReader group(xml, path);
  int version;
  read(group, "Param/Name", name);
  read(group, "Param/version", version);
  WrenIO::cout << name << " Version " << version << std::endl;
  // Checked before the remaining entries are read, since their layout depends on the version.
  if (version != 2) abortUnsupportedVersion(name + ":", version);

  read(group, "Param/LattSize", nrow);
  read(group, "Param/Baryon_type", baryon_type);
  read(group, "Param/SourceSmearing", source_smearing);
  read(group, "Param/SinkSmearing", sink_smearing);
  gaugestuff.link_smearing = readXMLGroup(group, "Param/LinkSmearing", "LinkSmearingType");
  read(group, "Param/InputFileName", input_file_name);
  WrenIO::cout << "Main input file is " << input_file_name << std::endl;
  // Only makes room for the links; the group read next describes the configuration.
  gaugestuff.u.resize(Nd);
  read(group, "Cfg", gaugestuff.cfg);
  // One for each quark of the baryon.
  dilutions.resize(3);
}

void Params::writeXML(XMLWriter& xml, const std::string& path) const
{
  push(xml, path);
  // A constant is enough, as the constructor accepts no other version.
  write(xml, "version", 2);
  write(xml, "nrow", nrow);
  write(xml, "InputFileName", input_file_name);
  // The constructor does not read this or j_decay; ReadTextInput sets both.
  write(xml, "mom2_max", mom2_max);
  write(xml, "j_decay", j_decay);
  pop(xml);
}

// Replaces these three members and leaves the others as they are.
void read(XMLReader& xml, const std::string& path, Params& params)
{
  XMLReader group(xml, path);
  read(group, "Qprops", params.qprop);
  read(group, "Cfg", params.gaugestuff.cfg);
  read(group, "DilutionScheme", params.dilutions);
}

void write(XMLWriter& xml, const std::string& path, const Params& params) { params.writeXML(xml, path); }
} // namespace Kestrel::GroupBaryonOperatorEnv
