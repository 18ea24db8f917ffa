/*
 * Plays the rewards that wait in MilestoneService, one kind after another, as a chain of
 * coroutines. ShowMilestoneRewards works on the service's own lists by reference. ShowEach and
 * ShowTogether pass their entries to screens, and DropSeen takes an entry out only when its screen
 * is done. A sequence that is cut off halfway therefore leaves the unseen entries in the lists.
 * Darken puts the backdrop behind the screens and lifts it at the end.
 */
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

// Takes entries from the front, so those appended while a screen was open stay. If 3 were shown
// and the list has been emptied since, min gives 0 and nothing is erased, where begin() + 3 would
// run past the end.
template <class T>
void MilestoneRewardSequence::DropSeen(std::vector<T>& rewards, size_t count) {
  rewards.erase(rewards.begin(), rewards.begin() + ptrdiff_t(std::min(count, rewards.size())));
  GetService<MilestoneService>()->KeepRewards();
}

void MilestoneRewardSequence::Darken(bool dark) {
  DispatchEvent(SequenceEnded{});
  // A fade-out still running would compete for the same alpha, and its end would switch the
  // backdrop off behind the new screen.
  StopTweens(*_rewardsBackground);
  // It has to be active before it can be seen fading in. On the way out it stays active until
  // OnComplete, but lets touches through from the start of the fade.
  if (dark) _rewardsBackground->GetObject().SetActive(true);
  _rewardsBackground->SetBlocksTouches(dark);
  FadeTo(*_rewardsBackground, dark ? 1 : 0, 0.2).OnComplete(this, [this, dark] {
    _rewardsBackground->GetObject().SetActive(dark);
  });
}

template <class Screen>
Task MilestoneRewardSequence::Present(std::function<void(Screen&)> show) {
  Darken(true);
  co_await GetService<ScreenManager>()->Show<Screen>(show);
  // A scene that ends takes it and the road with it. Then this goes no further, and the reward
  // waits.
  co_await NextFrame();
}

// Asks for the front entry anew in each round, so entries that arrive during a screen are shown
// too. The show method takes its T by value and keeps its own copy while the list changes. One
// that returns early, because the reward can't be shown, still has its entry dropped; otherwise
// the loop would never end.
template <class T>
Task MilestoneRewardSequence::ShowEach(std::vector<T>& rewards,
                                       Task (MilestoneRewardSequence::*show)(T)) {
  while (!rewards.empty()) {
    co_await (this->*show)(rewards.front());
    DropSeen(rewards, 1);
  }
}

Task MilestoneRewardSequence::ShowTogether(std::vector<Reward>& rewards) {
  if (rewards.empty()) co_return;
  // A copy, because the list can grow while the screen is open. With 3 shown and 2 more arriving,
  // all.size() is still 3, and the 2 new ones stay in the list.
  const std::vector<Reward> all = rewards;
  const auto show = [&](ScreenRewardsCollected& screen) { screen.Present(all, false, false); };
  co_await Present<ScreenRewardsCollected>(show);
  DropSeen(rewards, all.size());
}

Task MilestoneRewardSequence::ShowMilestoneRewards() {
  auto* road = GetService<MilestoneService>();
  RoadRewards& rewards = road->NewRewards();
  co_await ShowEach(rewards.BackgroundRewards, &MilestoneRewardSequence::ShowBackground);
  co_await ShowEach(rewards.CutsceneRewards, &MilestoneRewardSequence::ShowCutscene);
  co_await ShowEach(rewards.NewPros, &MilestoneRewardSequence::ShowPro);
  co_await ShowEach(rewards.NewGameTypes, &MilestoneRewardSequence::ShowGameMode);
  co_await ShowEach(rewards.ActivatedCards, &MilestoneRewardSequence::ShowActivation);
  co_await ShowTogether(rewards.Rebates);
  co_await ShowEach(rewards.CardPacks, &MilestoneRewardSequence::OpenPack);
  co_await ShowEach(rewards.ProDeckIds, &MilestoneRewardSequence::ShowProDeck);
  co_await ShowTogether(rewards.CurrencyRewards);
  co_await ShowEach(rewards.ResearcherRewards, &MilestoneRewardSequence::ShowResearcherReward);

  // The next gain has its turn after this one.
  const bool goesOn = road->IsOpeningRoad() ||
                      GetService<SequenceManager>()->IsWaiting(SequenceTag::ResearchRoadRewards);
  // Only a run with nothing behind it clears the lists; clearing earlier would wipe what the next
  // run has to show.
  if (!goesOn) {
    road->ClearRewards();
    GetService<CurrencyService>()->ShowAll();
  }
  Darken(false);
  // Sent even if all lists were empty or another run follows, so whoever waits for it hears of
  // every run that gets this far.
  DispatchEvent(TutorialCheckpoint{"MilestoneRewardsComplete"});
}

Task MilestoneRewardSequence::ShowBackground(BackgroundReward background) {
  const auto show = [&](ScreenBackgroundReward& screen) {
    const auto* road = GetService<MilestoneService>();
    const size_t level = road->CurrentResearchLevel();
    // Levels count from 1 and the list from 0, so level 3 reads index 2. At level 0, or beyond the
    // list, the background is presented without a milestone.
    if (level >= 1 && level <= road->OrderedMilestones().size()) {
      screen.ParseMilestone(road->OrderedMilestones()[level - 1]);
    }
    screen.Present(background);
  };
  co_await Present<ScreenBackgroundReward>(show);
}

Task MilestoneRewardSequence::ShowCutscene(uint32_t cutsceneId) {
  if (FindCutscene(*this, cutsceneId).Id == 0) co_return;
  // Shared with the callback, which may outlive this coroutine if the scene ends first; a
  // reference to a local would then dangle.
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

// SplashScreens opens this one instead of ScreenManager, so the steps of Present are repeated
// here: the backdrop first, and a frame's wait before the entry is dropped.
Task MilestoneRewardSequence::ShowActivation(uint32_t cardId) {
  Darken(true);
  co_await GetService<SplashScreens>()->ShowCardActivation(cardId);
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
  // An unknown deck is passed over, and ShowEach then drops its id.
  if (deck.Id == 0) co_return;
  // Set on the local copy that the screen gets.
  deck.Unlocked = true;
  const auto show = [&deck](ProDeckUnlockedScreen& screen) { screen.PlayUnlockSequence(deck); };
  co_await Present<ProDeckUnlockedScreen>(show);
}

Task MilestoneRewardSequence::ShowResearcherReward(ResearcherReward reward) {
  const auto show = [&](ScreenRandomResearcherReward& screen) { screen.OpenScreen(reward); };
  co_await Present<ScreenRandomResearcherReward>(show);
}
