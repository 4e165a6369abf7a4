// Prints every name that the program registers.
#include "functiontable.h"
#include "kestrel.h"
#include "meas/inline/inline_aggregate.h"

int main(int argc, char** argv)
{
  Wren::Wren_initialize(&argc, &argv);
  Kestrel::InlineAggregateEnv::registerAll();
  for (const std::string& name : Kestrel::registeredNames()) Wren::WrenIO::cout << "name " << name << "\n";
  Wren::Wren_finalize();
}
