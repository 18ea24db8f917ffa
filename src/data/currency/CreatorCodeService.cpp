#include "data/currency/CreatorCodeService.h"

#include "core/ShowPopup.h"

Asked<SubmitCreatorCodeResponse> CreatorCodeService::SubmitCreatorCode(const std::string& code) {
  const auto tell = [this](const Reply<SubmitCreatorCodeResponse>& reply) {
    if (reply.How == Ending::NotSent) return;
    ShowFailure(*this, "Creator Code", reply.HasAnswer ? reply.Answer.Error : FailureNotice().Body,
                "Dismiss");
  };
  return Ask<SubmitCreatorCodeResponse>(*this, SubmitCreatorCodeRequest{.Code = code},
                                        {.Failure = FailureNotice::None(), .OnFailure = tell});
}

void CreatorCodeService::OnAnswer(const SubmitCreatorCodeResponse& response) {
  if (response.Error.empty()) DispatchEvent(RewardsGranted{response.RewardClaims});
}
