// Status codes of the record library, how all nodes come to share one, and how much the library says.
#pragma once

enum Ibis_Status {
  Ibis_SUCCESS = 0,
  Ibis_EOF = -1,
  Ibis_ERR_BAD_WRITE_BYTES = -2,
  Ibis_ERR_OPEN_READ = -3,
  Ibis_ERR_OPEN_WRITE = -4,
  Ibis_ERR_BAD_READ_BYTES = -5,
  Ibis_ERR_ALLOC = -6,
  Ibis_ERR_CLOSE = -7,
  Ibis_ERR_READ_STATE = -8,
  Ibis_ERR_BAD_SITELIST = -9,
  Ibis_ERR_FILE_XML = -10,
  Ibis_ERR_PRIVATE_REC_INFO = -11,
  Ibis_BAD_XML = -12,
  Ibis_BAD_ARG = -13,
  Ibis_CHECKSUM_MISMATCH = -14,
  Ibis_ERR_FILE_INFO = -15,
  Ibis_ERR_REC_INFO = -16,
  Ibis_ERR_CHECKSUM_INFO = -17,
  Ibis_ERR_SKIP = -18,
  Ibis_ERR_SET_POINTER = -23,
};

// Returns the lowest status of all nodes to every node, so that what fails on one fails on all. Collective.
int Ibis_share_status(int status);

int Ibis_verbose(int level); // returns the previous level, 0 at first
int Ibis_verbosity();
