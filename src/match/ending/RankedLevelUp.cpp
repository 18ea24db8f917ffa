/*
 * Shows one change of rank: Init puts flags, reward and switches into the data subject under their
 * keys, then activates the object and starts animation and sound. OnClose runs the callback and
 * destroys the object, so an instance serves a single change.
 */
#include "match/ending/RankedLevelUp.h"

#include "core/ServiceLocator.h"
#include "core/audio/AudioManagerService.h"
#include "data/currency/CurrencyService.h"
#include "data/rewards/RewardService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(RankedLevelUp);

void RankedLevelUp::Init(int32_t startRank, int32_t newRank, const Reward& reward,
                         std::function<void()> onComplete) {
  const auto flagOf = [](int32_t rank) {
    // Rank 3 gives RankedBadges[flag_3star].
    return AssetKeyDataElement(fmt::format("RankedBadges[flag_{}star]", rank));
  };
  const Currency currency = RewardService::RewardTypeToCurrency(reward.Type);
  const bool rises = newRank > startRank;
  _dataSubject->Set(flagOf(startRank), "old");
  _dataSubject->Set(flagOf(newRank), "new");
  // For card bytes the card is part of the currency.
  const int32_t card = reward.Data.FirstId();
  _dataSubject->Set(CurrencyDataElement(currency, reward.Amount, card));
  _dataSubject->Set(StringDataElement(CurrencyService::GetNameFromCurrency(currency)),
                    "CurrencyName");
  _dataSubject->Set(BoolDataElement(rises), "Rises");
  _dataSubject->Set(BoolDataElement(rises && currency != Currency::Unknown), "IsRewarded");
  _onComplete = std::move(onComplete);
  // Activated only when the data is in, so the screen doesn't appear half filled.
  GetObject().SetActive(true);
  _anim->Set("LvUp", newRank);
  GetService<AudioManagerService>()->PlaySfxUI("Researcher Rank Up");
}

void RankedLevelUp::OnClose() {
  // The member is emptied before the call, so a callback that closes the screen again can't run
  // twice. An empty callback is allowed, and skipped.
  if (const auto onComplete = std::exchange(_onComplete, nullptr)) onComplete();
  GetObject().Destroy();
}
