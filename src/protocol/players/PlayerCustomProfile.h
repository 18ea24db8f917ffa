#pragma once

#include <cstdint>
#include <string>

/// "Bloom Buddy", under the player's name.
struct PlayerTitleRecord {
  uint32_t title_id = 0;
  std::string title;
};

/// The backdrop of a profile.
struct PlayerThemeRecord {
  uint32_t ID = 0;
  std::string Name;
  std::string AssetKey;
  std::string ColorHex;
};

/// What the player likes best: ids of a pro, a friend card, a power card and a skin, 0 for none.
struct CustomProfileFavorites {
  int32_t Pro = 0;
  int32_t Friend = 0;
  int32_t Power = 0;
  int32_t Skin = 0;

  bool Empty() const { return Pro == 0 && Friend == 0 && Power == 0 && Skin == 0; }
};

/// How a player has decorated the profile that others see.
struct PlayerCustomProfile {
  PlayerTitleRecord Title;
  PlayerThemeRecord Theme;
  CustomProfileFavorites Favorites;
};
