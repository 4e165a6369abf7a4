// A name and value to be written inside an XML tag.
#pragma once

#include <concepts>
#include <list>
#include <string>

namespace XMLWriterAPI {

template <class T>
concept AttributeValue = std::same_as<T, bool> || std::same_as<T, double> || std::same_as<T, float> ||
    std::same_as<T, unsigned short> || std::same_as<T, short> || std::same_as<T, unsigned long> ||
    std::same_as<T, long> || std::same_as<T, unsigned int> || std::same_as<T, int>;

// An attribute of an XML tag. Its name and value are written as they are given: nothing is escaped.
class Attribute
{
public:
  Attribute() = default;
  Attribute(const std::string& name, const std::string& value) : name(name), value(value) {}
  Attribute(const std::string& prefix, const std::string& name, const std::string& value)
      : name(prefix.empty() ? name : prefix + ":" + name), value(value)
  {
  }
  template <AttributeValue T> Attribute(const std::string& name, const T& value) : Attribute(name, format(value)) {}
  template <AttributeValue T>
  Attribute(const std::string& prefix, const std::string& name, const T& value) : Attribute(prefix, name, format(value))
  {
  }

  const std::string& getName() const { return name; }
  const std::string& getValue() const { return value; }
  bool isEmpty() const { return name.empty() || value.empty(); } // such an attribute is not written

private:
  template <AttributeValue T> static std::string format(T value);

  std::string name, value;
};

using AttributeList = std::list<Attribute>;

} // namespace XMLWriterAPI
