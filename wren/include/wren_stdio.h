// The console: output appears once, from the primary node; input reaches every node.
#pragma once

#include <istream>
#include <ostream>
#include <string>

namespace Wren {
class StandardOutputStream
{
public:
  // Until init() the stream prints to this one: errors before start-up are seen.
  constexpr explicit StandardOutputStream(std::ostream& beforeStart) : stream(&beforeStart) {}
  void init(std::ostream& os) { stream = &os; }

  StandardOutputStream& operator<<(const char* text) { return writePrimitive(text); }
  StandardOutputStream& operator<<(const std::string& text) { return writePrimitive(text); }
  StandardOutputStream& operator<<(char x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(bool x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(short x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(unsigned short x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(int x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(unsigned int x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(long x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(unsigned long x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(long long x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(unsigned long long x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(long double x) { return writePrimitive(x); }
  StandardOutputStream& operator<<(std::ostream& (*manipulator)(std::ostream&)) { return writePrimitive(manipulator); }
  StandardOutputStream& operator<<(std::ios_base& (*manipulator)(std::ios_base&))
  {
    return writePrimitive(manipulator);
  }

  // With 15 and 7 significant digits.
  StandardOutputStream& operator<<(double x);
  StandardOutputStream& operator<<(float x);

  void flush();
  // Whether the primary node's stream has failed. Collective.
  bool fail();

private:
  std::ostream* stream;

  template <class T> StandardOutputStream& writePrimitive(const T& x);
  template <class T> StandardOutputStream& writeReal(T x, int precision);
};

class StandardInputStream
{
public:
  constexpr explicit StandardInputStream(std::istream& beforeStart) : stream(&beforeStart) {}
  void init(std::istream& is) { stream = &is; }

  // The primary node reads, every node returns with its value. Collective.
  StandardInputStream& operator>>(std::string& word);
  StandardInputStream& operator>>(char& x) { return readPrimitive(x); }
  StandardInputStream& operator>>(bool& x) { return readPrimitive(x); }
  StandardInputStream& operator>>(short& x) { return readPrimitive(x); }
  StandardInputStream& operator>>(unsigned short& x) { return readPrimitive(x); }
  StandardInputStream& operator>>(int& x) { return readPrimitive(x); }
  StandardInputStream& operator>>(unsigned int& x) { return readPrimitive(x); }
  StandardInputStream& operator>>(long& x) { return readPrimitive(x); }
  StandardInputStream& operator>>(unsigned long& x) { return readPrimitive(x); }
  StandardInputStream& operator>>(float& x) { return readPrimitive(x); }
  StandardInputStream& operator>>(double& x) { return readPrimitive(x); }
  StandardInputStream& operator>>(long double& x) { return readPrimitive(x); }

  // Whether the primary node's stream has failed. Collective.
  bool fail();

private:
  std::istream* stream;

  template <class T> StandardInputStream& readPrimitive(T& x);
};

namespace WrenIO {
extern StandardInputStream cin;
extern StandardOutputStream cout;
extern StandardOutputStream cerr;
} // namespace WrenIO
} // namespace Wren
