/*
 * Sends a creator code and deals with the answer by two routes: OnAnswer listens for answers and
 * shows the rewards or the error, while the request's own failure handler covers an uncertain
 * ending.
 */
#include "data/currency/CreatorCodeService.h"

#include "core/ShowPopup.h"
#include "data/rewards/RewardService.h"

Asked<SubmitCreatorCodeResponse> CreatorCodeService::SubmitCreatorCode(const std::string& code) {
  const auto tell = [this](const Reply<SubmitCreatorCodeResponse>& reply) {
    // Other failures are passed over here; a refusal with a text is shown by OnAnswer.
    if (reply.IsUncertain()) GetService<RewardService>()->ShowClaimFailed(reply.How);
  };
  return Ask<SubmitCreatorCodeResponse>(*this, SubmitCreatorCodeRequest{.Code = code},
                                        {.OnFailure = tell});
}

// An answer counts even when nobody waits for it any more.
void CreatorCodeService::OnAnswer(const SubmitCreatorCodeResponse& response) {
  if (response.Error.empty()) {
    DispatchEvent(RewardsGranted{response.RewardClaims});
  } else {
    ShowFailure(*this, "Creator Code", response.Error, "Dismiss");
  }
}
