// A pointer shared by everyone who uses an object; whoever drops the last one deletes it.
#pragma once

#include <memory>
#include <type_traits>

namespace Kestrel {
[[noreturn]] void abortBadCast();

template <class T> class Handle
{
public:
  Handle() = default;
  explicit Handle(T* object) : object(object) {}
  template <class Derived>
  requires std::is_convertible_v<Derived*, T*> Handle(const Handle<Derived>& other) : object(other.object) {}

  T* operator->() const { return object.get(); }
  T& operator*() const { return *object; }
  explicit operator bool() const { return bool(object); }

  // Casts to a handle of the class Derived. Ends the run if the object is not of that class.
  template <class Derived> Handle<Derived> cast() const
  {
    Handle<Derived> result;
    result.object = std::dynamic_pointer_cast<Derived>(object);
    if (!result) abortBadCast();
    return result;
  }

private:
  template <class> friend class Handle;
  std::shared_ptr<T> object;
};
} // namespace Kestrel
