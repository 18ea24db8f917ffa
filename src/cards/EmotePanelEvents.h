#pragma once

#include <functional>

struct CardData;

// While the panel of emotes is open, the friends that answer a tap stand above it.
struct EmotePanelOpened {
  std::function<bool(const CardData&)> CanTapEmote;
};
struct EmotePanelClosed {};
