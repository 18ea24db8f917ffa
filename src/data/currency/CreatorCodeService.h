#pragma once

#include <string>
#include <vector>

#include "core/GameEventDispatcher.h"
#include "protocol/Command.h"
#include "protocol/progression/Reward.h"

struct SubmitCreatorCodeRequest : ICommand {
  std::string Code;
};
struct SubmitCreatorCodeResponse : IImmediateCommand {
  std::string Error;
  std::vector<RewardClaim> RewardClaims;
};

/// Codes that people who make things about the game give away. The server knows them and grants
/// something, which is shown; or it says why not, and the player reads that.
class CreatorCodeService : public Component, public IContainerService {
 public:
  void Initialize() override { Listen(&CreatorCodeService::OnAnswer); }

  void SubmitCreatorCode(const std::string& code);

 private:
  void OnAnswer(const SubmitCreatorCodeResponse& response);
};
