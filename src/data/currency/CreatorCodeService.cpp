#include "data/currency/CreatorCodeService.h"

#include "core/ShowPopup.h"
#include "net/presence/Place.h"

Asked<SubmitCreatorCodeResponse> CreatorCodeService::SubmitCreatorCode(const std::string& code) {
  return Ask<SubmitCreatorCodeResponse>(*this, SubmitCreatorCodeRequest{.Code = code});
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
