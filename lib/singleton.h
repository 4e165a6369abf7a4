// The one object of its kind in the program, made when it is first used.
#pragma once

#include <cassert>
#include <cstdlib>
#include <stdexcept>
#include <utility>

namespace Kestrel {
struct CreateUsingNew
{
  template <class T> static T* create() { return new T; }
  template <class T> static void destroy(T* object) { delete object; }
};

// A singleton with this policy is destroyed when the program exits. A use after that throws std::logic_error.
struct DefaultLifetime
{
  static void scheduleDestruction(void (*destroy)()) { std::atexit(destroy); }
  static void onDeadReference() { throw std::logic_error("Dead Reference Detected"); }
};

// Allows a second singleton of the same class, since SingletonHolder makes one for each policy. It is destroyed when
// the program exits.
struct DefaultLifetime1 : DefaultLifetime
{
};
struct DefaultLifetime2 : DefaultLifetime
{
};

// A singleton with this policy lives as long as the process.
struct NoDestroy
{
  static void scheduleDestruction(void (*)()) {}
  static void onDeadReference() {}
};

struct SingleThreaded
{
};

// Holds the program's one object of type T, which is made when it is first used. Static initialisers may use it too,
// whatever order they run in.
template <class T, class CreationPolicy = CreateUsingNew, class LifetimePolicy = DefaultLifetime,
          class ThreadingModel = SingleThreaded>
class SingletonHolder
{
public:
  SingletonHolder() = delete;

  static T& Instance()
  {
    if (!instance) MakeInstance();
    return *instance;
  }

  static void DestroySingleton()
  {
    assert(!destroyed);
    CreationPolicy::destroy(std::exchange(instance, nullptr));
    destroyed = true;
  }

private:
  static void MakeInstance()
  {
    if (destroyed) LifetimePolicy::onDeadReference();
    destroyed = false;
    instance = CreationPolicy::template create<T>();
    LifetimePolicy::scheduleDestruction(DestroySingleton);
  }

  static inline constinit T* instance = nullptr;
  static inline constinit bool destroyed = false;
};
} // namespace Kestrel
