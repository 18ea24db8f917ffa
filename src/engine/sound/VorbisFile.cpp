#include "engine/sound/VorbisFile.h"

#include <vorbis/vorbisfile.h>

#include "engine/Log.h"
#include "engine/Math.h"

struct VorbisFile::Decoder {
  OggVorbis_File file{};

  ~Decoder() { ov_clear(&file); }
};

std::unique_ptr<VorbisFile> VorbisFile::Open(const std::filesystem::path& file) {
  if (file.empty()) return nullptr;  // whoever looked for it has said so
  auto decoder = std::make_unique<Decoder>();
  if (const int error = ov_fopen(file.c_str(), &decoder->file)) {
    LogError("{}: {}", file.string(),
             error == OV_EREAD || error == -1 ? "no such sound file" : "not an Ogg Vorbis file");
    return nullptr;
  }
  std::unique_ptr<VorbisFile> opened(new VorbisFile(std::move(decoder)));
  if (opened->_channels <= 2 && opened->_length > 0) return opened;
  LogError("{}: a sound must be mono or stereo and not empty", file.string());
  return nullptr;
}

VorbisFile::VorbisFile(std::unique_ptr<Decoder> decoder) : _decoder(std::move(decoder)) {
  const vorbis_info* info = ov_info(&_decoder->file, -1);
  _channels = info->channels;
  _rate = static_cast<int>(info->rate);
  _length = ov_pcm_total(&_decoder->file, -1);
}

VorbisFile::~VorbisFile() = default;

size_t VorbisFile::Read(std::span<int16_t> samples) {
  size_t done = 0;
  while (done < samples.size()) {
    int section = 0;
    const long bytes = ov_read(&_decoder->file, reinterpret_cast<char*>(samples.data() + done),
                               static_cast<int>((samples.size() - done) * 2), 0, 2, 1, &section);
    if (bytes == OV_HOLE) continue;
    if (bytes <= 0) break;
    done += bytes / 2;
  }
  return done;
}

void VorbisFile::AddTo(std::span<float> stereo, int64_t place, float from, float to) {
  if (place >= _length) return;
  OggVorbis_File& file = _decoder->file;
  if (place != ov_pcm_tell(&file) && ov_pcm_seek(&file, place) != 0) return;
  const int64_t wanted = static_cast<int64_t>(stereo.size()) / 2;
  for (int64_t done = 0; done < wanted;) {
    float** channels = nullptr;
    int section = 0;
    const long read = ov_read_float(&file, &channels, static_cast<int>(wanted - done), &section);
    if (read == OV_HOLE) continue;
    if (read <= 0) break;
    const float* left = channels[0];
    const float* right = channels[_channels - 1];
    for (long i = 0; i < read; ++i, ++done) {
      const float volume = Lerp(from, to, static_cast<float>(done) / static_cast<float>(wanted));
      stereo[done * 2] += left[i] * volume;
      stereo[done * 2 + 1] += right[i] * volume;
    }
  }
}
