#pragma once

#include <cstdint>
#include <filesystem>
#include <memory>
#include <span>

/// An Ogg Vorbis file, decoded piece by piece.
class VorbisFile {
 public:
  /// None when the file can't be read; the log says why, except for an empty path.
  static std::unique_ptr<VorbisFile> Open(const std::filesystem::path& file);
  ~VorbisFile();

  int Channels() const { return _channels; }
  int Rate() const { return _rate; }
  /// In samples of one channel.
  int64_t Length() const { return _length; }

  /// Fills as much of `samples` as the file still has, the channels in turns, and says how much.
  size_t Read(std::span<int16_t> samples);
  /// Adds, at a volume that goes from `from` to `to`, to samples that have left and right in turns.
  /// Starts at the given place of the file.
  void AddTo(std::span<float> stereo, int64_t place, float from, float to);

 private:
  struct Decoder;
  explicit VorbisFile(std::unique_ptr<Decoder> decoder);

  std::unique_ptr<Decoder> _decoder;
  int _channels = 0;
  int _rate = 0;
  int64_t _length = 0;
};
