#pragma once

#include <string_view>

/// The choice of an opponent to practise against, for code in a layer below it: `ScreenManager`
/// gets it by this.
class IPracticeOptions {
 public:
  static constexpr std::string_view kScreen = "PracticeOptionsPayload";
  virtual ~IPracticeOptions() = default;
  virtual void Initialize(bool allowGameModeSelection) = 0;
  virtual void Open() = 0;
};
