/*
 * Turns a printf-like pattern into file names, one for each momentum. blockFileName() copies plain
 * text and reads each conversion into a Conversion, which formats one sign or one absolute value.
 * blockFileNames() calls it for the whole list of momenta and refuses repeated names, since two
 * momenta would then share a file.
 */
#include "meas/inline/hadron/block_file_names.h"

#include <cstdio>
#include <cstdlib>
#include <set>
#include <string_view>

namespace Kestrel {
namespace {
// Removes the leading characters that are among these, and returns them.
std::string take(std::string_view& text, std::string_view these, std::size_t most = std::string::npos)
{
  // If all characters match, find_first_not_of() gives npos, and substr() cuts that to the end of
  // the text.
  const std::string taken(text.substr(0, std::min(text.find_first_not_of(these), most)));
  text.remove_prefix(taken.size());
  return taken;
}

struct Conversion
{
  std::string flags, width, precision, type;

  // From the text after a per cent sign. No path is longer than four digits can say.
  explicit Conversion(std::string_view& text)
  {
    const auto number = [&text] { return take(text, "0123456789", 4); };
    flags = take(text, "-+ #0");
    width = number();
    precision = take(text, ".", 1);
    if (!precision.empty()) precision += number();
    type = take(text, "cdi", 1);
  }

  // Leaves out what means nothing for the type, and printf does not define.
  std::string operator()(int value) const
  {
    std::string format = "%";
    for (const char flag : flags)
      if (type == "c" ? flag == '-' : flag != '#') format += flag;
    format += width + (type == "c" ? "" : precision) + type;
    // The first call only measures the length. The second may write its final null onto the
    // string's own terminator, hence size() + 1.
    std::string text(std::snprintf(nullptr, 0, format.c_str(), value), ' ');
    std::snprintf(text.data(), text.size() + 1, format.c_str(), value);
    return text;
  }
};
} // namespace

std::string blockFileName(const std::string& pattern, const multi1d<int>& q)
{
  std::string name;
  int used = 0;
  for (std::string_view rest = pattern; !rest.empty();) {
    const char c = rest.front();
    rest.remove_prefix(1);
    // A doubled per cent sign gives a single one.
    if (c != '%' || !take(rest, "%", 1).empty()) {
      name += c;
      continue;
    }
    const Conversion convert(rest);
    const bool sign = used % 2 == 0;
    if (used == 2 * q.size() || convert.type.empty() || (convert.type == "c") != sign)
      throw "BBFileNamePattern may hold only the conversions %c %d %c %d %c %d, in this order: " + pattern;
    // Two conversions share a component, counted from the last: for three components, used = 0 and
    // 1 give q[2], 2 and 3 give q[1], 4 and 5 give q[0].
    const int component = q[q.size() - 1 - used++ / 2];
    name += convert(!sign ? std::abs(component) : component < 0 ? '-' : '+');
  }
  return name;
}

multi2d<std::string> blockFileNames(const std::string& pattern, const SftMom& phases)
{
  multi2d<std::string> names(1, phases.numMomenta());
  std::set<std::string> taken;
  for (int k = 0; k < phases.numMomenta(); ++k) {
    const std::string name = blockFileName(pattern, phases.momentum(k));
    // A pattern with too few conversions passes blockFileName() but fails here once two momenta
    // differ only in an unnamed component.
    if (!taken.insert(name).second) throw "BBFileNamePattern " + pattern + " gives two momenta the name " + name;
    names[0][k] = name;
  }
  return names;
}
} // namespace Kestrel
