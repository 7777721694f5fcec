#include "mesh/types.h"
