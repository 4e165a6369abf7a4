// The lattice library: what a program that works on fields includes.
#pragma once

#include "wren_arrays.h"
#include "wren_config.h"
#include "wren_constant_io.h"
#include "wren_flopcount.h"
#include "wren_init.h"
#include "wren_layout.h"
#include "wren_map.h"
#include "wren_random.h"
#include "wren_reductions.h"
#include "wren_shift.h"
#include "wren_stdio.h"
#include "wren_stopwatch.h"
#include "wren_subset.h"
#include "wren_types.h"
#include "wren_util.h"
