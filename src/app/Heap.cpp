#include "app/Heap.h"

#include <malloc.h>

#include <utility>

#include "engine/Background.h"

Heap::Heap() {
#ifdef __GLIBC__
  // Otherwise large blocks come from the heap too, once the first of them was freed.
  mallopt(M_MMAP_THRESHOLD, 256 << 10);
  // Setting that one keeps this one at 128 KB, and the driver's memory for a frame would go back to
  // the system block by block, which takes longer than drawing it.
  mallopt(M_TRIM_THRESHOLD, 16 << 20);
  // Memory comes from the system in steps that are worth the way. By itself each thread but the
  // first has a heap of its own, which grows by 4 KB: while pictures and templates are read, that
  // takes longer than reading them.
  mallopt(M_ARENA_MAX, 1);
  mallopt(M_TOP_PAD, 4 << 20);
#endif
}

void Heap::Follow(bool isLoading) {
  if (!std::exchange(_wasLoading, isLoading) || isLoading) return;
#ifdef __GLIBC__
  // It takes about as long as a frame, and locks one thread's heap at a time.
  Background::JobBegins();
  _trimming = std::async(std::launch::async, [] {
    malloc_trim(0);
    Background::JobEnds();
  });
#endif
}
