/*
 * Takes a match from the server's game-over command to the end state. OnGameOverCommand stores the
 * result, decides whose side counts as local, fills the bound data and the reward tiles, then
 * starts Present, directly or after a pop-up that says why the match ended. Present is a coroutine
 * that runs in step with the animator: it triggers the animation, and the animation reports its
 * moments back through Reach, which the coroutine awaits before the rewards, the ratings and the
 * end. Nearly everything reads the result through LocalResult and OpponentResult, so the stored
 * command and _wasVictory must be set first.
 */
#include "match/ending/WinScreenAnimator.h"

#include "cards/card/CardTouchController.h"
#include "cards/missions/MissionWidgets.h"
#include "cards/rewards/RewardWidget.h"
#include "core/GameEventDispatcher.h"
#include "core/ListenToAny.h"
#include "core/ShowPopup.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/CoversMenu.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckEvents.h"
#include "data/missions/MissionsService.h"
#include "data/player/PlayerInfoService.h"
#include "data/progression/RankService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Texts.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Layout.h"
#include "match/ending/WidgetRating.h"
#include "match/pause/PauseButtonAndScreen.h"
#include "menu/people/ScreenPlayerStatsInspector.h"
#include "menu/profile/PlayerProfileDataSubject.h"
#include "net/playback/Player.h"
#include "progression/rewards/RevealWidgets.h"
#include "protocol/match/ProfessionalMoments.h"
#include "protocol/match/Turns.h"
#include "protocol/shop/CurrencyWidgets.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(WinScreenAnimator);

namespace {
/// How long the friends on the board cheer, or hang their heads.
constexpr Seconds kLastLookAtBoard = 3;
constexpr Seconds kAfterRatings = 2;
// From the start of one reveal to the start of the next, not from the end of one.
constexpr Seconds kBetweenReveals = 0.25;
constexpr Color kWinnerBacking = Color::Hex(0xFD2ACF);
constexpr Color kLoserBacking = Color::Hex(0x333333);
}  // namespace

// The object puts itself to sleep at the end, so the listeners have to work while it is inactive:
// it is OnGameOverCommand that leads to StartPresentation, which wakes it.
void WinScreenAnimator::Created() {
  Listen(&WinScreenAnimator::OnRound);
  Listen(&WinScreenAnimator::OnGameOverCommand);
  Listen(&WinScreenAnimator::OnCentralCircuitShowButtonCommand);
  ListenToAny<MissionsReceived>(*this, &WinScreenAnimator::InitializeMissionWidget);
  ListenToAny<PlayerCardsUpated>(*this, &WinScreenAnimator::ShowBytes);
  ListenToAny<DeckValidationFailed>(*this, &WinScreenAnimator::LeaveToEditDeck);
  for (const auto& bar : {_ratingWidget, _ratingMax}) {
    bar->rankSeen.Add(this, [this] { _animator->Set("NewRank", false); });
  }
  GetObject().SetActive(false);
}

// Refers into _gameOverCommand, so the reference shows other contents once a later result is
// stored.
const PlayerGameResult& WinScreenAnimator::LocalResult() const {
  return _wasVictory ? _gameOverCommand.WinnerResult : _gameOverCommand.LoserResult;
}

const PlayerGameResult& WinScreenAnimator::OpponentResult() const {
  return _wasVictory ? _gameOverCommand.LoserResult : _gameOverCommand.WinnerResult;
}

// Compares with the stored command, so it has a meaning only after _gameOverCommand has been
// assigned.
bool WinScreenAnimator::IsSpectator() const {
  const PlayerId me = GetService<Player>()->currentId;
  return me != _gameOverCommand.WinnerResult.Id && me != _gameOverCommand.LoserResult.Id;
}

void WinScreenAnimator::OnCentralCircuitShowButtonCommand(const CentralCircuitShowButtonCommand&) {
  _shouldShowCentralCircuitButton = true;
}

// The result.

void WinScreenAnimator::OnGameOverCommand(const GameOverCommandV2& command) {
  UncoverMatch();
  // Stopped before anything is replaced, because a running Present reads _gameOverCommand and
  // walks _reveals, and both change below.
  _presentation.Stop();
  // Back to None, or the new presentation would run straight through the moments that the old one
  // had reached.
  _reached = Moment::None;
  _gameOverCommand = command;
  const PlayerId me = GetService<Player>()->currentId;
  // A spectator takes the side of P0. If P1 wins, this is false for him, and LocalResult gives the
  // loser, P0.
  _wasVictory = command.WinnerResult.Id == (IsSpectator() ? PlayerId::P0 : me);
  PublishResult();

  _reveals.clear();
  for (Object* tile : _rewardsContainer->Children()) tile->Discard();
  for (const Reward& reward : LocalResult().MatchRewards) SpawnReward(reward);

  const PlayerGameResult& loser = command.LoserResult;
  // A player who resigned himself knows the reason and goes straight to the results; his opponent
  // gets the pop-up.
  const bool hasGivenUp = loser.Id == me && loser.TerminationReason == TerminationPlayerQuit;
  // The winner may have the lower score, and neither would know why.
  const bool needsReason = loser.TerminationReason != TerminationNormal && !hasGivenUp;
  needsReason && !IsSpectator() ? TellWhoLeft() : StartPresentation();
  ReportResult();
}

// Runs when the result arrives and again in SetUpResults, since something may have opened during
// the last look at the board or the notice.
void WinScreenAnimator::UncoverMatch() {
  if (InEndState) return;
  for (const Object* screen : GetService<ScreenManager>()->Covers()) {
    const auto close = [cover = screen->Get<ICoversMenu>()] { cover->Close(); };
    // An overlay may still be on its way in, so its closing goes through OnceOpen; other covers
    // close directly.
    auto* overlay = screen->Get<OverlayScreen>();
    overlay ? overlay->OnceOpen(close) : close();
  }
}

void WinScreenAnimator::PublishResult() {
  const PlayerGameResult& mine = LocalResult();
  const PlayerGameResult& theirs = OpponentResult();
  // A pro without a name in the database gives an empty key instead of a portrait lookup.
  const auto portrait = [this](const PlayerGameResult& result, bool won, bool awayColors) {
    const std::string name =
        GetService<ProfessionalDatabaseService>()->GetRecord(result.ProId).Name;
    const auto face = won ? ProfessionalEmoteType::Win : ProfessionalEmoteType::Lose;
    return AssetKeyDataElement(
        name.empty() ? ""
                     : AssetLoaderExtensionMethods::GetPortraitAssetKey(name, face, awayColors));
  };
  DataSubject& data = *_resultsSubject;
  data.Set(BoolDataElement(_wasVictory), "Win");
  data.Set(StringDataElement(Texts::Say(_wasVictory ? "Win" : "Lose")), "Marquee");
  // The local score comes first, whoever won: 12 for the player and 15 for the opponent reads
  // "12-15".
  data.Set(StringDataElement(fmt::format("{}-{}", mine.Tavos, theirs.Tavos)), "CombinedScore");
  data.Set(portrait(mine, _wasVictory, false), "PlayerPro");
  // Away colors only when both sides play the same pro, to tell the two portraits apart.
  // InitializePlayerWidgets follows the same rule.
  data.Set(portrait(theirs, !_wasVictory, mine.ProId == theirs.ProId), "OpponentPro");
  data.Set(BoolDataElement(!mine.MatchRewards.empty()), "HasRewards");
  data.Set(BoolDataElement(_gameOverCommand.WasRanked), "WasRanked");
  // The rating before the match, because the presentation starts from there. ShowRatingChange
  // publishes again if the match crosses the border of the top rank.
  PublishMaxRank(mine.StatsPrev.Rating);
}

void WinScreenAnimator::PublishMaxRank(int32_t rating) {
  const auto* ranks = GetService<RankService>();
  _resultsSubject->Set(BoolDataElement(ranks->IsTopRank(ranks->GetStepForValue(rating).Step.Rank)),
                       "MaxRank");
}

void WinScreenAnimator::SpawnReward(const Reward& reward) {
  const Currency currency = RewardType::ToCurrency(reward.Type);
  // Only card bytes get a reveal, which RevealRewards starts later. Other rewards are plain tiles,
  // complete as soon as they are spawned.
  if (currency != Currency::CardByte) {
    RewardWidget& tile = Instantiate(_rewardTemplate, *_rewardsContainer);
    tile.Initialize(reward);
    tile.Get<DataSubject>()->Set(StringDataElement(CurrencyService::GetNameFromCurrency(currency)),
                                 "CurrencyName");
    return;
  }
  auto& reveal =
      *Instantiate(_bytesTemplate, *_rewardsContainer).Find<CardByteRevealWidget>(Search::All);
  const auto cardId = uint32_t(reward.Data.FirstId());
  reveal.Initialize(cardId, reward.Amount,
                    GetService<CardDatabaseService>()->GetPlayerCardData(cardId), true);
  // Listed before the cards are read again, so that ShowBytes finds this reveal when the update
  // arrives and can correct its total.
  _reveals.push_back(reveal);
  // After another match, or a restart, the client may have any state of the card.
  ReadAgain<CardDatabaseService>(*this);
  auto& touch = *reveal.Find<CardTouchController>();
  touch.SetupDefault();
  touch.OnShortPress = [this] {
    ShowPopup(*this, "Card Bytes",
              {.BodyText = "Go to Cards in your Collection to level them up!",
               .CloseButton = true,
               .ColorScheme = PopupData::ColorSchemeOptions::Default});
  };
}

void WinScreenAnimator::ShowBytes() {
  for (const Ref<CardByteRevealWidget>& reveal : _reveals) reveal->ShowTotal();
}

void WinScreenAnimator::InitializePlayerWidgets(PlayerProfileDataSubject& panel,
                                                const PlayerGameResult& result, bool samePro,
                                                bool won) {
  panel.SetPlayerData(result.PlayerInfo);
  panel.Set(BoolDataElement(won), "Victor");
  panel.Set(ColorDataElement(won ? kWinnerBacking : kLoserBacking), "BackingColor");

  const auto* player = GetService<Player>();
  // The local side keeps the home colors. The opponent has them too, unless both play the same
  // pro: then home is false for him and he gets the away colors.
  const bool isLocalSide = result.Id == player->GetIdFromOwner(PlayerSide::Player);
  const bool home = isLocalSide || !samePro;
  const ProfessionalDbRecord pro = player->GetProfessionalRecordFromId(result.Id);
  const Color first = pro.GetColor(home, false);
  const char* tag = isLocalSide ? "playerColor" : "opponentColor";
  _resultsSubject->Set(MaterialColorsDataElement({first, pro.GetColor(home, true)}), tag);
  _resultsSubject->Set(ColorDataElement(first), tag);
}

// Runs while the results are set up and again whenever missions arrive, so it has to handle both
// an empty list and a later full one. Only the first mission in the sorted order is shown.
void WinScreenAnimator::InitializeMissionWidget() {
  const std::vector<Mission> missions =
      GetService<MissionsService>()->GetMissionsSortedByCompletion();
  _noMissionText->SetActive(missions.empty());
  _missionWidget->GetObject().SetActive(!missions.empty());
  if (!missions.empty()) _missionWidget->ParseData(missions.front(), true);
}

void WinScreenAnimator::ShowShortcuts(bool shown) {
  _missionRow->SetActive(shown);
  _byteZoneButton->SetActive(shown);
}

std::string WinScreenAnimator::GetTerminationMessage(const std::string& leaver,
                                                     TerminationType reason) {
  if (reason == TerminationPlayerLostConnection) return Texts::Say("{0} Disconnected", {leaver});
  if (reason == TerminationPlayerQuit) return Texts::Say("{0} Resigned", {leaver});
  return "Match Terminated";
}

void WinScreenAnimator::TellWhoLeft() {
  // If another result comes while the notice is open, no second one appears. Closing the open
  // notice then presents the latest stored result.
  if (std::exchange(_awaitsNotice, true)) return;
  const PlayerGameResult& loser = _gameOverCommand.LoserResult;
  ShowPopup(
      *this, "Match Ended",
      {.BodyText = GetTerminationMessage(EscapeMarkup(loser.PlayerName), loser.TerminationReason),
       .ButtonTexts = {"OK"},
       .ColorScheme = PopupData::ColorSchemeOptions::Warning,
       .CloseAction = WhenGone(Later(&WinScreenAnimator::StartPresentation)),
       .IsGoodNews = _wasVictory});
}

// Showing it.

void WinScreenAnimator::StartPresentation() {
  // Cleared so that a later result can bring up its own notice.
  _awaitsNotice = false;
  GetObject().SetActive(true);
  _presentation = Run(Present());
}

// Both rating bars are prepared at the old rating before the first awaited moment, so they are
// ready when the animation gets to them. An unranked match has no rating part and waits for End
// directly.
Task WinScreenAnimator::Present() {
  if (_hasBegun) co_await WaitUnlessSkipped(kLastLookAtBoard);
  SetUpResults();
  _ratingMax->Initialize(LocalResult());
  co_await _ratingMax->Prepare();
  _ratingWidget->Initialize(LocalResult());
  co_await _ratingWidget->Prepare();

  co_await UntilReached(Moment::Rewards);
  co_await RevealRewards();
  co_await UntilReached(_gameOverCommand.WasRanked ? Moment::Rating : Moment::End);
  if (_gameOverCommand.WasRanked) co_await ShowRatings();
  ShowEndState();
}

void WinScreenAnimator::SetUpResults() {
  // It would cover them, and wait behind a mode's screen.
  if (auto* pauseMenu = GetWorld().Find<PauseButtonAndScreen>()) pauseMenu->SetPause(false);
  UncoverMatch();
  const bool offersAnother = OffersAnotherMatch();
  _animator->Trigger("Present");
  _animator->Set("ModeScreen", LeadsToModeScreen());
  _animator->Set("NewRank", BringsNewRank());
  _animator->Set("NoEndScreen", !offersAnother);
  _animator->Set("Toggle", _isFolded = false);
  // Folding the results away makes sense only if there was a round, and so a board to look at.
  SetToggleButton(offersAnother && _hasBegun);
  SetReplayButton(offersAnother);
  ShowShortcuts(EndsWithButtons());
  // The place depends on the unlocked feature, while the button in it depends on ShowShortcuts.
  _byteZonePlace->SetActive(GetService<PlayerInfoService>()->IsFeatureUnlocked("ByteZone"));

  const bool samePro = LocalResult().ProId == OpponentResult().ProId;
  InitializePlayerWidgets(*_playerProfile, LocalResult(), samePro, _wasVictory);
  InitializePlayerWidgets(*_opponentProfile, OpponentResult(), samePro, !_wasVictory);
  InitializeMissionWidget();
  GetService<AudioManagerService>()->PlaySfxUI(_wasVictory ? "Victory" : "Defeat");
}

void WinScreenAnimator::TellThatItCovers() {
  DispatchEvent(ResultsCoverMatch{});
}

Task WinScreenAnimator::WaitUnlessSkipped(Seconds length) {
  Pause pause(length);
  co_await Until([&] { return _skipRequested || pause.Over(); });
}

// Tests for "at least", as the moments are ordered. If a skip takes the animation straight to End,
// the waits for Rewards and Rating pass too.
Task WinScreenAnimator::UntilReached(Moment moment) {
  co_await Until([this, moment] { return _reached >= moment; });
}

void WinScreenAnimator::SetToggleButton(bool shown) {
  _toggleButtonRoot->GetObject().SetActive(shown);
}

// Without the replay button, the toggle's root drops out of the layout as well, so it takes up no
// room.
void WinScreenAnimator::SetReplayButton(bool shown) {
  _replayButton->SetActive(shown);
  _toggleButtonRoot->SetIgnoreLayout(!shown);
}

// The trigger moves the animator on, and the flag ends the waits in WaitUnlessSkipped. The short
// pauses between reveals heed neither.
void WinScreenAnimator::OnSkip() {
  _animator->Trigger("Skip");
  _skipRequested = true;
}

Task WinScreenAnimator::RevealRewards() {
  for (const Ref<CardByteRevealWidget>& reveal : _reveals) {
    Run(reveal->Reveal());
    co_await Pause(kBetweenReveals);
  }
}

Task WinScreenAnimator::ShowRatings() {
  auto* audio = GetService<AudioManagerService>();
  if (_gameOverCommand.ShowResults) {
    audio->PlayerSfxUIPostGameScreen("Banners Slide On Screen");
    audio->PlayerSfxUIPostGameScreen("Victory Defeat Banner Reveal");
    audio->PlayerSfxUIPostGameScreen("Tavos Confirmed");
  }
  if (!IsSpectator() && _gameOverCommand.ShowStats) {
    audio->PlayerSfxUIPostGameScreen("Victory Defeat Appear");
    if (DidLocalPlayersRatingChange(LocalResult())) co_await ShowRatingChange();
    // Cleared even if no bar ran or reported rankSeen, so the animator isn't left waiting for a
    // flag.
    _animator->Set("NewRank", false);
  }
  co_await WaitUnlessSkipped(kAfterRatings);
}

// Asks for the same conditions under which ShowRatings gets to the bars. It compares ranks, not
// ratings, so a gain within one rank doesn't count.
bool WinScreenAnimator::BringsNewRank() const {
  const auto rankAt = [ranks = GetService<RankService>()](int32_t rating) {
    return ranks->GetStepForValue(rating).Step.Rank;
  };
  const PlayerGameResult& mine = LocalResult();
  return _gameOverCommand.WasRanked && _gameOverCommand.ShowStats && !IsSpectator() &&
         rankAt(mine.StatsPrev.Rating) != rankAt(mine.StatsCurr.Rating);
}

// One bar serves the top rank, the other all ranks below. The bar of the old rank plays the
// change. If the player rises to the top, _ratingWidget animates, then _ratingMax takes the new
// rating at once and "MaxRank" turns true; a fall from the top goes the other way round.
Task WinScreenAnimator::ShowRatingChange() {
  const auto* ranks = GetService<RankService>();
  const int32_t rating = LocalResult().StatsCurr.Rating;
  const int32_t oldRank = ranks->GetStepForValue(LocalResult().StatsPrev.Rating).Step.Rank;
  const int32_t newRank = ranks->GetStepForValue(rating).Step.Rank;
  // Only for leaving rank 0. From rank 3 to 4, the bar starts without an explanation.
  if (oldRank == 0 && newRank > 0) {
    // The bar and the new flag wait until nothing hides them.
    co_await Explained(*this, StateKeys::kFtueRankUp);
  }
  const bool wasTop = ranks->IsTopRank(oldRank);
  co_await (wasTop ? _ratingMax : _ratingWidget)->Present();
  // On the same side of the top border, the published "MaxRank" still holds and the other bar
  // isn't needed.
  if (ranks->IsTopRank(newRank) == wasTop) co_return;
  (wasTop ? _ratingWidget : _ratingMax)->PresentWithoutAnimation();
  PublishMaxRank(rating);
}

void WinScreenAnimator::ShowEndState() {
  // The exchange lets the follow-up open once, even if a later result is presented to its end.
  // From then on UncoverMatch does nothing.
  if (!std::exchange(InEndState, true)) OpenFollowUp();
}

void WinScreenAnimator::ShowButtons() {
  GetService<AudioManagerService>()->PlayerSfxUIPostGameScreen("Leave Button Appear");
  _animator->Trigger("ShowButtons");
}

void WinScreenAnimator::ToggleResults() {
  // The flag and the animator's "Toggle" change together; SetUpResults sets both back to unfolded.
  _animator->Set("Toggle", _isFolded = !_isFolded);
  DispatchEvent(
      ToggleCurrencyWidget{.IsVisible = false, .CurrencyType = Currency::Token, .Context = this});
}

void WinScreenAnimator::Inspect(const PlayerGameResult& result) {
  if (!result.PlayerInfo.IsValid()) return;
  GetService<ScreenManager>()->Get<ScreenPlayerStatsInspector>(
      [info = result.PlayerInfo](ScreenPlayerStatsInspector& inspector) {
        inspector.Initialize(info, false, false);
      });
}
