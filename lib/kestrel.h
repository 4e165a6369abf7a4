// The measurement program: what a source outside its library includes.
#pragma once

#include "wren.h"
