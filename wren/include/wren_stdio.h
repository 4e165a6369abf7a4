// The console: output appears once, from the primary node; input reaches every node.
#pragma once

#include "wren_parscalar_specific.h"

#include <istream>
#include <ostream>
#include <string>
#include <type_traits>

namespace Wren {
template <class T>
concept ConsoleNumber = std::is_arithmetic_v<T>; // bool and char too

class StandardOutputStream
{
public:
  // Makes a stream that prints to beforeStart until init() is called, so that errors before start-up are seen.
  constexpr explicit StandardOutputStream(std::ostream& beforeStart) : stream(&beforeStart) {}
  void init(std::ostream& os) { stream = &os; }

  StandardOutputStream& operator<<(const char* text) { return writePrimitive(text); }
  StandardOutputStream& operator<<(const std::string& text) { return writePrimitive(text); }
  template <ConsoleNumber T> StandardOutputStream& operator<<(T x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(double x) { return writeReal(x, 15); }
  StandardOutputStream& operator<<(float x) { return writeReal(x, 7); }

  StandardOutputStream& operator<<(std::ostream& (*manipulator)(std::ostream&)) { return writePrimitive(manipulator); }
  StandardOutputStream& operator<<(std::ios_base& (*manipulator)(std::ios_base&))
  {
    return writePrimitive(manipulator);
  }

  void flush()
  {
    if (Skua_is_primary_node()) stream->flush();
  }

  // Whether the primary node's stream has failed. Collective.
  bool fail() const
  {
    bool failed = stream->fail();
    Internal::broadcast(failed);
    return failed;
  }

private:
  std::ostream* stream;

  template <class T> StandardOutputStream& writePrimitive(const T& x)
  {
    if (Skua_is_primary_node()) *stream << x;
    return *this;
  }

  // Prints a number with this precision, and leaves the precision of later numbers as it was.
  template <class T> StandardOutputStream& writeReal(T x, int precision)
  {
    const std::streamsize before = stream->precision(precision);
    writePrimitive(x);
    stream->precision(before);
    return *this;
  }
};

class StandardInputStream
{
public:
  constexpr explicit StandardInputStream(std::istream& beforeStart) : stream(&beforeStart) {}
  void init(std::istream& is) { stream = &is; }

  // Reads a number on the primary node and gives it to every node. Collective.
  template <ConsoleNumber T> StandardInputStream& operator>>(T& x)
  {
    if (Skua_is_primary_node()) *stream >> x;
    Internal::broadcast(x);
    return *this;
  }
  StandardInputStream& operator>>(std::string& word)
  {
    if (Skua_is_primary_node()) *stream >> word;
    Internal::broadcast_str(word);
    return *this;
  }

  // Whether the primary node's stream has failed. Collective.
  bool fail() const
  {
    bool failed = stream->fail();
    Internal::broadcast(failed);
    return failed;
  }

private:
  std::istream* stream;
};

namespace WrenIO {
extern StandardInputStream cin;
extern StandardOutputStream cout;
extern StandardOutputStream cerr;
} // namespace WrenIO
} // namespace Wren
