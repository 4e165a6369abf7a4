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

// Destroyed when the program exits; a use after that is a mistake.
struct DefaultLifetime
{
  static void scheduleDestruction(void (*destroy)()) { std::atexit(destroy); }
  static void onDeadReference() { throw std::logic_error("Dead Reference Detected"); }
};

// Tell two singletons of one type apart.
struct DefaultLifetime1 : DefaultLifetime
{
};
struct DefaultLifetime2 : DefaultLifetime
{
};

// Lives as long as the process.
struct NoDestroy
{
  static void scheduleDestruction(void (*)()) {}
  static void onDeadReference() {}
};

struct SingleThreaded
{
};

// Its pointer is set before any code runs, so static initialisers may use it in whatever order they come.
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
