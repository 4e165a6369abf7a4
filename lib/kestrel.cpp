#include "kestrel.h"
