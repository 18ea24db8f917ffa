#pragma once

#include <AL/al.h>

#include <atomic>
#include <filesystem>

/// A short sound file, decoded once and then played by as many voices as want it. The decoding
/// thread fills it; the others see that it is ready.
class ShortSound {
 public:
  enum class State { Waiting, Ready, Failed };

  explicit ShortSound(std::filesystem::path file) : _file(std::move(file)) {}
  ~ShortSound();
  ShortSound(const ShortSound&) = delete;

  void Decode();
  State GetState() const { return _state; }
  ALuint Buffer() const { return _buffer; }
  bool IsMono() const { return _isMono; }

 private:
  std::filesystem::path _file;
  std::atomic<State> _state = State::Waiting;
  ALuint _buffer = 0;
  bool _isMono = false;
};
