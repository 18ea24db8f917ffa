#include "progression/road/MilestoneRewardSequence.h"

#include "collection/decks/ProDeckScreens.h"
#include "core/scenes/ScreenManager.h"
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
}

Task MilestoneRewardSequence::ShowMilestoneRewards() {
  const RoadRewards rewards = GetService<MilestoneService>()->TakeRewards();
  for (const BackgroundReward& each : rewards.BackgroundRewards) co_await ShowBackground(each);
  for (uint32_t id : rewards.CutsceneRewards) co_await ShowCutscene(id);
  for (int32_t id : rewards.NewPros) {
    const auto show = [id](WidgetNewProfessional& reveal) { reveal.Show(id); };
    co_await Present<WidgetNewProfessional>(show);
  }
  co_await ShowNewGameModes(rewards.NewGameTypes);
  co_await ShowResearchPacks(rewards.ResearchPacks);
  for (uint32_t id : rewards.ProDeckIds) co_await ShowProDeck(id);
  co_await ShowCollected(rewards.CurrencyRewards);
  for (const ResearcherReward& each : rewards.ResearcherRewards) {
    co_await ShowResearcherReward(each);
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
}

Task MilestoneRewardSequence::ShowNewGameModes(std::vector<GameType> types) {
  // What everybody begins with is no news, unless it comes with something that is.
  const auto isEarned = [this](GameType type) {
    return GetService<MilestoneService>()->GetLevelForGameTypeUnlock(type) > 1;
  };
  if (std::ranges::none_of(types, isEarned)) co_return;
  for (GameType type : types) {
    const auto show = [type](WidgetNewGameMode& popUp) { popUp.Show(type); };
    co_await Present<WidgetNewGameMode>(show);
  }
}

Task MilestoneRewardSequence::ShowResearchPacks(std::vector<ResearchPack> packs) {
  std::vector<Reward> rebates;
  for (const ResearchPack& pack : packs) {
    if (pack.Result.CardId == 0 || pack.Contents.CardIds.size() != 1) continue;
    if (pack.Result.RebateType.empty()) {
      Darken(true);
      co_await GetService<SplashScreens>()->ShowCardActivation(pack.Result.CardId);
    } else {
      rebates.push_back({.Type = std::string(RewardType::CardBytes),
                         .Amount = int32_t(pack.RebateAmount),
                         .Data = {.Ids = {int32_t(pack.Result.CardId)}}});
    }
  }
  co_await ShowCollected(rebates);
  for (const ResearchPack& pack : packs) {
    if (pack.Contents.CardIds.size() <= 1) continue;
    const auto show = [&pack](ScreenRewardCardPack& screen) {
      screen.Initialize(pack);
      screen.Present();
    };
    co_await Present<ScreenRewardCardPack>(show);
  }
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
