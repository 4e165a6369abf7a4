// An optional member that counts as absent when an input has it more than once.
#pragma once

#include "io/members.h"

namespace Kestrel {
template <class T> void ifSingle(Members& m, const std::string& name, T& value)
{
  m.optional(m.reading() ? name + "[last()=1]" : name, value);
}
} // namespace Kestrel
