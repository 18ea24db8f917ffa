/*
 * Shows the daily challenge with its reward, the player's counts, a histogram of attempts and the
 * time until the next reset. The challenge comes from the caller or the carousel and is kept as
 * _reward and _scenario, while the numbers are read from DailyChallengeService at each update.
 * UpdateUI therefore needs ShowChallenge to have run first, or the reward widget has no valid
 * reward to show. Open starts the countdown, which runs beside all this.
 */
#include "modes/daily/DailyChallengeScreen.h"

#include "cards/rewards/RewardWidget.h"
#include "core/assets/AssetLoader.h"
#include "data/game/GameModeDatabaseService.h"
#include "data/modes/DailyChallengeService.h"
#include "data/rewards/RewardService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "modes/entry/GameModeScreen.h"
#include "protocol/lobby/MatchRequests.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(GraphBarView);
REGISTER_COMPONENT(DailyChallengeScreen);

// The bar's height is its share of the largest value: 3 of 12 fills a quarter. Tiny shares are
// raised to 0.01 so that they remain visible, as with 1 of 500. Zero leaves before the division
// and shows the zero state instead.
void GraphBarView::NetworkInjectData(const std::string& label, int value, int maxValue,
                                     bool highlight) {
  _label->SetText(label);
  _zeroState->SetActive(value <= 0);
  _bar->GetObject().SetActive(value > 0);
  if (value <= 0) return;
  _value->Say("{0:N0}", {value});
  _bar->SetAnchors({0, 0}, {1, std::max(float(value) / float(maxValue), 0.01f)});
  _barImage->SetColor(highlight ? _highlightedBarColor : _barColor);
}

void DailyChallengeScreen::Enabled() {
  Listen(&DailyChallengeScreen::OnRewardEntryUpdated);
  Follow<DailyChallengeService>(*this, &DailyChallengeScreen::UpdateUI);
  Follow<GameModeDatabaseService>(*this, &DailyChallengeScreen::OnCarousel);
}

void DailyChallengeScreen::OnCarousel() {
  const CarouselMessage today =
      GetService<GameModeDatabaseService>()->GetCarouselMessage(GameMode::Scenario);
  if (today.GameData.ScenarioId == 0) return;
  // Has to be compared before ShowChallenge overwrites _scenario. If the scenario is the same, the
  // button keeps the text it was given.
  const bool isAnother = today.GameData.ScenarioId != _scenario;  // midnight has passed
  ShowChallenge(today);
  if (isAnother) UpdateButtons("PLAY");
  UpdateUI();
}

void DailyChallengeScreen::ShowChallenge(const CarouselMessage& challenge) {
  _reward = challenge.GameData.Reward;
  _scenario = challenge.GameData.ScenarioId;
  _screenBase->NetworkInjectData(
      challenge.Title, challenge.Header, challenge.Body,
      GetService<AssetLoader>()->TryToGetValidAssetKeyForSprite(challenge.AssetKeyArt));
}

void DailyChallengeScreen::NetworkInjectData(const CarouselMessage& challenge,
                                             const RewardEntry& rewardEntry,
                                             const std::string& buttonText) {
  ShowChallenge(challenge);
  UpdateButtons(buttonText);
  UpdateUI();
  // Comes after UpdateUI, which shows the service's own entry and would replace this one. The
  // request then asks for newer data.
  if (rewardEntry.Id != 0) UpdateRewardEntry(rewardEntry);
  GetService<DailyChallengeService>()->Request();
}

void DailyChallengeScreen::Open() {
  // A second call while the screen is active must not start another countdown loop.
  if (GetObject().IsActive()) return;
  GetObject().SetActive(true);
  Run(WatchRefreshTimer());
  _screenBase->Screen()->Open();
}

void DailyChallengeScreen::Close() {
  _screenBase->Screen()->Close([this] {
    if (_actionClosed) _actionClosed();
    GetObject().Destroy();
  });
}

void DailyChallengeScreen::UpdateButtons(const std::string& buttonText) {
  _screenBase->ClearButtons();
  ShowModeLock(_screenBase->CreatePrimaryButton(buttonText, [this] { OnPlayClick(); }),
               GameType::DailyChallenge);
}

void DailyChallengeScreen::OnPlayClick() {
  // Plays the scenario that is on display, as ShowChallenge stored it last.
  _screenBase->Play(MatchPlayDailyChallengeRequest{.ScenarioId = _scenario});
}

void DailyChallengeScreen::UpdateUI() {
  const DailyChallengePlayerData& data = GetService<DailyChallengeService>()->Data();
  _winCountText->Say("{0:N0}", {data.LifetimeWins});
  _currentStreakCountText->Say("{0:N0}", {data.CurrentStreak});
  _highestStreakCountText->Say("{0:N0}", {data.HighestStreak});
  _todaysAttemptsText->Say("{0:N0}", {data.Attempts});
  UpdateHistogram();
  UpdateRewardEntry(data.RewardEntry);
}

void DailyChallengeScreen::UpdateHistogram() {
  const DailyChallengeService& daily = *GetService<DailyChallengeService>();
  const auto counts = daily.CompletionsByAttempts();
  const int last = int(counts.size());
  // The last bar stands for its number and all above. With 6 bars, 9 attempts highlight the sixth,
  // labelled "6+". Until the challenge is completed this is 0, which matches no bar, as they count
  // from 1.
  const int todays = daily.Completed() ? std::min(daily.Data().Attempts, last) : 0;
  // The bars are kept, so that they don't grow anew with each answer.
  while (_bars->ChildCount() < last) Instantiate(_attemptNumberBarTemplate, _bars);
  // With no counts the loop doesn't run, so max is never asked of an empty range.
  for (int attempts = 1; attempts <= last; ++attempts) {
    GraphBarView& bar = *_bars->Child(attempts - 1)->Get<GraphBarView>();
    bar.NetworkInjectData(std::to_string(attempts) + (attempts == last ? "+" : ""),
                          counts[size_t(attempts - 1)], std::ranges::max(counts),
                          attempts == todays);
  }
}

void DailyChallengeScreen::UpdateRewardEntry(const RewardEntry& entry) {
  // Without a valid reward the widget is hidden, though it is still initialized.
  _rewardWidget->GetObject().SetActive(_reward.IsValid());
  _rewardWidget->Initialize(_reward, entry);
}

void DailyChallengeScreen::OnRewardEntryUpdated(const RewardEntryUpdated& event) {
  const DailyChallengeService& daily = *GetService<DailyChallengeService>();
  // Updates for other rewards are ignored, and so are all until the service has loaded an entry to
  // compare with.
  if (daily.IsLoaded() && event.RewardEntry.Id == daily.Data().RewardEntry.Id)
    UpdateRewardEntry(event.RewardEntry);
}

Task DailyChallengeScreen::WatchRefreshTimer() {
  // The reset time is read anew each second, so the countdown goes on to the next day by itself.
  // An empty text hides it.
  for (;;) {
    const std::string left = DailyChallengeService::FormatTimeLeft(
        GetService<DailyChallengeService>()->NextReset() - DateTime::UtcNow());
    _timeResetText->SetText(left);
    _countdown->SetActive(!left.empty());
    co_await Pause(1, Pause::Clock::Real);
  }
}
