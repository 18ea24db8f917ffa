#include "engine/sound/MusicStream.h"

#include <AL/alext.h>

#include "engine/Log.h"
#include "engine/sound/VorbisFile.h"

namespace {
std::atomic<bool> isMusicHeard = true;
}  // namespace

MusicStream::MusicStream(const std::vector<std::filesystem::path>& layers, bool loop)
    : _loop(loop) {
  for (const std::filesystem::path& path : layers) {
    _layers.push_back(std::make_unique<Layer>());
    _layers.back()->path = path;
  }
  alGenSources(1, &_source);
  if (!_source) _ended = true;  // too many play already
}

MusicStream::~MusicStream() {
  if (_source) alDeleteSources(1, &_source);
  if (_buffers[0]) alDeleteBuffers(kBlocks, _buffers.data());
}

void MusicStream::SetLayerVolume(size_t layer, float volume, Seconds duration) {
  _layers[layer]->duration = static_cast<float>(duration);
  _layers[layer]->wanted = volume;
}

void MusicStream::Play() {
  alSourcePlay(_source);
  _playing = true;
}

void MusicStream::Stop() {
  _stopped = true;
  alSourceStop(_source);
}

void MusicStream::OpenFiles() {
  _opened = true;
  for (const auto& layer : _layers) {
    layer->file = VorbisFile::Open(layer->path);
    layer->volume = Glide(layer->wanted);
    if (!layer->file) continue;
    if (!_rate) {
      _rate = layer->file->Rate();
      _length = layer->file->Length();
    } else if (layer->file->Rate() != _rate || layer->file->Length() != _length) {
      LogError("{}: must be as long as the layers beside it, and have their rate",
               layer->path.string());
      layer->file = nullptr;
    }
  }
  if (!_rate) {
    _ended = true;
    return;
  }
  alGenBuffers(kBlocks, _buffers.data());
  _free.assign(_buffers.begin(), _buffers.end());
}

void MusicStream::Fill() {
  if (!_opened) OpenFiles();
  if (IsStopped()) return;
  ALint played = 0;
  alGetSourcei(_source, AL_BUFFERS_PROCESSED, &played);
  for (; played > 0; --played) {
    ALuint buffer = 0;
    alSourceUnqueueBuffers(_source, 1, &buffer);
    _free.push_back(buffer);
  }
  while (!_free.empty() && _place < _length && !_stopped) {
    Queue(_free.back());
    _free.pop_back();
  }
  _ready = true;
  if (!_playing || _stopped) return;
  ALint state = 0;
  alGetSourcei(_source, AL_SOURCE_STATE, &state);
  if (state != AL_STOPPED) return;
  // It ran dry, or this was the end.
  if (_free.size() == kBlocks) {
    _ended = true;
  } else {
    alSourcePlay(_source);
  }
}

void MusicStream::Queue(ALuint buffer) {
  const int64_t length = _loop ? kBlockLength : std::min<int64_t>(kBlockLength, _length - _place);
  _block.assign(length * 2, 0.f);
  for (int64_t done = 0; done < length;) {
    const int64_t part = std::min(length - done, _length - _place);
    Mix(std::span(_block).subspan(done * 2, part * 2));
    done += part;
    _place += part;
    if (_loop && _place == _length) _place = 0;
  }
  alBufferData(buffer, AL_FORMAT_STEREO_FLOAT32, _block.data(),
               static_cast<ALsizei>(_block.size() * sizeof(float)), _rate);
  alSourceQueueBuffers(_source, 1, &buffer);
}

void MusicStream::SetHeard(bool heard) {
  isMusicHeard = heard;
}

void MusicStream::Mix(std::span<float> stereo) {
  if (!isMusicHeard) return;
  for (const auto& layer : _layers) {
    if (!layer->file) continue;
    const float before = layer->volume.Value();
    layer->volume.To(layer->wanted, layer->duration);
    layer->volume.Step(static_cast<Seconds>(stereo.size()) / 2 / _rate);
    const float after = layer->volume.Value();
    if (before > 0 || after > 0) layer->file->AddTo(stereo, _place, before, after);
  }
}
