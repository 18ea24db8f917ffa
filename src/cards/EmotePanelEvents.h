#pragma once

#include <functional>

struct CardData;

// While the panel of emotes is open, the friends that answer a tap stand above it.
struct EmotePanelOpened {
  std::function<bool(const CardData&)> CanTapEmote;
};
struct EmotePanelClosed {};

/// By a tap. What he wanted to say is said, and the next move wants to be seen.
struct PlayerEndsTurn {};
