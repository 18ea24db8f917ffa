/*
 * Shows a card that has gained a level together with the reward for it. PlayCardLevelUpSequence
 * fills the widgets and opens the screen; Close merely starts the closing animation, whose end
 * calls OnFinished.
 */
#include "progression/packs/CardLevelUpRewardScreen.h"

#include "cards/card/CardDataSubject.h"
#include "collection/details/CardLevelRewards.h"
#include "core/audio/AudioManagerService.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"

REGISTER_COMPONENT(CardLevelUpRewardScreen);

void CardLevelUpRewardScreen::PlayCardLevelUpSequence(const CardLeveled& event,
                                                      std::function<void()> onFinished) {
  _onFinishedCallback = std::move(onFinished);
  _finished = false;
  GetObject().SetActive(true);
  const auto* cards = GetService<CardDatabaseService>();
  _card->ParseCardData({.card_db_record = cards->GetRecord(int32_t(event.CardId))});
  _levelRewardDataSource->ParseData(cards->GetPlayerCardData(event.CardId),
                                    cards->GetCardLevel(event.Level));
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Purchase Card");
  _animator->Trigger("Open");
}

void CardLevelUpRewardScreen::Close() {
  _animator->Trigger("Close");
}

void CardLevelUpRewardScreen::OnFinished() {
  // Set before the callback, so that Finished() is already true inside it. The object goes last,
  // since the callback is one of its members.
  _finished = true;
  if (_onFinishedCallback) _onFinishedCallback();
  GetObject().Destroy();
}
