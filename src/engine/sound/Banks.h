#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/sound/EventTable.h"

class DecodingThread;
class ShortSound;

struct SoundBank;
struct SoundOptions;

/// An event of the table, with what must be remembered of its last start.
struct BankEvent : SoundEvent {
  const SoundBank* home = nullptr;
  Seconds lastStart = -1e9;
  std::string lastFile;

  /// Music and layers are decoded as they play, short sounds before.
  bool IsStreamed() const { return bus == Bus::Music || !layers.empty(); }
};

struct SoundBank {
  std::vector<BankEvent*> events;
  /// How many more times it was loaded than unloaded.
  int loads = 0;
};

/// The events of all banks, and the decoded sounds of the loaded ones.
class SoundBanks {
 public:
  SoundBanks(const SoundOptions& options, DecodingThread& decoder);

  bool Load(std::string_view bank, bool withSamples);
  void Unload(std::string_view bank);
  bool IsAnyLoading() const;
  std::vector<std::string> NamesIn(std::string_view bank) const;

  /// None unless its bank is loaded.
  BankEvent* Find(std::string_view path);
  /// The file's one decoded copy, being made if need be.
  std::shared_ptr<ShortSound> Sound(const std::string& file, bool needed = true);
  /// Empty when there is none; the log says which event wants it.
  std::filesystem::path PathOf(const std::string& file) const;

  /// Lets go of the sounds that no loaded bank has any more. Once a frame, so that a bank unloaded
  /// and loaded again within one keeps them.
  void ForgetUnloaded();

 private:
  struct Hash : std::hash<std::string_view> {
    using is_transparent = void;
  };

  const std::filesystem::path _folder;
  const std::function<std::filesystem::path(const std::string&)> _find;
  DecodingThread& _decoder;
  std::unordered_map<std::string, BankEvent, Hash, std::equal_to<>> _events;
  std::map<std::string, SoundBank, std::less<>> _banks;
  std::unordered_map<std::string, std::shared_ptr<ShortSound>> _sounds;
  // Those that a bank wanted to have ready.
  std::vector<std::shared_ptr<ShortSound>> _loading;
  bool _unloaded = false;
};
