#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/device/DateTime.h"

/// The screen that shows a pop-up.
class PopUp;

/// What pop-ups and the articles of the news feed have in common.
struct ArticleBase {
  uint32_t Id = 0;    ///< 0 for what the client itself has made
  std::string Title;  ///< empty: no header
  std::string Type;
  std::string Category;
  std::string PayloadPrefabKey;  ///< the asset key of a template that is shown inside
  std::string AssetKey;
  DateTime Start;
  bool HasBeenRead = false;

  virtual ~ArticleBase() = default;
};

struct PopupData {
  enum class ColorSchemeOptions {
    None,
    Default,
    Warning,
    TheGauntlet,
    CardsDiscoveredSummary,
    CurrencyShop
  };
  using Action = std::function<void(PopUp&)>;

  std::string BodyText;
  std::vector<std::string> ButtonTexts;  ///< one button each, the last one stands out
  bool BodyLeftAligned = false;
  bool CloseButton = false;
  bool Scrollable = false;
  bool AllowFullWidth = false;
  ColorSchemeOptions ColorScheme = ColorSchemeOptions::None;
  bool UsesFrameBorders = false;
  bool PayloadManagesClosing = false;
  bool ConfirmPrompt = false;  ///< a question for yes or no
  std::vector<Action> ButtonActions;
  Action InitializeAction;
  Action CloseAction;
  // Never from the server.
  bool IsHint = false;      ///< Zora gives those
  bool IsGoodNews = false;  ///< nobody has to be sad about it, even when it is a warning
  bool IsOutcome = false;   ///< how something has ended: waits for the end of a match
  bool IsAlert = false;     ///< why the game doesn't go on: never waits for a match or a transition
  /// A question or an offer goes with what it is about: when this says no, it closes by itself, or
  /// isn't shown when its turn comes.
  std::function<bool()> IsCurrent;
};

/// A `CloseAction` for those who wait for a pop-up: it also runs when that is dropped before
/// anybody has seen it.
PopupData::Action WhenGone(std::function<void()> run);

/// A message that the player has to close.
struct Popup : ArticleBase {
  PopupData Data;
};
