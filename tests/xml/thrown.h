// What a step throws: a string as it is, a C string behind "char: ", and "nothing" when it does not fail.
#pragma once

#include <string>

template <class Step> std::string thrown(Step step)
{
  try {
    step();
  } catch (const std::string& what) {
    return what;
  } catch (const char* what) {
    return std::string("char: ") + what;
  }
  return "nothing";
}
