// This node, the machine it belongs to, and what the layer notes about its own run.
#include "Skua_mpi.h"

constinit Skua_machine par_machine;
Skua_geometry machine_geometry;

static const Skua_geometry& checked_geometry(const char* function = __builtin_FUNCTION(), int line = __builtin_LINE())
{
  if (!par_machine.inited) internal_error("Skua system is not initialized.", __FILE__, function, line);
  return machine_geometry;
}

Skua_bool_t Skua_is_initialized() { return par_machine.inited; }
Skua_ictype_t Skua_get_msg_passing_type() { return par_machine.ic_type; }
int Skua_get_number_of_nodes() { return par_machine.num_nodes; }
int Skua_get_node_number() { return par_machine.nodeid; }
Skua_bool_t Skua_is_primary_node() { return par_machine.nodeid == 0; }

// Every node does its own input and output; what is shared goes through the first.
int Skua_io_node(int node) { return node; }
int Skua_master_io_node() { return 0; }

int Skua_get_allocated_number_of_dimensions() { return static_cast<int>(checked_geometry().geom.size()); }
const int* Skua_get_allocated_dimensions() { return checked_geometry().geom.data(); }
const int* Skua_get_allocated_coordinates() { return checked_geometry().coord.data(); }
