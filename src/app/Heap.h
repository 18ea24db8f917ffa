#pragma once

#include <future>

/// Has the C library give back to the system what the game has freed. By itself it keeps the memory
/// of pictures and scenes that are long gone: 150 MB after an evening.
class Heap {
 public:
  Heap();

  /// Every frame. When a loading screen has gone, so has the scene before it.
  void Follow(bool isLoading);

 private:
  bool _wasLoading = false;
  std::future<void> _trimming;
};
