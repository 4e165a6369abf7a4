// What the readers and writers of stored objects share.
#pragma once

#include "named_objmap.h"

#include <initializer_list>

namespace Kestrel {
// A named object with its XML. Throws std::string for an unknown name, and std::bad_cast if its type is not T.
template <class T, class Document = XMLBufferWriter> struct StoredObject
{
  explicit StoredObject(const std::string& id) : data(TheNamedObjMap::Instance().getData<T>(id))
  {
    TheNamedObjMap::Instance().get(id).getFileXML(file_xml);
    TheNamedObjMap::Instance().get(id).getRecordXML(record_xml);
  }

  const T& data;
  Document file_xml, record_xml;
};

// Puts a new object into the store of named objects, with the XML of its file and its record.
template <class T> void storeWithDocuments(const std::string& id, T data, auto&& file_xml, auto&& record_xml)
{
  NamedObjectMap& store = TheNamedObjMap::Instance();
  store.create<T>(id);
  store.getData<T>(id) = std::move(data);
  store.get(id).setFileXML(file_xml);
  store.get(id).setRecordXML(record_xml);
}

// An XML document of one element with nothing in it.
struct EmptyDocument : XMLBufferWriter
{
  explicit EmptyDocument(const std::string& root)
  {
    push(*this, root);
    pop(*this);
  }
};

// Fills Map with functions that read, write or make objects, one for each type, such as "LatticePropagator". Only the
// first call for a Map counts.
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
