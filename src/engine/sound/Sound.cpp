#include "engine/sound/Sound.h"

#include "engine/Log.h"
#include "engine/sound/Mixer.h"

namespace {

SoundSystem* current = nullptr;

std::optional<SoundEvent::Bus> BusNamed(std::string_view name) {
  if (name == "bus:/music") return SoundEvent::Bus::Music;
  if (name == "bus:/sfx") return SoundEvent::Bus::Sfx;
  if (name == "bus:/vo") return SoundEvent::Bus::Vo;
  LogWarning("there is no sound bus \"{}\"", name);
  return std::nullopt;
}

/// The mixer of a voice, if both are there.
std::shared_ptr<SoundMixer> MixerOf(const std::shared_ptr<SoundVoice>& voice) {
  return voice ? voice->mixer.lock() : nullptr;
}

}  // namespace

void SoundInstance::Start() {
  if (const auto mixer = MixerOf(_voice)) mixer->Start(_voice);
}

void SoundInstance::FadeOut() {
  if (const auto mixer = MixerOf(_voice)) mixer->FadeOut(*_voice);
}

void SoundInstance::StopNow() {
  if (const auto mixer = MixerOf(_voice)) mixer->End(*_voice);
}

void SoundInstance::SetVolume(float volume) {
  if (_voice) _voice->volume = std::clamp(volume, 0.f, 1.f);
}

void SoundInstance::SetPitch(float semitones) {
  if (_voice) _voice->semitones = semitones;
}

void SoundInstance::SetParameter(std::string_view name, float value) {
  if (!_voice) return;
  auto& set = _voice->parameters;
  auto found =
      std::find_if(set.begin(), set.end(), [&](const auto& each) { return each.first == name; });
  if (found == set.end()) found = set.insert(found, {std::string(name), value});
  found->second = value;
  _voice->changed = true;
}

void SoundInstance::ForgetParameters() {
  if (!_voice) return;
  _voice->parameters.clear();
  _voice->changed = true;
}

SoundInstance::State SoundInstance::GetState() const {
  const auto mixer = MixerOf(_voice);
  if (!mixer) return State::Stopped;
  return mixer->IsPaused() && _voice->state == State::Playing ? State::Sustaining : _voice->state;
}

SoundSystem::SoundSystem(SoundOptions options) : _mixer(std::make_shared<SoundMixer>(options)) {
  current = this;
}

SoundSystem::~SoundSystem() {
  if (current == this) current = nullptr;
}

SoundSystem* SoundSystem::Current() {
  return current;
}

bool SoundSystem::LoadBank(std::string_view bank, bool withSamples) {
  return _mixer->Banks().Load(bank, withSamples);
}

void SoundSystem::UnloadBank(std::string_view bank) {
  _mixer->Banks().Unload(bank);
}

bool SoundSystem::IsAnyBankLoading() const {
  return _mixer->Banks().IsAnyLoading();
}

std::vector<std::string> SoundSystem::NamesIn(std::string_view bank) const {
  return _mixer->Banks().NamesIn(bank);
}

bool SoundSystem::EventExists(std::string_view path) const {
  return _mixer->Banks().Find(path) != nullptr;
}

SoundInstance SoundSystem::Create(std::string_view path) {
  BankEvent* event = _mixer->Banks().Find(path);
  if (!event) return {};
  auto voice = std::make_shared<SoundVoice>();
  voice->mixer = _mixer;
  voice->event = event;
  return SoundInstance(std::move(voice));
}

SoundInstance SoundSystem::Play(std::string_view path) {
  SoundInstance instance = Create(path);
  instance.Start();
  return instance;
}

std::vector<std::string> SoundSystem::Loops() const {
  return _mixer->Loops();
}

void SoundSystem::SetMuted(std::string_view bus, bool muted) {
  if (const auto found = BusNamed(bus)) _mixer->SetMuted(*found, muted);
}

void SoundSystem::SetVolume(std::string_view bus, float volume) {
  if (const auto found = BusNamed(bus)) _mixer->SetVolume(*found, std::clamp(volume, 0.f, 1.f));
}

void SoundSystem::SetListening(bool listening) {
  _mixer->SetListening(listening);
}

void SoundSystem::SetPaused(bool paused) {
  _mixer->SetPaused(paused);
}

void SoundSystem::Step(Seconds delta) {
  _mixer->Step(delta);
}

std::span<const float> SoundSystem::Heard() const {
  return _mixer->Output().Rendered();
}
