#include "data/currency/CreatorCodeService.h"

#include "core/ShowPopup.h"

Asked<SubmitCreatorCodeResponse> CreatorCodeService::SubmitCreatorCode(const std::string& code) {
  return Ask<SubmitCreatorCodeResponse>(*this, SubmitCreatorCodeRequest{.Code = code});
}

// Here, and not where the code was sent, as an answer may come when nobody waits for it any more.
void CreatorCodeService::OnAnswer(const SubmitCreatorCodeResponse& response) {
  if (response.Error.empty()) {
    DispatchEvent(RewardsGranted{response.RewardClaims});
  } else {
    ShowFailure(*this, "Creator Code", response.Error, "Dismiss");
  }
}
