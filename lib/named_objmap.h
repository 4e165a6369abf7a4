// The store of named objects: how measurements hand fields to each other.
#pragma once

#include "kestrel.h"
#include "singleton.h"

#include <map>
#include <memory>

namespace Kestrel {
// A stored object with two XML documents: the record XML says how the object was made, and the file XML heads a file
// that the object is written to.
class NamedObjectBase
{
public:
  virtual void setFileXML(XMLReader& xml) = 0;
  virtual void setFileXML(XMLBufferWriter& xml) = 0;
  virtual void setRecordXML(XMLReader& xml) = 0;
  virtual void setRecordXML(XMLBufferWriter& xml) = 0;
  virtual void getFileXML(XMLReader& xml) const = 0;
  virtual void getFileXML(XMLBufferWriter& xml) const = 0;
  virtual void getRecordXML(XMLReader& xml) const = 0;
  virtual void getRecordXML(XMLBufferWriter& xml) const = 0;
  virtual ~NamedObjectBase() = default;
};

template <class T> class NamedObject : public NamedObjectBase
{
public:
  void setFileXML(XMLReader& xml) override { file = textOf(xml); }
  void setFileXML(XMLBufferWriter& xml) override { file = xml.printCurrentContext(); }
  void setRecordXML(XMLReader& xml) override { record = textOf(xml); }
  void setRecordXML(XMLBufferWriter& xml) override { record = xml.printCurrentContext(); }
  void getFileXML(XMLReader& xml) const override { parse(file, xml); }
  void getFileXML(XMLBufferWriter& xml) const override { xml.writeXML(file); }
  void getRecordXML(XMLReader& xml) const override { parse(record, xml); }
  void getRecordXML(XMLBufferWriter& xml) const override { xml.writeXML(record); }

  T& getData() { return data; }
  const T& getData() const { return data; }

private:
  static std::string textOf(XMLReader& xml)
  {
    std::ostringstream text;
    xml.printCurrentContext(text);
    return text.str();
  }
  static void parse(const std::string& text, XMLReader& xml)
  {
    std::istringstream stream(text);
    xml.open(stream);
  }

  T data;
  std::string file;
  std::string record;
};

// Objects of any type by name. An unknown name, or a new one that is taken, throws std::string; an object of another
// type than asked for throws std::bad_cast.
class NamedObjectMap
{
public:
  // Creates an object with default-constructed data: a field has undefined values.
  template <class T> void create(const std::string& id)
  {
    if (exists(id)) throw "NamedObjectMap::create : duplicate id = " + id + "\n";
    objects[id] = std::make_unique<NamedObject<T>>();
  }

  NamedObjectBase& get(const std::string& id) const;
  template <class T> T& getData(const std::string& id) const
  {
    return dynamic_cast<NamedObject<T>&>(get(id)).getData();
  }

  void erase(const std::string& id);
  bool exists(const std::string& id) const { return objects.count(id) > 0; }
  void printIds() const;

private:
  std::map<std::string, std::unique_ptr<NamedObjectBase>> objects;
};

using TheNamedObjMap = SingletonHolder<NamedObjectMap, CreateUsingNew, NoDestroy, SingleThreaded>;

// Gives a stored object the XML `record`, which says how it was made. fileGroup, such as "gauge", names the XML header
// of files that hold the object.
void setObjectXML(const std::string& id, const std::string& fileGroup, XMLBufferWriter& record);

// Stores data as a new named object, with XML that says how they were made. fileGroup, such as "gauge", names the XML
// header of files that hold the object.
template <class T>
void storeObject(const std::string& id, T data, const std::string& fileGroup, XMLBufferWriter& record)
{
  TheNamedObjMap::Instance().create<T>(id);
  TheNamedObjMap::Instance().getData<T>(id) = std::move(data);
  setObjectXML(id, fileGroup, record);
}
} // namespace Kestrel
