#pragma once

#include <cstddef>

/// How often memory was asked for since the start, on all threads. An idle frame asks for none.
size_t Allocations();
