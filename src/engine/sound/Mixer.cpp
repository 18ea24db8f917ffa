/*
 * Plays the game's voices through OpenAL. Start picks a file and lists a voice, and from then on
 * Step moves it frame by frame: Prepare gives streamed ones their playback, Update waits until it
 * is ready, plays it and sets its volume and pitch, and End takes it away. Playback hides whether
 * the source belongs to a music stream or is made for one short sound. Voices that end are marked
 * as Stopped and swept from the list at the end of Advance.
 */
#include "engine/sound/Mixer.h"

#include "engine/sound/MusicStream.h"
#include "engine/sound/ShortSound.h"

using State = SoundInstance::State;

namespace {
// Music makes room at once and comes back gently.
constexpr Seconds kHushDown = 0.15;
constexpr Seconds kHushUp = 0.6;
// How fast layers come back after nobody heard them.
constexpr Seconds kUnmute = 0.1;
// OpenAL gives a mono sound to two speakers with 0.596 of its amplitude each; equal power is 0.707.
constexpr float kMonoGain = 1.187f;
// By then OpenAL has certainly noticed that the volume is 0.
constexpr Seconds kSilence = 0.05;
// More short sounds than this that begin together are a bang in which nobody hears any.
constexpr int kMostAtOnce = 5;
// A rendered step goes on in frames of this length, however long it is.
constexpr Seconds kFrame = 1.0 / 60;
}  // namespace

Playback::Playback(std::shared_ptr<MusicStream> stream)
    : _stream(std::move(stream)), _source(_stream->Source()) {}

Playback::~Playback() {
  if (_stream) {
    // The source is the stream's, so it isn't deleted here; the decoding thread may still hold the
    // stream.
    _stream->Stop();
  } else if (_source) {
    alDeleteSources(1, &_source);
  }
}

bool Playback::IsReady() const {
  // A failed sound counts as ready, or its voice would wait for ever. Play then makes no source,
  // HasEnded says yes, and Update ends the voice.
  return _stream ? _stream->IsReady() : _sound->GetState() != ShortSound::State::Waiting;
}

bool Playback::HasEnded() const {
  if (_stream) return _stream->HasEnded();
  if (!_source) return true;
  ALint state = 0;
  alGetSourcei(_source, AL_SOURCE_STATE, &state);
  return state == AL_STOPPED;
}

void Playback::Play(bool loop) {
  if (_stream) return _stream->Play();
  if (_sound->GetState() == ShortSound::State::Failed) return;
  alGenSources(1, &_source);
  if (!_source) return;  // too many play already
  alSourcei(_source, AL_BUFFER, static_cast<ALint>(_sound->Buffer()));
  alSourcei(_source, AL_SOURCE_RELATIVE, AL_TRUE);
  // OpenAL caps a source at a gain of 1 unless told otherwise, which would undo the boost for
  // mono.
  alSourcef(_source, AL_MAX_GAIN, kMonoGain);
  alSourcei(_source, AL_LOOPING, loop);
  // Set could only note its values while there was no source. Replacing them by -1 and by 0, a new
  // source's own pitch, makes Set see a difference and send them.
  Set(std::exchange(_volume, -1), std::exchange(_semitones, 0));
  alSourcePlay(_source);
}

void Playback::Silence() {
  Set(0, _semitones);
}

void Playback::Set(float volume, float semitones) {
  if (_source && volume != _volume) {
    alSourcef(_source, AL_GAIN, _sound && _sound->IsMono() ? volume * kMonoGain : volume);
  }
  if (_source && semitones != _semitones) alSourcef(_source, AL_PITCH, std::exp2(semitones / 12));
  _volume = volume;
  _semitones = semitones;
}

SoundMixer::SoundMixer(const SoundOptions& options)
    : _waits(options.output == SoundOptions::Output::Offline),
      _output(options.output),
      _banks(options, _decoder),
      _random(options.seed) {}

SoundMixer::~SoundMixer() {
  // Handles may outlive us, what they had of OpenAL may not.
  for (const auto& voice : _voices) {
    voice->state = State::Stopped;
    voice->playback = nullptr;
  }
}

void SoundMixer::Start(const std::shared_ptr<SoundVoice>& voice) {
  // A voice started again gives up its old playback and its place, so that the list stays in order
  // of starting.
  End(*voice);
  std::erase(_voices, voice);
  BankEvent& event = *voice->event;
  // Time adds up from frames, never quite exactly.
  if (_now - event.lastStart < event.gap - 1e-6) return;
  // Advance sets the count back to 0: five short sounds may begin between two frames, the sixth
  // stays stopped. A refused start leaves `lastStart` alone, so it doesn't prolong the gap.
  if (!event.IsStreamed() && _begun++ >= kMostAtOnce) return;
  event.lastStart = _now;
  MakeRoom(event);
  if (!event.files.empty()) voice->file = ChooseFile(event);
  voice->varied = event.vary * std::uniform_real_distribution<float>(-1, 1)(_random);
  voice->state = State::Starting;
  // Asked for now, it may be there when the frame ends.
  if (!event.IsStreamed()) voice->playback = std::make_unique<Playback>(_banks.Sound(voice->file));
  _voices.push_back(voice);
}

void SoundMixer::MakeRoom(const BankEvent& event) {
  const auto counts = [&](const auto& voice) {
    return voice->event == &event &&
           (voice->state == State::Starting || voice->state == State::Playing);
  };
  // The 1 is for the voice about to start, which isn't in the list yet. With two allowed and two
  // active, one is over, and the oldest goes as it comes first. Those already fading don't count.
  auto over = std::count_if(_voices.begin(), _voices.end(), counts) - event.voices + 1;
  for (const auto& voice : _voices) {
    if (over <= 0) return;
    if (!counts(voice)) continue;
    FadeOut(*voice);
    --over;
  }
}

const std::string& SoundMixer::ChooseFile(BankEvent& event) {
  const auto last = std::find(event.files.begin(), event.files.end(), event.lastFile);
  const bool repeats = last != event.files.end() && event.files.size() > 1;
  size_t choice =
      std::uniform_int_distribution<size_t>(0, event.files.size() - (repeats ? 2 : 1))(_random);
  // The draw is from one file fewer and skips the last one played: of three files with index 1
  // played last, 0 stays 0 and 1 becomes 2.
  if (repeats && choice >= static_cast<size_t>(last - event.files.begin())) ++choice;
  return event.lastFile = event.files[choice];
}

void SoundMixer::FadeOut(SoundVoice& voice) {
  if (voice.state == State::Starting) return End(voice);
  if (voice.state != State::Playing) return;
  voice.state = State::Stopping;
  voice.fade.To(0, voice.event->fade);
}

void SoundMixer::End(SoundVoice& voice) {
  voice.state = State::Stopped;
  if (!voice.playback) return;
  voice.playback->Silence();
  // Cutting a source off while it sounds can click, so it lives on at volume 0 until Advance drops
  // it.
  _silenced.push_back({_now, std::move(voice.playback)});
}

std::vector<std::string> SoundMixer::Loops() const {
  std::vector<std::string> paths;
  for (const auto& voice : _voices) {
    // Relies on the order in which State declares its values.
    if (voice->event->loop && voice->state < State::Stopping) paths.push_back(voice->event->path);
  }
  return paths;
}

void SoundMixer::SetListening(bool listening) {
  _listening = listening;
  _output.SetListening(listening);
}

void SoundMixer::SetPaused(bool paused) {
  _paused = paused;
  _output.SetPaused(paused);
}

void SoundMixer::Step(Seconds delta) {
  _output.Forget();
  if (_paused) return;
  if (!_output.IsRendered()) return Advance(delta);
  // A delta of 0.05 becomes three frames of 1/60. Stopping at 1.5 frames leaves a last piece of
  // more than half a frame, not a sliver.
  for (; delta > kFrame * 1.5; delta -= kFrame) Advance(kFrame);
  Advance(delta);
}

void SoundMixer::Advance(Seconds delta) {
  _now += delta;
  _begun = 0;
  _banks.ForgetUnloaded();
  std::erase_if(_silenced, [this](const Silenced& each) { return _now - each.since > kSilence; });
  for (const auto& voice : _voices) Prepare(*voice);
  // Comes after Prepare, so that new streams are included. Offline, a sound thus needn't wait for
  // a later frame, however slow decoding is.
  if (_waits && !_voices.empty()) _decoder.Wait();
  Hush(delta);
  for (const auto& voice : _voices) Update(*voice, delta);
  std::erase_if(_voices, [](const auto& voice) { return voice->state == State::Stopped; });
  if (_output.IsRendered()) _output.Render(delta);
}

void SoundMixer::Prepare(SoundVoice& voice) {
  if (voice.state != State::Starting || voice.playback) return;
  const BankEvent& event = *voice.event;
  std::vector<std::filesystem::path> files;
  for (const SoundEvent::Layer& layer : event.layers) files.push_back(_banks.PathOf(layer.file));
  if (files.empty()) files.push_back(_banks.PathOf(voice.file));
  auto stream = std::make_shared<MusicStream>(files, event.loop);
  voice.playback = std::make_unique<Playback>(stream);
  // Set before the decoding thread gets the stream, so that the volumes are there at the first
  // Fill.
  SetLayers(voice, 0);
  _decoder.Feed(std::move(stream));
}

void SoundMixer::SetLayers(SoundVoice& voice, Seconds duration) {
  MusicStream* stream = voice.playback->Stream();
  if (!stream) return;
  const auto& layers = voice.event->layers;
  for (size_t i = 0; i < layers.size(); ++i) {
    stream->SetLayerVolume(
        i, voice.heard ? Combine(layers[i].parameters, voice.parameters).volume : 0, duration);
  }
  if (layers.empty()) stream->SetLayerVolume(0, voice.heard, duration);
}

void SoundMixer::Update(SoundVoice& voice, Seconds delta) {
  if (voice.state == State::Stopped) return;
  const BankEvent& event = *voice.event;
  const bool begins = voice.state == State::Starting;
  if (begins && !voice.playback->IsReady()) return;
  if (begins) {
    const SoundMix mix = Combine(event.parameters, voice.parameters);
    voice.share = Glide(mix.volume);
    voice.pitch = Glide(mix.semitones);
    voice.fade = Glide(1);
  } else if (voice.changed) {
    const SoundMix mix = Combine(event.parameters, voice.parameters);
    voice.share.To(mix.volume, event.fade);
    voice.pitch.To(mix.semitones, event.fade);
    SetLayers(voice, event.fade);
  }
  voice.changed = false;
  if (event.loop && event.home->loads == 0) FadeOut(voice);
  voice.share.Step(delta);
  voice.pitch.Step(delta);
  voice.fade.Step(delta);

  const Bus& bus = BusOf(event.bus);
  const float volume = bus.muted ? 0 : bus.volume * voice.volume * event.volume;
  // Share and fade are left out of this volume: a voice that a parameter has turned down to 0
  // still counts as heard.
  if (const bool heard = volume > 0 && _listening; heard != voice.heard) {
    voice.heard = heard;
    SetLayers(voice, kUnmute);
  }
  const float hush = event.bus == SoundEvent::Bus::Music ? _hush.Value() : 1;
  voice.playback->Set(volume * voice.share.Value() * voice.fade.Value() * hush,
                      event.pitch + voice.varied + voice.pitch.Value() + voice.semitones);
  // Comes after Set, so that the sound begins at its right volume and pitch.
  if (begins) {
    voice.playback->Play(event.loop);
    voice.state = State::Playing;
  }
  const bool faded = voice.state == State::Stopping && voice.fade.Value() == 0;
  if (faded || voice.playback->HasEnded()) End(voice);
}

void SoundMixer::Hush(Seconds delta) {
  float share = 1;
  for (const auto& voice : _voices) {
    // State and `heard` come from the last Update, so music reacts a frame later. Of two voices
    // with 0.5 and 0.3 the lower wins; one that is fading out no longer holds the music down.
    if (voice->state == State::Playing && voice->heard) share = std::min(share, voice->event->hush);
  }
  _hush.To(share, share < _hush.Value() ? kHushDown : kHushUp);
  _hush.Step(delta);
}
