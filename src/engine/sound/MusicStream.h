#pragma once

#include <AL/al.h>

#include <array>
#include <atomic>
#include <filesystem>
#include <memory>
#include <span>
#include <vector>

#include "engine/Math.h"
#include "engine/sound/Glide.h"

class VorbisFile;

/// Music made of layers that start and loop together. They are mixed into one stream before OpenAL
/// gets them, so nothing can bring them out of step. The decoding thread keeps the stream filled; a
/// layer that nobody hears costs nothing.
class MusicStream {
 public:
  /// How far ahead the stream is filled: for that long the decoding thread may be busy with
  /// something else, and that late a layer follows its parameter.
  static constexpr int kBlocks = 4;
  static constexpr int kBlockLength = 4096;

  MusicStream(const std::vector<std::filesystem::path>& layers, bool loop);
  ~MusicStream();
  MusicStream(const MusicStream&) = delete;

  /// For a game that nobody hears: all music runs on in silence, and none is decoded.
  static void SetHeard(bool heard);

  ALuint Source() const { return _source; }
  /// The way there takes `duration`, unless the layer hasn't begun.
  void SetLayerVolume(size_t layer, float volume, Seconds duration);
  /// Once `IsReady`.
  void Play();
  void Stop();
  bool IsReady() const { return _ready || _ended; }
  bool HasEnded() const { return _ended; }

  /// For the decoding thread.
  void Fill();
  bool IsStopped() const { return _stopped || _ended; }

 private:
  struct Layer {
    std::filesystem::path path;
    std::atomic<float> wanted = 1;
    std::atomic<float> duration = 0;
    // The decoding thread's own.
    std::unique_ptr<VorbisFile> file;
    Glide volume;
  };

  void OpenFiles();
  void Queue(ALuint buffer);
  void Mix(std::span<float> stereo);

  std::vector<std::unique_ptr<Layer>> _layers;
  const bool _loop;
  ALuint _source = 0;
  std::atomic<bool> _ready = false, _playing = false, _stopped = false, _ended = false;

  // The decoding thread's own.
  std::array<ALuint, kBlocks> _buffers{};
  std::vector<ALuint> _free;
  std::vector<float> _block;
  bool _opened = false;
  int _rate = 0;
  int64_t _length = 0;
  int64_t _place = 0;
};
