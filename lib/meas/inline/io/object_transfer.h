// What the readers and writers of stored objects share.
#pragma once

#include "named_objmap.h"

#include <initializer_list>

namespace Kestrel {
// An object of the store as it goes to a file. Failures are those of the store.
template <class T> struct StoredObject
{
  explicit StoredObject(const std::string& id) : data(TheNamedObjMap::Instance().getData<T>(id))
  {
    TheNamedObjMap::Instance().get(id).getFileXML(file_xml);
    TheNamedObjMap::Instance().get(id).getRecordXML(record_xml);
  }

  const T& data;
  XMLBufferWriter file_xml, record_xml;
};

// A new object as it came from a file; the documents are readers or buffers.
template <class T> void storeWithDocuments(const std::string& id, T data, auto&& file_xml, auto&& record_xml)
{
  NamedObjectMap& store = TheNamedObjMap::Instance();
  store.create<T>(id);
  store.getData<T>(id) = std::move(data);
  store.get(id).setFileXML(file_xml);
  store.get(id).setRecordXML(record_xml);
}

// A document of one element with nothing in it.
struct EmptyDocument : XMLBufferWriter
{
  explicit EmptyDocument(const std::string& root)
  {
    push(*this, root);
    pop(*this);
  }
};

// The first call fills a function map and says whether each name was free; later calls do nothing.
template <class Map>
bool registerTypes(
    std::initializer_list<std::pair<const char*, typename std::remove_reference_t<decltype(Map::Instance())>::Function>>
        types)
{
  static bool registered = false;
  if (std::exchange(registered, true)) return true;
  bool success = true;
  for (const auto& [name, function] : types) success &= Map::Instance().registerFunction(name, function);
  return success;
}
} // namespace Kestrel
