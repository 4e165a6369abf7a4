/*
 * Turns numbers and truth values into attribute text for the Attribute constructors, independently
 * of the global locale: 0.5 keeps its point, and true becomes a word.
 */
#include "attribute.h"

#include <sstream>

namespace XMLWriterAPI {

template <AttributeValue T> std::string Attribute::format(T value)
{
  if constexpr (std::same_as<T, int>) return std::to_string(value); // the indices of a field: millions, and no stream
  std::ostringstream text;
  text.imbue(std::locale::classic());
  // The stream's default precision applies: 0.123456789 becomes 0.123457.
  text << std::boolalpha << value;
  return text.str();
}

// The header only declares format(), so each AttributeValue type needs an instantiation here.
template std::string Attribute::format(bool);
template std::string Attribute::format(double);
template std::string Attribute::format(float);
template std::string Attribute::format(unsigned short);
template std::string Attribute::format(short);
template std::string Attribute::format(unsigned long);
template std::string Attribute::format(long);
template std::string Attribute::format(unsigned int);
template std::string Attribute::format(int);

} // namespace XMLWriterAPI
