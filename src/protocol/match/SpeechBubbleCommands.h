#pragma once

#include <functional>
#include <string>
#include <vector>

#include "protocol/Command.h"

struct SpeechLine {
  std::string Text;
  std::string AudioKey;
  bool AwaitInput = true;          ///< until the player taps
  std::function<void()> OnAppear;  ///< may be none
  float yAnchorPosition =
      -1;  ///< how high the bubble stands, up to 1; below 0 it stays where it is
  /// Sent as the name of a `SpeechBubbleLineCommand` when the line appears; may be empty.
  std::string onAppearDispatchCommand;
};

/// A character says something.
struct SpeechBubbleCommand : ICommand {
  std::string CharacterName;
  std::vector<SpeechLine> Lines;
  bool AutoHide = true;
  bool ScalePop = false;
  float DarkenOpacity = 0;
  bool Localize = false;  ///< the texts are keys
  /// The one who may take it back, and knows his own words by this.
  const void* Speaker = nullptr;
};

/// A named line has appeared: "ByteZoneShowPage1".
struct SpeechBubbleLineCommand : IImmediateCommand {
  std::string Name;
};
