#include "engine/sound/Output.h"

#include <AL/al.h>
#include <AL/alext.h>
#include <sys/mman.h>
#include <unistd.h>

#include <cstdlib>

#include "engine/Log.h"

void SoundOutput::FollowHeadset() {
  if (std::getenv("ALSOFT_CONF")) return;
  constexpr std::string_view kSettings = "[pulse]\nallow-moves = true\n";
  const int file = memfd_create("openal", 0);
  if (write(file, kSettings.data(), kSettings.size()) != ssize_t(kSettings.size())) return;
  setenv("ALSOFT_CONF", fmt::format("/proc/self/fd/{}", file).c_str(), 0);
}

SoundOutput::SoundOutput(SoundOptions::Output kind) {
  if (kind == SoundOptions::Output::Offline || !OpenSpeakers()) OpenRendered();
  alcMakeContextCurrent(_context);
}

SoundOutput::~SoundOutput() {
  alcMakeContextCurrent(nullptr);
  if (_context) alcDestroyContext(_context);
  if (_device) alcCloseDevice(_device);
}

bool SoundOutput::OpenSpeakers() {
  _device = alcOpenDevice(nullptr);
  // A device that only pretends goes by the clock on the wall, not by the game's.
  const char* name = _device ? alcGetString(_device, ALC_ALL_DEVICES_SPECIFIER) : nullptr;
  if (name && std::string_view(name) != "No Output") {
    // The sounds are made for two speakers; nothing here has a place in a room.
    const ALCint attributes[] = {ALC_FREQUENCY, kRate, ALC_HRTF_SOFT, ALC_FALSE, 0};
    _context = alcCreateContext(_device, attributes);
    if (_context) return true;
  }
  if (_device) alcCloseDevice(_device);
  _device = nullptr;
  LogWarning("there is no sound device: the game goes on in silence");
  return false;
}

void SoundOutput::OpenRendered() {
  const auto open = reinterpret_cast<LPALCLOOPBACKOPENDEVICESOFT>(
      alcGetProcAddress(nullptr, "alcLoopbackOpenDeviceSOFT"));
  _device = open ? open(nullptr) : nullptr;
  const ALCint attributes[] = {ALC_FORMAT_CHANNELS_SOFT,
                               ALC_STEREO_SOFT,
                               ALC_FORMAT_TYPE_SOFT,
                               ALC_FLOAT_SOFT,
                               ALC_FREQUENCY,
                               kRate,
                               ALC_HRTF_SOFT,
                               ALC_FALSE,
                               0};
  _context = _device ? alcCreateContext(_device, attributes) : nullptr;
  if (!_context) return LogError("OpenAL can't even render silence: no sound will play");
  _render =
      reinterpret_cast<LPALCRENDERSAMPLESSOFT>(alcGetProcAddress(_device, "alcRenderSamplesSOFT"));
}

void SoundOutput::Render(Seconds duration) {
  _owed += duration * kRate;
  const auto frames = static_cast<ALCsizei>(_owed);
  if (frames <= 0) return;
  _owed -= frames;
  const size_t start = _samples.size();
  _samples.resize(start + frames * 2);
  _render(_device, _samples.data() + start, frames);
}

void SoundOutput::SetListening(bool listening) {
  alListenerf(AL_GAIN, listening ? 1.f : 0.f);
}

void SoundOutput::SetPaused(bool paused) {
  if (IsRendered() || !_device) return;
  const char* operation = paused ? "alcDevicePauseSOFT" : "alcDeviceResumeSOFT";
  if (const auto call =
          reinterpret_cast<LPALCDEVICEPAUSESOFT>(alcGetProcAddress(_device, operation))) {
    call(_device);
  }
}
