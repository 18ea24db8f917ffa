#include "app/Heap.h"

#include <malloc.h>

#include <utility>

#include "engine/Background.h"

Heap::Heap() {
#ifdef __GLIBC__
  // Else large blocks come from the heap too, once the first of them was freed.
  mallopt(M_MMAP_THRESHOLD, 256 << 10);
  // Setting that one keeps this one at 128 KB, and the driver's memory for a frame would go back to
  // the system block by block, which takes longer than drawing it.
  mallopt(M_TRIM_THRESHOLD, 16 << 20);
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
