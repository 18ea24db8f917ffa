/*
 * Picks a character's next idle by counting down plain ones, and derives the names of a skin's
 * sounds from its asset name.
 */
#include "cards/character/CharacterAnimation.h"

#include "core/StringExtensions.h"
#include "engine/Random.h"

void IdleCycle::Restart() {
  _idlesUntilVar = Random::Current().Int(8, 12);
}

std::string IdleCycle::Next(bool wounded) {
  if (wounded) return "idle_hurt";
  // The count is tested before it drops, so 2 gives two plain idles and then the variation.
  if (_idlesUntilVar-- > 0) return "idle";
  _idlesUntilVar = Random::Current().Int(4, 8);
  return "idle_var";
}

CosmeticSoundNames::CosmeticSoundNames(const std::string& canonicalName,
                                       const std::string& assetName) {
  using String_Extensions::RemovePrefix;
  SetName = RemovePrefix(RemovePrefix(assetName, canonicalName), "_");
  SetBankName = SetName + " Cosmetic";
  EventPrefix = assetName.empty() ? canonicalName : assetName;
  std::ranges::replace(EventPrefix, '_', ' ');
  BankName = EventPrefix + " Cosmetic";
}
