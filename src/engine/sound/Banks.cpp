/*
 * Turns the event table into banks with load counts, and keeps one decoded copy of each short
 * sound while a loaded bank has it. The constructor reads the table once; from then on events and
 * banks stay put, so the pointers between them hold. Loading a bank raises its count and may queue
 * its short sounds for the decoding thread. Unloading drops nothing at once: it raises a flag that
 * ForgetUnloaded acts on.
 */
#include "engine/sound/Banks.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <unordered_set>

#include "engine/Log.h"
#include "engine/sound/DecodingThread.h"
#include "engine/sound/ShortSound.h"
#include "engine/sound/Sound.h"

namespace {
/// The bank that has no sounds, only the names of everything.
constexpr std::string_view kNames = "Master.strings";
}  // namespace

SoundBanks::SoundBanks(const SoundOptions& options, DecodingThread& decoder)
    : _folder(options.folder), _find(options.find), _decoder(decoder) {
  const std::filesystem::path table = PathOf("events.json");
  std::ifstream file(table, std::ios::binary);
  if (!file) {
    LogError("{}: can't be read: there will be no sounds", table.string());
    return;
  }
  const std::string text(std::istreambuf_iterator<char>(file), {});
  // The bank of names exists even if no event lives in it, so that it can be loaded like the
  // others.
  _banks[std::string(kNames)];
  for (SoundEvent& event : ParseSoundEvents(text, table)) {
    // Copied before the event is moved from. The references taken below stay valid while both maps
    // grow.
    const std::string path = event.path;
    SoundBank& bank = _banks[event.bank];
    BankEvent& added = _events[path];
    static_cast<SoundEvent&>(added) = std::move(event);
    added.home = &bank;
    bank.events.push_back(&added);
  }
}

bool SoundBanks::Load(std::string_view name, bool withSamples) {
  const auto bank = _banks.find(name);
  if (bank == _banks.end()) return false;
  // Counted even without samples, which are then decoded when an event first starts with them.
  ++bank->second.loads;
  if (!withSamples) return true;
  for (const BankEvent* event : bank->second.events) {
    if (event->IsStreamed()) continue;
    for (const std::string& file : event->files) _loading.push_back(Sound(file, false));
  }
  return true;
}

void SoundBanks::Unload(std::string_view name) {
  const auto bank = _banks.find(name);
  if (bank == _banks.end() || bank->second.loads == 0) return;
  if (--bank->second.loads == 0) _unloaded = true;
}

bool SoundBanks::IsAnyLoading() const {
  return std::any_of(_loading.begin(), _loading.end(), [](const auto& sound) {
    return sound->GetState() == ShortSound::State::Waiting;
  });
}

std::vector<std::string> SoundBanks::NamesIn(std::string_view name) const {
  std::vector<std::string> names;
  const auto bank = _banks.find(name);
  if (bank == _banks.end() || bank->second.loads == 0) return names;
  if (name == kNames) {
    names = {"bus:/music", "bus:/sfx", "bus:/vo"};
    for (const auto& [each, unused] : _banks) names.push_back("bank:/" + each);
    for (const auto& [path, unused] : _events) names.push_back(path);
  }
  for (const BankEvent* event : bank->second.events) names.push_back(event->path);
  return names;
}

BankEvent* SoundBanks::Find(std::string_view path) {
  const auto event = _events.find(path);
  return event != _events.end() && event->second.home->loads > 0 ? &event->second : nullptr;
}

std::shared_ptr<ShortSound> SoundBanks::Sound(const std::string& file, bool needed) {
  std::shared_ptr<ShortSound>& sound = _sounds[file];
  const bool isNew = !sound;
  if (isNew) sound = std::make_shared<ShortSound>(PathOf(file));
  // One that waits behind a whole bank is asked for again, to come first.
  if (isNew || (needed && sound->GetState() == ShortSound::State::Waiting))
    _decoder.Decode(sound, needed);
  return sound;
}

std::filesystem::path SoundBanks::PathOf(const std::string& file) const {
  // A finder replaces the folder altogether. An empty path is the sign of a missing file; one made
  // from the folder isn't checked here.
  std::filesystem::path path = _find ? _find(file) : _folder / file;
  if (!path.empty()) return path;
  for (const auto& [name, event] : _events) {
    if (std::ranges::count(event.files, file) > 0 ||
        std::ranges::count(event.layers, file, &SoundEvent::Layer::file) > 0)
      LogError("{}: there is no sound file {}", name, file);
  }
  return path;
}

void SoundBanks::ForgetUnloaded() {
  // These references keep a bank's sounds alive until none is waiting any more; later those in the
  // map suffice.
  if (!_loading.empty() && !IsAnyLoading()) _loading.clear();
  if (!std::exchange(_unloaded, false)) return;
  // Views into the events' own strings, which outlive this call. Layers are streamed, so Load
  // never puts them among the sounds.
  std::unordered_set<std::string_view> kept;
  for (const auto& [name, bank] : _banks) {
    if (bank.loads == 0) continue;
    for (const BankEvent* event : bank.events)
      kept.insert(event->files.begin(), event->files.end());
  }
  std::erase_if(_sounds, [&](const auto& sound) { return !kept.contains(sound.first); });
}
