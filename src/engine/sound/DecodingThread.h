#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

class MusicStream;
class ShortSound;

/// Reads and decodes what is about to be heard. Music comes first: it must not run dry.
class DecodingThread {
 public:
  DecodingThread();
  ~DecodingThread();

  /// What is needed now overtakes what is loaded ahead.
  void Decode(std::shared_ptr<ShortSound> sound, bool needed);
  /// Keeps a stream filled until it is stopped or has ended.
  void Feed(std::shared_ptr<MusicStream> stream);
  /// Until all that was asked for is decoded and filled.
  void Wait();

 private:
  void Run();

  std::mutex _mutex;
  std::condition_variable _wake;
  std::condition_variable _done;
  std::deque<std::shared_ptr<ShortSound>> _needed;
  std::deque<std::shared_ptr<ShortSound>> _ahead;
  std::vector<std::shared_ptr<MusicStream>> _streams;
  // What was asked for, and how much of it is done.
  uint64_t _asked = 0;
  uint64_t _answered = 0;
  bool _quit = false;
  std::thread _thread;
};
