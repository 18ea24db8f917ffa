#include "app/Heap.h"

#include <malloc.h>

#include <utility>

#include "engine/Background.h"

Heap::Heap() {
#ifdef __GLIBC__
  // Else large blocks come from the heap too, once the first of them was freed.
  mallopt(M_MMAP_THRESHOLD, 256 << 10);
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
