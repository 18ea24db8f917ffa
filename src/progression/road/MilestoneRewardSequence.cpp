#include "progression/road/MilestoneRewardSequence.h"

#include "collection/decks/ProDeckScreens.h"
#include "core/scenes/ScreenManager.h"
#include "core/scenes/SequenceManager.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/progression/MilestoneService.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "progression/packs/ResearcherRewards.h"
#include "progression/packs/ScreenBackgroundReward.h"
#include "progression/rewards/ScreenRewardsCollected.h"
#include "progression/unlocks/SplashScreens.h"
#include "progression/unlocks/WidgetNewGameMode.h"
#include "progression/unlocks/WidgetNewProfessional.h"
#include "shop/packs/ScreenRewardCardPack.h"
#include "ui/ways/Cutscenes.h"
#include "ui/ways/TutorialEvents.h"

REGISTER_COMPONENT(MilestoneRewardSequence);

namespace {
bool HoldsCard(const ResearchPack& pack) {
  return pack.Result.CardId != 0 && pack.Contents.CardIds.size() == 1;
}
bool IsActivation(const ResearchPack& pack) {
  return HoldsCard(pack) && pack.Result.RebateType.empty();
}
bool HoldsSeveralCards(const ResearchPack& pack) {
  return pack.Contents.CardIds.size() > 1;
}
}  // namespace

void MilestoneRewardSequence::Darken(bool dark) {
  StopTweens(*_rewardsBackground);
  if (dark) _rewardsBackground->GetObject().SetActive(true);
  FadeTo(*_rewardsBackground, dark ? 1 : 0, 0.2).OnComplete(this, [this, dark] {
    _rewardsBackground->GetObject().SetActive(dark);
  });
}

template <class Screen>
Task MilestoneRewardSequence::Present(std::function<void(Screen&)> show) {
  Darken(true);
  co_await GetService<ScreenManager>()->Show<Screen>(show);
  // A scene that ends takes it and the road along. Then this goes no further, and the reward waits.
  co_await NextFrame();
}

template <class T>
Task MilestoneRewardSequence::ShowEach(std::vector<T>& rewards,
                                       Task (MilestoneRewardSequence::*show)(T),
                                       bool (*isIt)(const T&)) {
  const auto next = [&] { return std::ranges::find_if(rewards, isIt); };
  while (next() != rewards.end()) {
    co_await (this->*show)(*next());
    if (next() != rewards.end()) rewards.erase(next());
  }
}

Task MilestoneRewardSequence::ShowMilestoneRewards() {
  auto* road = GetService<MilestoneService>();
  RoadRewards& rewards = road->NewRewards();
  co_await ShowEach(rewards.BackgroundRewards, &MilestoneRewardSequence::ShowBackground);
  co_await ShowEach(rewards.CutsceneRewards, &MilestoneRewardSequence::ShowCutscene);
  co_await ShowEach(rewards.NewPros, &MilestoneRewardSequence::ShowPro);
  // What everybody begins with is no news, unless it comes with something that is.
  const auto isEarned = [&](GameType type) { return road->GetLevelForGameTypeUnlock(type) > 1; };
  if (std::ranges::any_of(rewards.NewGameTypes, isEarned)) {
    co_await ShowEach(rewards.NewGameTypes, &MilestoneRewardSequence::ShowGameMode);
  }
  co_await ShowResearchPacks(rewards.ResearchPacks);
  co_await ShowEach(rewards.ProDeckIds, &MilestoneRewardSequence::ShowProDeck);
  co_await ShowCollected(rewards.CurrencyRewards);
  rewards.CurrencyRewards.clear();
  co_await ShowEach(rewards.ResearcherRewards, &MilestoneRewardSequence::ShowResearcherReward);

  // The next gain has its turn after this one.
  const bool goesOn = road->IsOpeningRoad() ||
                      GetService<SequenceManager>()->IsWaiting(SequenceTag::ResearchRoadRewards);
  if (!goesOn) {
    road->ClearRewards();
    GetService<CurrencyService>()->ShowAll();
  }
  Darken(false);
  DispatchEvent(TutorialCheckpoint{"MilestoneRewardsComplete"});
}

Task MilestoneRewardSequence::ShowBackground(BackgroundReward background) {
  const auto show = [&](ScreenBackgroundReward& screen) {
    const auto* road = GetService<MilestoneService>();
    const size_t level = road->CurrentResearchLevel();
    if (level >= 1 && level <= road->OrderedMilestones().size()) {
      screen.ParseMilestone(road->OrderedMilestones()[level - 1]);
    }
    screen.Present(background);
  };
  co_await Present<ScreenBackgroundReward>(show);
}

Task MilestoneRewardSequence::ShowCutscene(uint32_t cutsceneId) {
  if (FindCutscene(*this, cutsceneId).Id == 0) co_return;
  const auto isOver = std::make_shared<bool>(false);
  PlayDiscoveryRoadCutscene(*this, cutsceneId, [isOver] { *isOver = true; });
  co_await Until([&] { return *isOver; });
  co_await NextFrame();
}

Task MilestoneRewardSequence::ShowPro(int32_t proId) {
  const auto show = [proId](WidgetNewProfessional& reveal) { reveal.Show(proId); };
  co_await Present<WidgetNewProfessional>(show);
}

Task MilestoneRewardSequence::ShowGameMode(GameType type) {
  const auto show = [type](WidgetNewGameMode& popUp) { popUp.Show(type); };
  co_await Present<WidgetNewGameMode>(show);
}

Task MilestoneRewardSequence::ShowResearchPacks(std::vector<ResearchPack>& packs) {
  co_await ShowEach(packs, &MilestoneRewardSequence::ShowActivation, IsActivation);
  std::vector<Reward> rebates;
  for (const ResearchPack& pack : packs) {
    if (!HoldsCard(pack)) continue;
    rebates.push_back({.Type = std::string(RewardType::CardBytes),
                       .Amount = int32_t(pack.RebateAmount),
                       .Data = {.Ids = {int32_t(pack.Result.CardId)}}});
  }
  co_await ShowCollected(rebates);
  std::erase_if(packs, HoldsCard);
  co_await ShowEach(packs, &MilestoneRewardSequence::OpenPack, HoldsSeveralCards);
}

Task MilestoneRewardSequence::ShowActivation(ResearchPack pack) {
  Darken(true);
  co_await GetService<SplashScreens>()->ShowCardActivation(pack.Result.CardId);
  co_await NextFrame();
}

Task MilestoneRewardSequence::OpenPack(ResearchPack pack) {
  const auto show = [&pack](ScreenRewardCardPack& screen) {
    screen.Initialize(pack);
    screen.Present();
  };
  co_await Present<ScreenRewardCardPack>(show);
}

Task MilestoneRewardSequence::ShowProDeck(uint32_t deckId) {
  DeckModel deck = GetService<DeckDatabaseService>()->GetDeck(DeckType::Pro, deckId);
  if (deck.Id == 0) co_return;
  deck.Unlocked = true;
  const auto show = [&deck](ProDeckUnlockedScreen& screen) { screen.PlayUnlockSequence(deck); };
  co_await Present<ProDeckUnlockedScreen>(show);
}

Task MilestoneRewardSequence::ShowCollected(std::vector<Reward> rewards) {
  if (rewards.empty()) co_return;
  const auto show = [&](ScreenRewardsCollected& screen) { screen.Present(rewards, false, false); };
  co_await Present<ScreenRewardsCollected>(show);
}

Task MilestoneRewardSequence::ShowResearcherReward(ResearcherReward reward) {
  const auto show = [&](ScreenRandomResearcherReward& screen) { screen.OpenScreen(reward); };
  co_await Present<ScreenRandomResearcherReward>(show);
}
