/*
 * Fills the time between asking for a match and seeing its board. PreMatchInfo sets up the waiting
 * half; Intro puts in the pros and runs StartIntroSequence, which brings in the opponent once two
 * pros are known; the first call of MakeWay leads to the outro. Whatever has to wait is a task:
 * _patience offers the cancel button after a while and is stopped when the match is found or the
 * board comes, and _cancelling keeps that button locked while an answer is due. The loading screen
 * and a playing trailer hold these steps back, so that they aren't missed.
 */
#include "match/start/MatchStartScreen.h"

#include "core/GameEventDispatcher.h"
#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/TrailerPlaying.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/game/GameModeDatabaseService.h"
#include "data/game/NewsFeedService.h"
#include "data/player/PlayerInfoService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "data/social/PlayerContactsService.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "engine/ui/LocalizedText.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "match/start/MatchmakingDetails.h"
#include "menu/people/WidgetPlayerStats.h"
#include "net/playback/Player.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/Draft.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/match/MatchEvents.h"
#include "protocol/match/MatchScene.h"
#include "protocol/session/LoadingScreenCommands.h"
#include "ui/kit/animation/Flipbooks.h"
#include "ui/kit/bars/WidgetFillTimer.h"
#include "ui/loading/LoadingScreen.h"
#include "ui/widgets/PlayerOwner.h"

// Lets the template fill in both halves. patternLoad and portraitLoad aren't listed, as ShowPro
// sets them while the screen runs.
BOOST_DESCRIBE_STRUCT(MatchStartScreen::PlayerElements, (),
                      (rootTransform, proImage, proShadow, patternBG, pattern, playerStats,
                       favoritesLayout, textBacking, owner))
REGISTER_RECORD(MatchStartScreen::PlayerElements);
REGISTER_COMPONENT(MatchStartScreen);

namespace {
constexpr Seconds kPortraitFadeIn = 0.1;
// Time that the loading screen stays on after there is something to show beneath it.
constexpr Seconds kHalfComesIn = 0.2;
// StayCovered gives up after this long, even if nothing has appeared.
constexpr Seconds kLongestCovering = 3;
// The outro starts after this long, whether or not the background has been reported.
constexpr Seconds kLongestWaitForBackground = 2;
/// After this long the player may give up whatever he waits for.
constexpr Seconds kPatience = 10;
/// As long as any request waits for its answer.
constexpr Seconds kLongestWaitForCancelling = 10;
}  // namespace

void MatchStartScreen::Created() {
  _cancelButton->GetObject().SetActive(false);
  _underlaymentImage->GetObject().SetActive(true);
  _underlaymentImage->SetAlpha(1);
  // Both halves start switched off. StartIntroSequence relies on it: an active bottom left half
  // tells it that the player is already on show.
  _topRightPlayer.rootTransform->SetActive(false);
  _bottomLeftPlayer.rootTransform->SetActive(false);
  _findingMatchRootTransform->SetActive(false);

  auto* audio = GetService<AudioManagerService>();
  audio->SetMusicParameter("MainMenuLoop", AudioManagerService::MusicParamShop, 0);
  audio->SetMusicParameter("MainMenuLoop", AudioManagerService::MusicParamShopScroll, 0);
  audio->SetMusicParameter("MainMenuLoop", AudioManagerService::MusicParamMatchmaking, 1);

  Listen(&MatchStartScreen::OnOfferedProfessionals);
  Listen(&MatchStartScreen::Intro);
  ListenToAny<RevealBoardCommand, ShowStandardDraftCommand>(*this, &MatchStartScreen::MakeWay);
  Listen(&MatchStartScreen::OnTeamBuilderDraft);
  Listen(&MatchStartScreen::OnPreMatchInfo);
  Listen(&MatchStartScreen::OnCancelMatchmakingResponse);
  Listen(&MatchStartScreen::OnMatchInvitationUserMessage);
  Listen(&MatchStartScreen::OnBackgroundLoaded);
  // Whatever has led here, somebody may have to lead out again.
  _patience = Run(OfferToCancel());
  // Takes over a loading screen that is already up; without one, nothing needs to be covered.
  if (LoadingScreen::IsActive()) Run(StayCovered());
}

void MatchStartScreen::Disabled() {
  // Withdraws the request made in StayCovered, in case the screen goes before that task gets to do
  // it.
  DispatchEvent(HideLoadingScreenCommand{*this});
}

// Waiting.

void MatchStartScreen::OnPreMatchInfo(const PreMatchInfo& info) {
  const GameModeDbRecord mode = GetService<GameModeDatabaseService>()->GetRecord(info.GameMode);
  std::string modeLine = Texts::Say(mode.name);
  // Built from the inside out: a ranked mode X with a timed invitation reads "Ranked X - Timed".
  if (info.Ranked) modeLine = Texts::Say("Ranked {0}", {modeLine});
  if (info.MatchInvitation) {
    modeLine +=
        " - " + Texts::Say(info.MatchInvitation->Preferences.TimerOn ? "Timed" : "Not Timed");
  }
  _modeAndRankedText->SetText(modeLine);
  // The team builder's status is its name already.
  const bool isNews = !modeLine.empty() && info.StatusKey != "game.mode.teamBuilder";
  _modeAndRankedText->GetObject().Parent()->SetActive(isNews);

  const char* otherwise = info.GameMode == GameMode::None ? "game.matchmaking.waitingOpponent"
                                                          : "game.matchmaking.searching";
  _findingMatchLoc->SetKey(info.StatusKey.empty() ? otherwise : info.StatusKey);
  const GameModeColors& colors = info.Ranked ? mode.RankedColors : mode.UnrankedColors;
  // A mode without a record has no colours to offer, and gets plain black.
  _waitingBackground->SetColor(mode.name.empty() ? Color{0, 0, 0, 1} : colors.GetModeBGColor());
  _findingMatchRootTransform->SetActive(true);
  // If cancelling isn't allowed at once, the button still appears when OfferToCancel runs out.
  _cancelButton->GetObject().SetActive(info.CanCancelFromWaiting);
  // Starts the count again, so that the patience is measured from this message and not from the
  // opening of the screen.
  _patience.Stop();
  _patience = Run(OfferToCancel());
  if (info.MatchInvitation) ShowInvitation(*info.MatchInvitation);

  ShowPlayer(_bottomLeftPlayer, GetService<PlayerInfoService>()->LocalPlayerInfo());
  for (PlayerElements* side : {&_topRightPlayer, &_bottomLeftPlayer}) {
    // Invisible, not switched off: the callback in ShowPro fades the picture in when it has
    // loaded.
    side->proImage->SetAlpha(0);
    side->proShadow->SetEnabled(false);
  }
  // The outro waits for this flag, which must not still be set from before.
  _backgroundReady = false;

  // A player who brings a deck has its pro for company.
  if (info.GameMode != GameMode::Constructed) return;
  const int32_t proId = GetService<DeckDatabaseService>()->SelectedDeck().ProfessionalId;
  const ProfessionalDbRecord& pro = GetService<ProfessionalDatabaseService>()->GetRecord(proId);
  if (pro.Name.empty()) return;
  // A single pro goes to the bottom left and doesn't count as a match found, so the opponent's
  // half stays away.
  Intro({.selected_professionals = {pro}});
}

Task MatchStartScreen::StayCovered() {
  DispatchEvent(ShowLoadingScreenCommand{*this, LoadingStyle::Transition, {}});
  Pause patience(kLongestCovering);
  // Ends when something can be seen and no asset is loading, when a trailer takes over, or when
  // the time is up. A portrait key in the opponent's half counts as something, for a player who
  // comes straight to the pros.
  co_await Until([this, &patience] {
    const bool shows =
        _findingMatchRootTransform->IsActive() || !_topRightPlayer.portraitLoad.Key().empty();
    // The trailer covers them, too, and nothing comes before it leaves.
    return (shows && !Assets::IsLoading()) || TrailerPlaying || patience.Over();
  });
  co_await Pause(kHalfComesIn);
  DispatchEvent(HideLoadingScreenCommand{*this});
}

void MatchStartScreen::ShowInvitation(const MatchInvitation& invitation) {
  auto* presence = GetService<PresenceManager>();
  // The challenger sees the timer of his invitation and the challenged player the waiting image;
  // each is shown the other one's stats.
  const bool challenges = presence->IsSender(invitation);
  _tips->SetActive(false);
  _findingMatchWidgetPlayerStats->GetObject().SetActive(true);
  // Stays hidden until the reply. If that fails and he isn't among the friends either, it is never
  // filled.
  _findingMatchWidgetPlayerStats->Hide(true);
  _waitingImage->GetObject().SetActive(!challenges);
  _findingMatchTimer->GetObject().SetActive(challenges);
  const int32_t id = challenges ? invitation.TargetPlayerId : invitation.SenderPlayerId;
  GetService<PlayerInfoService>()->RequestPlayerInfo(id).Then(*this, [this, id](const auto& reply) {
    // Without an answer he is shown as his friends know him.
    const ContactMap& friends = GetService<PlayerContactsService>()->Friends();
    const auto known = friends.find(uint32_t(id));
    if (!reply && known == friends.end()) return;
    const auto& player = reply ? *reply.Answer.PlayerInfoAndStats : known->second;
    _findingMatchWidgetPlayerStats->Initialize(player, false);
  });
  if (!challenges) return;
  // The friend may have accepted while the player was on his way here.
  if (!presence->HasMatchInvitation()) return ShowAccepted();
  const Seconds left = presence->TimeLeftFor(invitation);
  // Starts part of the way through: the full duration sets the scale and `left` what remains of
  // it. The timeout below gets the same remainder, so that bar and invitation run out together.
  _findingMatchTimer->StartTimer(PresenceManager::KInviteSendDuration, left, {});
  presence->StartMatchInvitationTimeout(left, 0);
}

void MatchStartScreen::OnMatchInvitationUserMessage(
    const ReceivedMatchInvitationUserMessage& event) {
  if (event.Message.State == InvitationState::Accepted) ShowAccepted();
  // Any other state leaves the timer running.
  if (event.Message.State != InvitationState::Rejected) return;
  _findingMatchTimer->StopTimer();
  // A friend who has begun to play meanwhile hasn't declined, and may not even have seen it.
  const ContactMap& friends = GetService<PlayerContactsService>()->Friends();
  const auto invited = friends.find(uint32_t(event.Message.TargetPlayerId));
  const bool plays = invited != friends.end() && !invited->second.Presence.CurrentMatch.Id.empty();
  auto popup = std::make_shared<Popup>();
  popup->Data.BodyText = plays ? "Your friend is in a match." : "Match request declined!";
  popup->Data.ColorScheme = PopupData::ColorSchemeOptions::Warning;
  popup->Data.ButtonTexts = {"Leave"};
  popup->Data.ButtonActions = {
      [presence = Ref<PresenceManager>(GetService<PresenceManager>())](PopUp&) {
        if (presence) presence->ExitToMainMenu({});
      }};
  GetService<NewsFeedService>()->ShowArticle(std::move(popup));
}

/// Until the first choice for the match covers it.
void MatchStartScreen::ShowAccepted() {
  _findingMatchTimer->StopTimer();
  _findingMatchTimer->GetObject().SetActive(false);
  _waitingImage->GetObject().SetActive(true);
  _findingMatchLoc->SetKey("game.matchmaking.matchRequestAccepted");
}

void MatchStartScreen::OnCancel() {
  // Stored before the request goes out, so that a refusal finds the task it has to stop.
  _cancelling = Run(WaitForCancelling());
  GetService<PresenceManager>()->RequestToQuitMatchmaking();
}

Task MatchStartScreen::OfferToCancel() {
  // Real time, so that a slowed or halted game clock doesn't put off the way out.
  co_await Pause(kPatience, Pause::Clock::Real);
  _cancelButton->GetObject().SetActive(true);
}

Task MatchStartScreen::WaitForCancelling() {
  // Locked to prevent a second request while the first is open. If no answer comes, the button is
  // freed after the wait.
  _cancelButton->SetInteractable(false);
  co_await Pause(kLongestWaitForCancelling, Pause::Clock::Real);
  _cancelButton->SetInteractable(true);
}

void MatchStartScreen::OnCancelMatchmakingResponse(const CancelMatchmakingResponse& response) {
  if (response.Success) return;  // it covers the board until the way home does
  // All that the task had left to do was to unlock the button, which now happens at once.
  _cancelling.Stop();
  _cancelButton->SetInteractable(true);
}

// The pros meet.

MatchStartScreen::PlayerElements& MatchStartScreen::GetPlayerElementsForId(PlayerId id,
                                                                           bool forceBottomLeft) {
  // Any id but that of the top right owner lands at the bottom left. `forceBottomLeft` skips the
  // comparison, for a lone pro whose index says nothing about his side.
  const bool isTopRight =
      !forceBottomLeft && id == GetService<Player>()->GetIdFromOwner(_topRightPlayer.owner->Owner);
  return isTopRight ? _topRightPlayer : _bottomLeftPlayer;
}

/// They cover the search, which would flash up once more when the pros come in.
void MatchStartScreen::OnOfferedProfessionals(const OfferProfessionalsCommand&) {
  _findingMatchRootTransform->SetActive(false);
}

void MatchStartScreen::Intro(const ShowSelectedProfessionalsCommand& command) {
  const auto& pros = command.selected_professionals;
  // Two equal pros would look the same, so the one at the top right then gets his away colours;
  // otherwise both wear those of home.
  const bool mirrored = pros.size() == 2 && pros[0].id == pros[1].id;
  for (size_t i = 0; i < pros.size(); ++i) {
    // The position in the list is the player's id, as long as both pros are there.
    PlayerElements& side = GetPlayerElementsForId(PlayerId(i), pros.size() < 2);
    ShowPro(side, pros[i], !mirrored || &side != &_topRightPlayer);
  }
  const uint32_t localId = GetService<PlayerInfoService>()->LocalPlayerInfo().PlayerId;
  for (const PlayerInfoAndStats& player : command.PlayerStats) {
    const auto& card =
        (player.PlayerId == localId ? _bottomLeftPlayer : _topRightPlayer).playerStats;
    if (card && player.IsValid()) card->Initialize(player, false);
  }
  // Comes last, so that the portraits are already loading while the sequence waits.
  Run(StartIntroSequence(command));
}

// Takes the command by value: the task goes on after the caller's reference has ended.
Task MatchStartScreen::StartIntroSequence(ShowSelectedProfessionalsCommand command) {
  co_await Until([] { return !TrailerPlaying; });
  const bool isFound = command.selected_professionals.size() > 1;
  // Found means two pros. The lone one from OnPreMatchInfo skips all of this and just brings in
  // the bottom left half.
  if (isFound) {
    // A player who comes back to his match hasn't waited for it, and finds both here.
    const bool hasWaited = _findingMatchRootTransform->IsActive();
    // Someone who has waited should see the opponent arrive, so the entrance holds until the
    // loading screen has gone. `hasWaited` is read once, beforehand, since OnOfferedProfessionals
    // may switch the search off meanwhile.
    co_await Until([hasWaited] { return !hasWaited || !LoadingScreen::IsActive(); });
    _waitingImage->StartAnimation("Match Found");
    _topRightPlayer.rootTransform->SetActive(true);
    _Animatior->Trigger("MatchSet");
    // With the match found there is no more giving up, so neither the offer nor the button may
    // remain.
    _patience.Stop();
    _cancelButton->GetObject().SetActive(false);
    GetService<AudioManagerService>()->PlaySfxUI("Player 2 Join");
    for (size_t i = 0; i < command.PlayerStats.size(); ++i) {
      const PlayerInfoAndStats& player = command.PlayerStats[i];
      // This is what a null on the wire becomes.
      if (player.PlayerId == 0 && !player.IsValid()) {
        LogWarning("Got null player stats for player ID {}?!", i);
      }
      ShowPlayer(GetPlayerElementsForId(PlayerId(i), false), player);
    }
  }
  // A player with a pro for company came in while he was searching, and must not come in twice.
  if (_bottomLeftPlayer.rootTransform->IsActive()) co_return;
  _bottomLeftPlayer.rootTransform->SetActive(true);
  _waitingImage->StartAnimation(0);
  // On a low screen the half isn't high enough to cover him.
  if (!isFound) _company->SetActive(false);
}

void MatchStartScreen::ShowPro(PlayerElements& side, const ProfessionalDbRecord& pro, bool home) {
  side.patternBG->SetColor(pro.GetColor(home, true));
  side.proShadow->SetColor(pro.GetColor(home, false).WithAlpha(1));
  if (pro.CardClass != CardClassNil) {
    side.patternLoad.Show(*this, *side.pattern,
                          fmt::format("ClassIconTile/{}_Transparent", pro.GetCanonicalClassName()));
  }
  // The away look has a portrait of its own, so colours and picture have to follow the same
  // `home`.
  const std::string key = AssetLoaderExtensionMethods::GetProfessionalAssetKey(pro.Name, !home);
  // `side` is one of the two members of this screen, so the reference stays good for as long as
  // the screen does.
  side.portraitLoad.Show(*this, *side.proImage, key, [&side](bool shown) {
    // The shadow borrows the portrait's shape, which isn't there before the load has ended. If it
    // fails, the shadow stays off and the picture fades to nothing.
    side.proShadow->SetSprite(side.proImage->GetSprite());
    side.proShadow->SetEnabled(shown);
    FadeTo(*side.proImage, shown ? 1 : 0, kPortraitFadeIn).Unscaled();
  });
}

void MatchStartScreen::ShowPlayer(PlayerElements& side, const PlayerInfoAndStats& player) {
  // A half may have no stats widget, and invalid stats must not wipe out what is already shown.
  if (!side.playerStats || !player.IsValid()) return;
  side.playerStats->GetObject().SetActive(true);
  side.playerStats->Initialize(player, false);
  const CustomProfileFavorites& favorites = player.Details.CustomProfile.Favorites;
  side.textBacking->SetSprite(favorites.Empty() ? nameBackingNoFavorites
                                                : nameBackingWithFavorites);
  side.favoritesLayout->Init(favorites);
}

// The board appears.

void MatchStartScreen::OnTeamBuilderDraft(const SetTeamBuilderDraftShownCommand& command) {
  if (command.Visible) MakeWay();
}

/// Once: a draft may come before the board is revealed, or after.
void MatchStartScreen::MakeWay() {
  _patience.Stop();
  // The exchange returns the old value: false on the first call, which starts the outro, and true
  // on later ones, which do nothing more.
  if (!std::exchange(_makesWay, true)) Run(DoOutroWhenBackgroundIsReady());
}

Task MatchStartScreen::DoOutroWhenBackgroundIsReady() {
  // The wait for the background is counted from when the loading screen has gone, so a long load
  // doesn't use it up.
  co_await Until([] { return !LoadingScreen::IsActive(); });
  // `from` is set once, when the lambda is made; each call then gives the world time that has
  // passed since.
  const auto waited = [this, from = GetWorld().Time().now] { return GetWorld().Time().now - from; };
  while (!_backgroundReady && waited() <= kLongestWaitForBackground) co_await NextFrame();
  LogInfo("MatchStartScreen continuing to Outro.  _backgroundReady = {} time waiting for it: {}",
          _backgroundReady, waited());
  Outro();
}

void MatchStartScreen::Outro() {
  GetService<AudioManagerService>()->PlaySfxUI("Game Start");
  // Only starts the animation. The object stays until DestroySelf is called.
  _Animatior->Trigger("MatchStart");
}

void MatchStartScreen::DestroySelf() {
  // Takes the whole object with it, not just this component.
  GetObject().Destroy();
}
