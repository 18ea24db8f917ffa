/*
 * Presents a research gift and then what was in it. A click on RandomResearcherReward opens
 * ScreenRandomResearcherReward, where OpenScreen stores the reward and sets up the closed gift.
 * OnOpenPack plays the gift's animation, whose end runs Present; that picks money, card or skin,
 * waits until it has been shown and then removes the screen. ScreenRandomResearch is a separate
 * plain overlay that reports when it has closed.
 */
#include "progression/packs/ResearcherRewards.h"

#include "cards/rewards/WidgetItemUnlocked.h"
#include "cards/skins/WidgetCosmetic.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/rewards/RewardScreens.h"
#include "data/rewards/RewardService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/effects/Iris.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(RandomResearcherReward);
REGISTER_COMPONENT(ScreenRandomResearcherReward);
REGISTER_COMPONENT(ScreenRandomResearch);

namespace {
// Decides both the texts and the template of the gift, so the two always agree.
bool IsEpicGift(const ResearcherReward& reward) {
  return reward.Pool == MilestoneRewards::RewardPoolSpecial;
}
}  // namespace

void DescribeResearcherReward(DataSubject& subject, const ResearcherReward& reward) {
  const bool isEpic = IsEpicGift(reward);
  subject.Set(BoolDataElement(isEpic), "Epic");
  subject.Set(StringDataElement(isEpic ? "Special Research Reward" : "Research Reward"), "Header");
  subject.Set(
      StringDataElement(
          isEpic
              ? "A special gift from Tavo Tech! Contains a new card, Legendary skin, or currency."
              : "A gift from Tavo Tech! Contains a new card, new skin, or currency."),
      "Description");
}

void RandomResearcherReward::Present(std::function<void()> onComplete) {
  _onComplete = std::move(onComplete);
  GetService<AudioManagerService>()->PlaySfxUI("Random Researcher Reward");
  _anim->Trigger("Open");
}

void RandomResearcherReward::OnComplete() {
  // Taken out before the call, so a second end of the animation does nothing.
  if (const auto callback = std::exchange(_onComplete, {})) callback();
}

void RandomResearcherReward::OnClick() {
  // The reward is copied into the callback, which therefore doesn't depend on this widget still
  // being there.
  GetService<ScreenManager>()->Get<ScreenRandomResearcherReward>(
      [reward = _reward](ScreenRandomResearcherReward& screen) { screen.OpenScreen(reward); });
}

void ScreenRandomResearcherReward::OpenScreen(const ResearcherReward& reward) {
  _reward = reward;
  DescribeResearcherReward(*_dataSubject, reward);
  // A reward without a type can't be opened yet, so the player gets the description and a button
  // to close. One of the two buttons is active at a time.
  _openButton->SetActive(!reward.Type.empty());
  _closeButton->SetActive(reward.Type.empty());
  if (_rewardWidget) _rewardWidget->GetObject().Discard();
  _rewardWidget =
      Instantiate(IsEpicGift(reward) ? _epicRewardTemplate : _commonRewardTemplate, _contentRoot);
  // If the screen is already open, its content has just been exchanged and there is nothing to
  // open again.
  if (GetObject().IsActive()) return;
  GetObject().SetActive(true);
  _screen->Open();
}

void ScreenRandomResearcherReward::OnOpenPack() {
  // Hidden at once, so that the gift can't be opened a second time during its animation.
  _openButton->SetActive(false);
  _rewardWidget->Present([this] { Run(Present()); });
}

Task ScreenRandomResearcherReward::Present() {
  const bool isItem = _reward.Type == "Card" || _reward.Type == "Skin";
  // A card or skin with a rebate is presented as money: a skin with an amount of 50 goes this way,
  // one with 0 goes to PresentSkin.
  if (!isItem || _reward.Rebate.Amount > 0) {
    co_await PresentMoney(_reward.GetMoney());
  } else if (_reward.Type == "Card") {
    co_await PresentCard();
  } else {
    co_await PresentSkin();
  }
  // With the scene off and no presenter active there is nothing left to see, and the object can go
  // without a closing animation.
  IsEmpty() ? DestroySelf() : OnCloseScreen();
}

Task ScreenRandomResearcherReward::LeaveScene() {
  // The gift stays visible until something covers it; switching it off sooner would leave a gap.
  co_await GetService<ScreenManager>()->Covered();
  _scene->SetActive(false);
}

bool ScreenRandomResearcherReward::IsEmpty() const {
  return !_scene->IsActive() && !(_presenter && _presenter->GetObject().IsActive());
}

bool ScreenRandomResearcherReward::IsClosing() const {
  return _presenter && _presenter->Get<Iris>()->IsClosing();
}

Task ScreenRandomResearcherReward::PresentCard() {
  const CardDbRecord* card = GetService<CardDatabaseService>()->TryGetRecord(_reward.Id);
  // For an unknown card no presenter is made and the scene stays active, so Present goes on to
  // close the screen in the usual way.
  if (!card) co_return;
  _presenter = Instantiate(_itemUnlockedTemplate, _newContentRoot);
  // Started before LeaveScene and awaited after it, so that both run side by side.
  const TaskHandle celebration = _presenter->PlayCardUnlockedSequence(*card);
  Run(LeaveScene());
  co_await celebration;
}

Task ScreenRandomResearcherReward::PresentSkin() {
  _clickToClose = true;
  _presenter = Instantiate(_itemUnlockedTemplate, _newContentRoot);
  WidgetCosmetic& tile = Instantiate(_widgetCosmeticTemplate, *_presenter);
  tile.NetworkInjectData(
      GetService<CosmeticDatabaseService>()->GetCosmeticById(int32_t(_reward.Id)), true, true);
  tile.SetIsSelected(false);
  tile.ToggleLockAssets(false);
  _presenter->PlayCosmeticUnlockedSequence(tile);
  Run(LeaveScene());
  // Ends on a skip or when the presenter has gone inactive by itself, whichever comes first.
  co_await Until([&] { return _mouseSkip || !_presenter->GetObject().IsActive(); });
}

Task ScreenRandomResearcherReward::PresentMoney(Reward money) {
  if (money.Type.empty()) co_return;
  // Whoever waits for the end has it shown at once, over his own screen.
  const RewardClaim claim{.RewardResult = money};
  GetService<RewardService>()->ProcessRewardClaims({claim}, {}, [] {});
  // Awaited here, unlike for cards and skins: asked too early, the manager might not have the
  // rewards screen yet, and the wait below would be over before it began.
  co_await LeaveScene();
  auto* screens = GetService<ScreenManager>();
  co_await Until([screens] { return !screens->TryGet<IRewardsCollected>(); });
}

void ScreenRandomResearcherReward::OnCloseScreen() {
  _screen->Close([this] { DestroySelf(); });
}

void ScreenRandomResearch::OpenScreen(std::function<void()> onClose) {
  _onClose = std::move(onClose);
  GetObject().SetActive(true);
  _screen->Open();
}

void ScreenRandomResearch::CloseScreen() {
  _screen->Close([this] {
    // Called once the screen has closed but before the object is destroyed, because the callback
    // belongs to it.
    if (_onClose) _onClose();
    GetObject().Destroy();
  });
}
