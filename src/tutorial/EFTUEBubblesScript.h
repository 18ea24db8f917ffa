#pragma once

#include <string_view>

struct SpeechBubbleCommand;

/// What Zora says when the player first sees a screen.
class EFTUEBubblesScript {
 public:
  // Lines at which a screen shows what she is talking about, by `SpeechBubbleLineCommand`.
  static constexpr const char* ByteZoneShowPage1 = "ByteZoneShowPage1";
  static constexpr const char* ScrollToResearchedCard = "ScrollToResearchedCard";

  /// Null: she has nothing to say about it.
  static const SpeechBubbleCommand* Find(std::string_view hint);
};
