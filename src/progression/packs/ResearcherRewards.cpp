#include "progression/packs/ResearcherRewards.h"

#include "cards/rewards/WidgetItemUnlocked.h"
#include "cards/skins/WidgetCosmetic.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/rewards/RewardService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(RandomResearcherReward);
REGISTER_COMPONENT(ScreenRandomResearcherReward);
REGISTER_COMPONENT(ScreenRandomResearch);

namespace {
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
  if (const auto callback = std::exchange(_onComplete, {})) callback();
}

void RandomResearcherReward::OnClick() {
  GetService<ScreenManager>()->Get<ScreenRandomResearcherReward>(
      [reward = _reward](ScreenRandomResearcherReward& screen) { screen.OpenScreen(reward); });
}

void ScreenRandomResearcherReward::OpenScreen(const ResearcherReward& reward) {
  _reward = reward;
  DescribeResearcherReward(*_dataSubject, reward);
  _openButton->SetActive(!reward.Type.empty());
  _closeButton->SetActive(reward.Type.empty());
  if (_rewardWidget) _rewardWidget->GetObject().Discard();
  _rewardWidget =
      Instantiate(IsEpicGift(reward) ? _epicRewardTemplate : _commonRewardTemplate, _contentRoot);
  if (GetObject().IsActive()) return;
  GetObject().SetActive(true);
  _screen->Open();
}

void ScreenRandomResearcherReward::OnOpenPack() {
  _openButton->SetActive(false);
  _rewardWidget->Present([this] { Run(Present()); });
}

Task ScreenRandomResearcherReward::LeaveScene() {
  co_await Pause(1);
  _scene->SetActive(false);
}

Task ScreenRandomResearcherReward::Present() {
  Run(LeaveScene());
  const bool isItem = _reward.Type == "Card" || _reward.Type == "Skin";
  if (!isItem || _reward.Rebate.Amount > 0) {
    co_await PresentMoney(_reward.GetMoney());
  } else if (_reward.Type == "Card") {
    co_await PresentCard();
  } else {
    co_await PresentSkin();
  }
  OnCloseScreen();
}

Task ScreenRandomResearcherReward::PresentCard() {
  const CardDbRecord* card = GetService<CardDatabaseService>()->TryGetRecord(_reward.Id);
  if (!card) co_return;
  co_await Instantiate(_itemUnlockedTemplate, _newContentRoot).PlayCardUnlockedSequence(*card);
}

Task ScreenRandomResearcherReward::PresentSkin() {
  _clickToClose = true;
  WidgetCosmetic& tile = Instantiate(_widgetCosmeticTemplate, _newContentRoot);
  tile.NetworkInjectData(
      GetService<CosmeticDatabaseService>()->GetCosmeticById(int32_t(_reward.Id)), true, true);
  tile.SetIsSelected(false);
  tile.ToggleLockAssets(false);
  WidgetItemUnlocked& presenter = Instantiate(_itemUnlockedTemplate, _newContentRoot);
  presenter.PlayCosmeticUnlockedSequence(tile);
  co_await Until([&] { return _mouseSkip || !presenter.GetObject().IsActive(); });
}

Task ScreenRandomResearcherReward::PresentMoney(Reward money) {
  if (money.Type.empty()) co_return;
  // The screen stays behind the reward, so that whoever waits for it doesn't cover that.
  const auto isSeen = std::make_shared<bool>(false);
  const RewardClaim claim{.RewardResult = money};
  GetService<RewardService>()->ProcessRewardClaims({claim}, {}, [isSeen] { *isSeen = true; });
  co_await Until([&] { return *isSeen; });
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
    if (_onClose) _onClose();
    GetObject().Destroy();
  });
}
