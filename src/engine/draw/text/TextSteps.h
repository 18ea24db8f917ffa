#pragma once

#include <unicode/ubrk.h>

/// Tells where characters, words or lines may end. One for each thread and kind, because making one
/// takes long; it must be given its text before every use. Null, with a log line, when ICU has
/// none.
UBreakIterator* TextBreaks(UBreakIteratorType type);
