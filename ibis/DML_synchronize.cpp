/*
 * Brings a record reader or writer on every node to the state of the master's. The state is copied
 * out, overwritten by a broadcast and set again on the other nodes. Since the broadcast is
 * collective, all nodes have to make the same call.
 */
#include "DML.h"
#include "DML_route.h"

// Every node gets a copy of its own, for the room; the master's replaces it.
template <class Record>
static int adoptMaster(Record* record, const DML_Layout* layout, void (*get)(Record*, void**, std::size_t*),
                       int (*set)(Record*, const void*), void (*destroy)(void*))
{
  void* copy;
  std::size_t size;
  get(record, &copy, &size);
  DML_broadcast_bytes(copy, size, layout->this_node, layout->master_io_node);
  if (layout->this_node != layout->master_io_node) set(record, copy);
  // The copy can go only after the state has been set from it.
  destroy(copy);
  return 0;
}

int DML_synchronize_out(LRL_RecordWriter* record, const DML_Layout* layout)
{
  return adoptMaster(record, layout, LRL_get_writer_state, LRL_set_writer_state, LRL_destroy_writer_state_copy);
}

int DML_synchronize_in(LRL_RecordReader* record, const DML_Layout* layout)
{
  return adoptMaster(record, layout, LRL_get_reader_state, LRL_set_reader_state, LRL_destroy_reader_state_copy);
}
