// The keywords that stand for the values of an enumeration in XML.
#pragma once

#include "kestrel.h"
#include "singleton.h"

#include <initializer_list>
#include <map>

namespace Kestrel {
namespace Internal {
[[noreturn]] void abortDuplicate(const char* direction, int value, const std::string& keyword);
[[noreturn]] void abortNoValue(const std::string& type, const std::string& keyword, const std::string& path,
                               const std::map<int, std::string>& allowed);
[[noreturn]] void abortNoKeyword(const std::string& type, int value, const std::map<int, std::string>& allowed);
std::string readKeyword(XMLReader& xml, const std::string& path);
void writeKeyword(XMLWriter& xml, const std::string& path, const std::string& keyword);
} // namespace Internal

template <class E> class EnumTypeMap
{
public:
  struct EnumLookupException
  {
    std::string keyword; // the one that has no value
  };
  struct StringLookupException
  {
    E value; // the one that has no keyword
  };

  // Adds the keyword that stands for a value in XML. If either is already there, the run ends.
  bool registerPair(const std::string& keyword, E value)
  {
    if (!keywords.emplace(value, keyword).second) Internal::abortDuplicate("Enum-String", value, keyword);
    if (!values.emplace(keyword, value).second) Internal::abortDuplicate("String-Enum", value, keyword);
    return true;
  }

  E valueOf(const std::string& keyword) const
  {
    const auto found = values.find(keyword);
    if (found == values.end()) throw EnumLookupException{keyword};
    return found->second;
  }

  const std::string& stringOf(E value) const
  {
    const auto found = keywords.find(value);
    if (found == keywords.end()) throw StringLookupException{value};
    return found->second;
  }

  const std::map<int, std::string>& allowed() const { return keywords; }

private:
  std::map<int, std::string> keywords;
  std::map<std::string, E> values;
};

template <class E> using TheEnumTypeMap = SingletonHolder<EnumTypeMap<E>>;

// Fills the map of an enumeration with keywords and their values.
template <class E> bool registerPairs(std::initializer_list<std::pair<const char*, E>> pairs)
{
  for (const auto& [keyword, value] : pairs) TheEnumTypeMap<E>::Instance().registerPair(keyword, value);
  return true;
}

template <class E> void readEnum(XMLReader& xml, const std::string& path, E& value, const std::string& type)
{
  const auto& map = TheEnumTypeMap<E>::Instance();
  const std::string keyword = Internal::readKeyword(xml, path);
  try {
    value = map.valueOf(keyword);
  } catch (const typename EnumTypeMap<E>::EnumLookupException&) {
    Internal::abortNoValue(type, keyword, path, map.allowed());
  }
}

template <class E> void writeEnum(XMLWriter& xml, const std::string& path, E value, const std::string& type)
{
  const auto& map = TheEnumTypeMap<E>::Instance();
  try {
    Internal::writeKeyword(xml, path, map.stringOf(value));
  } catch (const typename EnumTypeMap<E>::StringLookupException&) {
    Internal::abortNoKeyword(type, value, map.allowed());
  }
}
} // namespace Kestrel
