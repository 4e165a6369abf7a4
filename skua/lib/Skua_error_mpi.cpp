// What the status codes say, and the report that ends the run on misuse.
#include "Skua_mpi.h"

#include <filesystem>

// Turns status codes into text, and ends the run when the layer is misused. The layer's own codes
// are looked up in this table, while MPI's are passed on to the library. A code is read from a
// handle or, without one, from par_machine, where failed declarations leave theirs. internal_error
// prints through Skua_error and then hands over to Skua_abort, so it does not return.
static const char* const Skua_error_strings[] = {
    "successful",
    "general Skua error",
    "message passing system is not initialized yet",
    "run time environment set up error",
    "machine CPU information retrieval error",
    "node run time information retrieval error",
    "malloc failure",
    "sending memory size is larger than receiving memory size",
    "node hostname retrieval error",
    "initiate underlying service (gm) error",
    "logical topology exists already",
    "channel connection time out",
    "not supported",
    "underlying service (gm) is busy",
    "invalid communication message",
    "invalid function arguments",
    "invalid declared topology",
    "topology neighboring information error",
    "declare memory size exceeeds the maximum allowed size",
    "invalid memory for a message handle",
    "no more gm ports available",
    "remote node number is out of range",
    "channel definition error (send/recv to/from itself)",
    "receiving memory is already used by others",
    "a sending/receiving operation applied in a wrong state",
    "communication time out",
};
// Entry 0 is success and the rest follow the enum from Skua_ERROR on, so a new code needs its text
// at the same place. Skua_NOMEM_ERR, 4102, gives 4102 - 4097 + 1 = 6, "malloc failure".
static_assert(std::size(Skua_error_strings) == Skua_MAX_STATUS - Skua_ERROR + 1);

const char* Skua_error_string(Skua_status_t status)
{
  if (status == Skua_SUCCESS) return Skua_error_strings[0];
  if (status >= Skua_ERROR && status < Skua_MAX_STATUS) return Skua_error_strings[status - Skua_ERROR + 1];

  static char errstr[MPI_MAX_ERROR_STRING < 256 ? 256 : MPI_MAX_ERROR_STRING];
  int length = 0;
  constexpr int last_common_code = 45;
  const bool isFromMPI = (status > 0 && status <= last_common_code) || status > Skua_MAX_STATUS; // MPICH's are large
  // MPI is asked only while it runs; before the start and after the end, its codes are printed as
  // plain numbers.
  if (!isFromMPI || !par_machine.inited || MPI_Error_string(status, errstr, &length) != MPI_SUCCESS)
    std::snprintf(errstr, sizeof errstr, "unknown error code %d", status);
  return errstr;
}

Skua_status_t Skua_get_error_number(Skua_msghandle_t handle)
{
  return handle ? handle->err_code : par_machine.err_code;
}

const char* Skua_get_error_string(Skua_msghandle_t handle) { return Skua_error_string(Skua_get_error_number(handle)); }

void internal_error(const char* message, const char* file, const char* function, int line)
{
  // stem() drops the directories and the extension, which leaves "Skua_grid" of
  // "skua/lib/Skua_grid.cpp".
  Skua_error("In file %s, function %s, line %i:", std::filesystem::path(file).stem().c_str(), function, line);
  Skua_error("%s", message);
  Skua_abort(1);
}
