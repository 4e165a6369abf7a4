/*
 * Looks up, removes and lists the stored objects, and gives an object its two XML documents, which
 * replace those it had.
 */
#include "named_objmap.h"

namespace Kestrel {
NamedObjectBase& NamedObjectMap::get(const std::string& id) const
{
  const auto found = objects.find(id);
  if (found == objects.end()) throw "NamedObjectMap::get : unknown id = " + id + "\n";
  return *found->second;
}

void NamedObjectMap::erase(const std::string& id)
{
  if (objects.erase(id) == 0) throw "NamedObjectMap::erase : erasing unknown id = " + id + "\n";
}

void NamedObjectMap::printIds() const
{
  WrenIO::cout << "Available Keys are : " << std::endl;
  for (const auto& entry : objects) WrenIO::cout << entry.first << std::endl;
}

void setObjectXML(const std::string& id, const std::string& fileGroup, XMLBufferWriter& record)
{
  // The file header is built here, as an id of 0 inside the group fileGroup; the record is the
  // caller's.
  XMLBufferWriter file;
  push(file, fileGroup);
  write(file, "id", 0);
  pop(file);
  // An unknown id throws here, before either document is set.
  NamedObjectBase& object = TheNamedObjMap::Instance().get(id);
  object.setFileXML(file);
  object.setRecordXML(record);
}
} // namespace Kestrel
