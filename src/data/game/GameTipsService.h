#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/DatabaseService.h"
#include "protocol/lobby/GameTips.h"

/// Tips for players who wait for a match.
class GameTipsService : public DatabaseService {
 public:
  void Initialize() override { Listen(&GameTipsService::OnTips); }

  /// None until the server has sent them.
  const std::optional<std::vector<GameTip>>& Tips() const { return _tips; }
  /// How many of them are shown during one wait.
  int32_t ShowCount() const { return _showCount; }

  std::vector<AnyCommand> GetStartupCommands() override { return {GetGameTipsRequest{}}; }
  bool IsLoaded() const override { return _tips.has_value(); }
  void Unload() override;

 private:
  void OnTips(const GetGameTipsResponse& response);

  std::optional<std::vector<GameTip>> _tips;
  int32_t _showCount = 0;
};
