#include "data/currency/CreatorCodeService.h"

#include "core/ShowPopup.h"
#include "data/rewards/RewardService.h"
#include "net/presence/Place.h"

Asked<SubmitCreatorCodeResponse> CreatorCodeService::SubmitCreatorCode(const std::string& code) {
  const auto tell = [this](const Reply<SubmitCreatorCodeResponse>& reply) {
    if (reply.IsUncertain()) GetService<RewardService>()->ShowClaimFailed(reply.How);
  };
  return Ask<SubmitCreatorCodeResponse>(*this, SubmitCreatorCodeRequest{.Code = code},
                                        {.OnFailure = tell});
}

// An answer counts also when nobody waits for it any more.
void CreatorCodeService::OnAnswer(const SubmitCreatorCodeResponse& response) {
  if (response.Error.empty()) {
    DispatchEvent(RewardsGranted{response.RewardClaims});
  } else {
    Run(TellRefusal(response.Error));
  }
}

Task CreatorCodeService::TellRefusal(std::string why) {
  co_await Until([this] { return !Place(*this).IsBoard(); });
  ShowFailure(*this, "Creator Code", why, "Dismiss");
}
