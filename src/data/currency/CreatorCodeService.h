#pragma once

#include <string>
#include <vector>

#include "core/GameEventDispatcher.h"
#include "net/Ask.h"
#include "protocol/Command.h"
#include "protocol/progression/Reward.h"
#include "protocol/progression/RewardCommands.h"

/// Codes that people who make things about the game give away. The server knows them and grants
/// something, which is shown; or it says why not, and the player reads that.
class CreatorCodeService : public Component, public IContainerService {
 public:
  void Initialize() override { Listen(&CreatorCodeService::OnAnswer); }

  Asked<SubmitCreatorCodeResponse> SubmitCreatorCode(const std::string& code);

 private:
  void OnAnswer(const SubmitCreatorCodeResponse& response);
};
