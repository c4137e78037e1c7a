// Counts this program's allocations as well.
#include "bench/Runtime/Allocations.cpp"
