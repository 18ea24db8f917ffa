#include "data/currency/CreatorCodeService.h"

#include "core/ShowPopup.h"
#include "core/UpperServices.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "net/RPCService.h"

BOOST_DESCRIBE_STRUCT(SubmitCreatorCodeRequest, (ICommand), (Code))
BOOST_DESCRIBE_STRUCT(SubmitCreatorCodeResponse, (IImmediateCommand), (Error, RewardClaims))
REGISTER_RECORD(SubmitCreatorCodeRequest);
REGISTER_RECORD(SubmitCreatorCodeResponse);

void CreatorCodeService::SubmitCreatorCode(const std::string& code) {
  GetService<RPCService>()->RequestOnce<SubmitCreatorCodeResponse>(
      SubmitCreatorCodeRequest{.Code = code}, this);
}

void CreatorCodeService::OnAnswer(const SubmitCreatorCodeResponse& response) {
  if (response.Error.empty()) {
    if (auto* rewards = FindBeside<IRewardClaims>(*this)) {
      return rewards->ProcessRewardClaims(response.RewardClaims);
    }
    return LogError("[Rewards] nobody shows what the code has brought");
  }
  ShowFailure(*this, "Creator Code", response.Error, "Dismiss");
}
