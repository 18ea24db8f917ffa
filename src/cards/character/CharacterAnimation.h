#pragma once

#include <functional>
#include <string>

/// What goes with the wish that a card's character play an animation.
struct AnimateCharacterParams {
  std::function<void()> FallbackAnimMissing;  ///< in its place, when the character lacks it
  std::function<void()> FallbackNoCharacter;  ///< in its place, when no character is shown
  bool FlagAsDeathAnim = false;               ///< nothing follows it
  bool RetainTrackTime = false;               ///< it goes on at the time that the last one reached
};

/// Which idle a character plays next: some plain ones, then a variation, and so on.
class IdleCycle {
 public:
  /// For a character that has just appeared: the first variation takes longer.
  void Restart();
  void SetIdlesUntilVar(int idles) { _idlesUntilVar = idles; }
  /// "idle", "idle_var" or "idle_hurt"; the last doesn't count.
  std::string Next(bool wounded);

 private:
  int _idlesUntilVar = 5;
};

/// What the sounds of a card in a skin are called. For "Volt" in "Volt_Beach":
struct CosmeticSoundNames {
  CosmeticSoundNames() = default;
  /// `assetName` is empty for the card's default look.
  CosmeticSoundNames(const std::string& canonicalName, const std::string& assetName);

  std::string SetName;      ///< "Beach"
  std::string SetBankName;  ///< "Beach Cosmetic"
  std::string EventPrefix;  ///< "Volt Beach"
  std::string BankName;     ///< "Volt Beach Cosmetic"
};
