/*
 * Plays the scripted lessons of the first match, one coroutine each, started by name when a
 * TriggerRoutineCommand arrives. Started first moves the payload into the scene, strips the HUD
 * and takes the result away from the results screen. A lesson usually waits for a turn or a card,
 * then explains something or cues a move. Two things outlive a lesson: the latest activation level
 * of each column, which decides the rooms that are offered, and the game-over command, which
 * OnGameOver hands on at the end.
 */
#include "tutorial/match/TutorialMatch.h"

#include <limits>

#include "core/analytics/AnalyticsWrapper.h"
#include "core/state/AppState.h"
#include "data/player/TutorialService.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Particles.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"
#include "engine/ui/Image.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "match/board/dressing/BoardLabelSettings.h"
#include "match/draft/TeamBuilderDraftScreen.h"
#include "match/emotes/EmotePanelV2.h"
#include "match/ending/WinScreenAnimator.h"
#include "match/hud/HudMarkers.h"
#include "match/hud/HudTooltip.h"
#include "match/hud/history/PlayHistoryViewer.h"
#include "match/hud/night/CardSlotProbabilityWidget.h"
#include "match/hud/night/EnergizerBarAnimator.h"
#include "match/hud/player/CoinCounter.h"
#include "match/hud/player/DrawnCardAnimator.h"
#include "match/hud/player/MatchDeckView.h"
#include "match/hud/player/Scoreboard.h"
#include "match/hud/player/SuperpowerTrackerWidget.h"
#include "match/hud/speech/SpeechBubble.h"
#include "match/hud/turn/TurnControls.h"
#include "match/hud/turn/YourTurnIndicator.h"
#include "match/pause/PauseButtonAndScreen.h"
#include "match/start/MatchStartScreen.h"
#include "menu/people/ScreenPlayerStatsInspector.h"
#include "menu/people/WidgetPlayerStats.h"
#include "net/NetworkedConnection.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/match/ProfessionalMoments.h"
#include "protocol/session/LoadingScreenCommands.h"
#include "protocol/tutorial/TutorialCommands.h"
#include "tutorial/TutorialScript.h"
#include "tutorial/routines/TutorialMarkers.h"
#include "ui/kit/layout/SafeArea.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(TutorialMatch);

namespace {
namespace Lines = TutorialScript::Match;
constexpr int kResendMilliseconds = 500;

// Joins the lists in the order of the arguments and keeps duplicates. The result holds plain
// components, so lists of different views, and of slots, can be mixed.
template <class... Lists>
PayloadBase::Elements Together(const Lists&... lists) {
  PayloadBase::Elements all;
  (all.insert(all.end(), lists.begin(), lists.end()), ...);
  return all;
}
}  // namespace

std::span<const PayloadBase::Routine> TutorialMatch::Routines() const {
  // The names have to match those in the server's commands letter for letter: RunRoutine only logs
  // a warning for one it doesn't find. A new lesson can't be started by name until it has an entry
  // here.
  static const Routine routines[] = {
      {"PresentIntro", &TutorialMatch::PresentIntro},
      {"PresentIncome", &TutorialMatch::PresentIncome},
      {"PresentPlayCard", &TutorialMatch::PresentPlayCard},
      {"PresentEnergizing", &TutorialMatch::PresentEnergizing},
      {"ExplainHealth", &TutorialMatch::ExplainHealth},
      {"PresentPips", &TutorialMatch::PresentPips},
      {"PresentLevels", &TutorialMatch::PresentLevels},
      {"PlayMiniBoost", &TutorialMatch::PlayMiniBoost},
      {"ExplainAbilities", &TutorialMatch::ExplainAbilities},
      {"Round3PreEnergize", &TutorialMatch::Round3PreEnergize},
      {"PresentSuperpowers", &TutorialMatch::PresentSuperpowers},
      {"PlaySuperBoost", &TutorialMatch::PlaySuperBoost},
      {"PlayOverheater", &TutorialMatch::PlayOverheater},
      {"PresentNoCoins", &TutorialMatch::PresentNoCoins},
      {"OnGameOver", &TutorialMatch::OnGameOver},
  };
  return routines;
}

template <class View>
PayloadBase::Elements TutorialMatch::OfSide(PlayerSide side) const {
  // Only active views are considered, as that is the default of All. Without a scene the list is
  // simply empty.
  Elements views = All<View>(Scene());
  std::erase_if(views, [side](const auto& each) { return PlayerOwner::SideOf(*each) != side; });
  return views;
}

// Setting the scene.

void TutorialMatch::Started() {
  Publish(std::string(AnalyticsWrapper::TutorialBegin));
  FindParentInHierarchy<SafeArea>();
  CleanUpPlayCardRoutine();
  StripHud();
  // The match's menu lies above the lesson.
  if (const auto* menu = View<PauseButtonAndScreen>()) {
    ToggleOverrideSort(&menu->GetObject().FindByName("MenuScreen")->GetRect(), true, "CardExpanded",
                       0);
  }
  if (auto* draws = View<DrawnCardAnimator>()) draws->ForceCardsToCenter = true;
  // The pros have the last word: `OnGameOver` hands the result over.
  if (const auto* results = View<WinScreenAnimator>()) {
    // From here on the screen doesn't hear the end of the game by itself. Otherwise it could start
    // its animation before the pros have spoken.
    GetService<GameEventDispatcher>()->RemoveListenersWithContext(*results);
  }
  Listen(&TutorialMatch::OnGameOverCommand);
  Listen(&TutorialMatch::OnPlayProbabilityAnimationCommandV2);
  HidePlayerCards();
  // After a restart the bubble returns to the height it last had; 0.5, the middle, serves when
  // none was stored.
  MoveSpeechBubble(GetService<AppState>()->GetStateVariable(kLastSpeechBubblePosition, 0.5f));
  // This comes last, so that the scene is prepared and the other two listeners are in place before
  // a command can start a lesson.
  Listen(&TutorialMatch::OnTriggerRoutineCommand);
}

void TutorialMatch::StripHud() {
  // The pack is expanded inside the call: All runs once for each listed type, and the results are
  // switched off as one list. Search::All includes views that are inactive now and might be
  // switched on later.
  const auto strip = [this]<class... Views>() {
    ForciblyDeactivate(true, Together(All<Views>(Scene(), Search::All)...));
  };
  strip.
  operator()<TeamBuilderDraftScreen, PlayHistoryViewer, MatchDeckView, PercentageOverlayButton,
             EndTurnButton, InspectPlayerStats, DeckButton, EmotePanelV2, EmoteOpenButton>();
}

/// A player without a name has no statistics to meet the opponent with.
void TutorialMatch::HidePlayerCards() {
  const auto* start = View<MatchStartScreen>();
  if (!start) return;
  for (const char* name : {"TopRightPlayer", "BottomLeftPlayer"}) {
    const Object* half = start->GetObject().FindByName(name);
    // A missing half also yields a null card, so the one test below covers both cases, and `half`
    // is not null when its animator is used.
    auto* card = half ? half->Find<WidgetPlayerStats>(Search::All) : nullptr;
    if (!card) continue;
    card->GetObject().Destroy();
    half->Get<Animator>()->Play("Alone");
  }
}

void TutorialMatch::OnTriggerRoutineCommand(const TriggerRoutineCommand& command) {
  // No key is passed, so nothing is stored, and a repeated command starts the lesson again.
  RunRoutine(command.RoutineName);
}

void TutorialMatch::OnPlayProbabilityAnimationCommandV2(
    const PlayProbabilityAnimationCommandV2& roll) {
  // Each roll replaces the column's earlier level. A column that hasn't rolled since this payload
  // started has no entry and counts as unlit.
  _trackActivationInfo[roll.track_id] = roll.ActivationTrackLevel;
}

// The first day.

Task TutorialMatch::PresentIntro() {
  Publish(std::string(AnalyticsWrapper::TutorialStartMatch1));
  co_await AwaitBanner();
  co_await ShowZoraFullDialog(Lines::DialogIntro);
  co_await Say(Lines::PlayAsMax);
  co_await ExplainScore(PlayerSide::Player, Lines::SpeechTavosToWin);
  Cheer(PlayerId::P0);
  co_await SayProLeft(Lines::SpeechProIntroMax);
  Cheer(PlayerId::P1);
  co_await SayProRight(Lines::SpeechProIntroDuvo);
  co_await Progress();
}

Task TutorialMatch::PresentIncome() {
  Publish("tutorial_match_cost");
  co_await AwaitOwnTurn();
  const Elements coins = All<CoinCounter>(Scene());
  co_await Explain(coins, 0.286f, Lines::SpeechIncome, coins);
  co_await Progress();
}

Task TutorialMatch::PresentPlayCard() {
  Publish("tutorial_match_play_spike");
  co_await AwaitOwnTurn();
  const Card spike = StageCard(CARD_SPIKE);
  if (!spike) co_return;
  ToggleCardPlayable(spike, true);
  Cheer(PlayerId::P0);
  // The whole card comes up, by its place in the hand: she tells him to hold it. He hears next
  // where it goes.
  spike->MatchController()->SetDraggableOverrideState(*this, false,
                                                      std::numeric_limits<int32_t>::max());
  co_await Explain({GetSlotForCard(spike)}, 0.33f, Lines::SpeechIncomePre,
                   All<CardCostElement>(&spike->GetObject()));

  // This isn't awaited: Max's line has to stand while the player makes his move, and is taken down
  // after the cue.
  SayProLeft(Lines::SpeechDragSpike);
  MoveSpeechBubble(0.6f);
  co_await CuePlayCard(spike, SpikesRoom(), {.DiscouragedMessage = &Lines::DiscourageBestOdds});
  HideProLeft();
}

Task TutorialMatch::PresentEnergizing() {
  Publish("tutorial_match_explain_collection");
  co_await Pause(0.5);
  MoveSpeechBubble(0.7f);
  co_await Say(Lines::SpeechEnergize);
  co_await Progress();
}

Task TutorialMatch::ExplainHealth() {
  MoveSpeechBubble(-0.25f);  // over the hand, which is empty: the light goes through all the house
  co_await Say(Lines::SpeechTavoCollection);
}

// The second day.

Task TutorialMatch::PresentPips() {
  co_await MainSpeech();  // the night hasn't waited until its remark was read
  MoveSpeechBubble(0.73f);
  co_await Say(Lines::SpeechActivation);

  // The widgets of all three levels go into one list, because the same targets are handed to the
  // fade when it comes on and when it goes off.
  Elements pips;
  for (const TrackLevelType level : {TrackLevelLobby, TrackLevelMezzanine, TrackLevelBasement}) {
    for (const auto& room : GetSlotsInLevel(level)) {
      pips = Together(pips, All<CardSlotProbabilityWidget>(&room->GetObject()));
    }
  }
  co_await ToggleFadeOn(DefaultFade, pips);
  // The list has exactly one entry, so front() is valid, but the entry itself may be null. Then
  // the pips are explained without a frame.
  if (const CardSlot* room = SpikesRoom().front().Get()) {
    ShowHighlight(HighlightType::Rectangle, room->Find<CardSlotProbabilityWidget>(),
                  {.OverrideSort = false});
  }
  MoveSpeechBubble(0.75f);
  co_await Say(Lines::SpeechPipsPre);
  co_await Say(Lines::SpeechPips);
  co_await ToggleFadeOff(pips);
  co_await Progress();
}

Task TutorialMatch::PresentLevels() {
  Publish("tutorial_match_explain_energize");
  StageCard(CARD_MINI_BOOST);
  // The walls of the rooms are inside their slots, and come up with them.
  const Elements lobby =
      Together(All<EnergizerBarAnimator>(Scene()), GetSlotsInLevel(TrackLevelLobby),
               All<RowIconLobbyElement>(Scene()));
  // The match stands still while Zora explains the lobby. If the routine is cut short before the
  // scale is set back, PayloadBase::Destroyed does it.
  GetWorld().SetTimeScale(0);
  co_await Explain(lobby, 0.65f, Lines::SpeechLobby);
  GetWorld().SetTimeScale(1);
  // This lesson is in the table as well, and can be started without the explanation. It therefore
  // waits for the card and stages it on its own, relying on nothing done here.
  co_await PlayMiniBoost();
}

Task TutorialMatch::PlayMiniBoost() {
  Publish("tutorial_match_mini_boost");
  co_await WaitForCard(CARD_MINI_BOOST, CardLocationType::InInventoryPlayer0);
  MoveSpeechBubble(0.65f);
  SayProLeft(Lines::SpeechPlayMiniBoost);
  // The target is the slot in which Spike really is, looked up after the wait, and not the fixed
  // one of SpikesRoom. Either owner will do.
  const Slots spike = {GetSlotForCard(FindCard(CARD_ID_SPIKE, {}))};
  co_await CuePlayCard(StageGlowing(CARD_MINI_BOOST), spike,
                       {.DiscouragedMessage = &Lines::DiscourageMiniBoost});
  HideProLeft();
}

// The third day.

Task TutorialMatch::ExplainAbilities() {
  Publish("tutorial_match_spike_ability");
  // The server waits for DC already, and the lesson has yet to say why.
  ToggleAllCardsPlayable(false);
  // The waits come before the staging and the lookups, which work on the cards as they are at that
  // moment. DC must be in the hand and Spike in its column by then. The banner is awaited last, so
  // that it doesn't cover the explanation.
  co_await AwaitTurnOwner(PlayerId::P0);
  co_await WaitForCard(CARD_SPIKE, CardLocationType::InTrack);
  co_await WaitForCard(CARD_DC, CardLocationType::InInventoryPlayer0);
  StageCard(CARD_DC);
  co_await AwaitBanner();

  const Card spike = FindCard(CARD_ID_SPIKE, PlayerId::P0);
  const Elements spikeAtHome = {spike, GetSlotForCard(spike)};
  co_await Explain(spikeAtHome, 0.6f, Lines::SpeechAbility);

  MoveSpeechBubble(0.55f);
  // Here several rooms may be right. The list is made once, when the cue begins, from the lobby
  // slots that are free and lit at that time.
  co_await CuePlayCardClosest(FindCard(CARD_ID_DC, PlayerId::P0),
                              OpenAndActivated(GetSlotsInLevel(TrackLevelLobby)),
                              {.DiscouragedMessage = &Lines::DiscourageDC, .Delay = 3});
}

Task TutorialMatch::Round3PreEnergize() {
  Publish("tutorial_match_round_3_pre");
  co_await ExplainScore(PlayerSide::Opponent, Lines::SpeechTavosToSuperpower);
  co_await Progress();
}

Task TutorialMatch::PresentSuperpowers() {
  Publish("tutorial_match_superpowers");
  co_await EndOfFrame();
  // The meters are framed without any dimming. As this doesn't go through Explain or
  // ToggleFadeOff, tooltips and frames have to be put away by hand before the full dialog.
  for (const auto& meter : OfSide<SuperpowerTrackerWidget>(PlayerSide::Player)) {
    ShowHighlight(HighlightType::Rectangle, meter.Get(), {.OverrideSort = false});
  }
  co_await Say(Lines::SpeechPlayAsPro);
  HideTooltips();
  HideHighlights();
  co_await ShowZoraFullDialog(Lines::DialogSuperpowers);
  co_await Progress();
}

// The last day.

Task TutorialMatch::PlaySuperBoost() {
  Publish("tutorial_match_superboost");
  ToggleAllCardsPlayable(false);
  co_await AwaitOwnTurn();
  const Card boost = StageCard(CARD_SUPER_BOOST);
  if (!boost) co_return;
  Cheer(PlayerId::P0);
  // The card can be played while Max still boasts, so the cue has to be there already.
  TaskHandle boast = Run(Boast());
  MoveSpeechBubble(0.5f);
  co_await CuePlayCard(boost, SpikesRoom(), {.DiscouragedMessage = &Lines::DiscourageSuperBoost});
  // The order matters: hiding the bubble ends the line being said, and whoever waits for it goes
  // on. A Boast still waiting for its first line would then say the second one after the card was
  // played.
  boast.Stop();
  HideProLeft();
}

Task TutorialMatch::Boast() {
  co_await SayProLeft(Lines::SpeechMySuperPower);
  // Only the first line is awaited. This one is left standing until PlaySuperBoost hides the
  // bubble.
  SayProLeft(Lines::SpeechSuperBoost);
}

Task TutorialMatch::PlayOverheater() {
  Publish("tutorial_match_overheater");
  ToggleAllCardsPlayable(false);
  co_await WaitForCard(CARD_OVERHEATER, CardLocationType::InInventoryPlayer0);
  MoveSpeechBubble(0.65f);
  // Rooms of every level are candidates, unlike the cue for DC, which is limited to the lobby; the
  // filter then leaves those that are free and lit.
  co_await CuePlayCardClosest(StageGlowing(CARD_OVERHEATER),
                              OpenAndActivated(GetRoomsWhere(&CardSlot::IsRoom)),
                              {.DiscouragedMessage = &Lines::DiscourageOverheater, .Delay = 5});
}

Task TutorialMatch::PresentNoCoins() {
  Publish("tutorial_match_no_coins");
  MoveSpeechBubble(0.55f);
  co_await Say(Lines::SpeechNoCoins);
  co_await Progress();
}

Task TutorialMatch::OnGameOver() {
  Publish("tutorial_match_gameover");
  // The turn belongs to nobody once the match is over.
  co_await AwaitTurnOwner(PlayerId::Null);
  // The command may have come before this routine started or may still be on its way. Started has
  // been listening since the beginning, so both orders work.
  co_await Until([this] { return _gameOver.has_value(); });
  co_await SayProLeft(Lines::SpeechEndMax);
  co_await SayProRight(Lines::SpeechEndDuvo);
  if (const Ref<WinScreenAnimator> results = View<WinScreenAnimator>()) {
    results->OnGameOverCommand(*_gameOver);
    // The Ref turns null if the screen is destroyed, which ends the wait as well.
    co_await Until([results] { return !results || results->InEndState; });
  }

  Publish("tutorial_match_win_animation_done");
  co_await GetService<TutorialService>()->CompleteTutorial(TutorialSteps::Tutorial3);
  // The prizes stay until he taps anywhere. The dimming hears that, though it doesn't darken them.
  _continue->SetActive(true);
  // The set keeps keys until it is cleared. A FullscreenClick left from an earlier dimming would
  // otherwise end the wait below at once.
  TutorialCheckpoints.clear();
  ToggleFadeOn(0);
  co_await Until([this] { return TutorialCheckpoints.contains("FullscreenClick"); });
  // The server leads him home, and may be long in hearing it.
  DispatchEvent(ShowLoadingScreenCommand{*this, LoadingStyle::Transition, {}});
  co_await Progress();
  Publish(std::string(AnalyticsWrapper::TutorialFinishMatch1));
  // This request goes out only after Progress has succeeded. The loading screen was shown in this
  // payload's name and is withdrawn when the payload is destroyed.
  co_await GetService<NetworkedConnection>()->SendCommandUntilSuccess(ProgressTutorialRequest{},
                                                                      kResendMilliseconds);
}

// What the lessons are made of.

Task TutorialMatch::Explain(Elements subject, float height, SpeechBubbleCommand line,
                            Elements framed) {
  // The parameters are taken by value because the coroutine must own them: ExplainScore returns
  // this task when its own locals are already going away. `subject` is passed to the fade, while
  // `framed` only gets the frames and may be empty.
  co_await ToggleFadeOn(DefaultFade, subject);
  for (const auto& each : framed) {
    ShowHighlight(HighlightType::Rectangle, each.Get(), {.OverrideSort = false});
  }
  MoveSpeechBubble(height);
  co_await Say(line);
  HideTooltips();
  // The frames go together with the dimming, so they need no call of their own.
  co_await ToggleFadeOff(subject);
}

void TutorialMatch::HideTooltips() {
  for (HudTooltip* tooltip : Scene()->FindAll<HudTooltip>()) tooltip->Hide();
}

Task TutorialMatch::ExplainScore(PlayerSide side, SpeechBubbleCommand line) {
  const Elements score = OfSide<PlayerScoreboardAnimator>(side);
  // The view fills the screen, and its empty tube is as dark as the dimming.
  Object* tube = score.empty() ? nullptr : score.front()->GetObject().FindByName("Tube");
  return Explain(score, 0.5f, std::move(line), tube ? Elements{tube->GetRect()} : Elements());
}

Task TutorialMatch::AwaitBanner() {
  const Ref<YourTurnIndicator> banner = View<YourTurnIndicator>();
  // Without a banner, or once it is destroyed, there is nothing to wait for.
  co_await Until([banner] { return !banner || !banner->IsShowing(); });
}

Task TutorialMatch::AwaitOwnTurn() {
  // The turn has to come first: before it begins, the banner may not be showing yet, and the
  // second wait would pass too early.
  co_await AwaitTurnOwner(PlayerId::P0);
  co_await AwaitBanner();
}

Task TutorialMatch::Progress() {
  // The task ends only when the command has succeeded; until then it is sent again every 500
  // milliseconds. A lesson that awaits it stays open that long.
  return GetService<NetworkedConnection>()->SendCommandUntilSuccess(
      UserCompletedProgressionCommand{}, kResendMilliseconds);
}

void TutorialMatch::Cheer(PlayerId player) {
  // The emote is wrapped in a ScheduledCommand, the form in which AwaitCommand also hears commands
  // from the playback. A bare one would be an event of another type.
  DispatchEvent(ScheduledCommand(
      ProfessionalEmoteCommand{.emote = ProfessionalEmoteType::Positive, .player_id = player}));
}

MatchPayload::Card TutorialMatch::StageGlowing(std::string_view name) {
  const Card card = StageCard(name);
  // Null is handed on to the caller, since there is no controller to set.
  if (!card) return card;
  ToggleCardPlayable(card, true);
  // The largest priority is meant to outrank any other override of the glow.
  card->MatchController()->SetGlowOverrideState(*this, true, std::numeric_limits<int32_t>::max());
  return card;
}

MatchPayload::Card TutorialMatch::FindCard(int32_t templateId,
                                           std::optional<PlayerId> owner) const {
  return CardManager().GetCardWhere([=](const CardDataSubject& card) {
    // FindCard(1, {}) accepts a Spike of either player, while FindCard(100, PlayerId::P0) accepts
    // only the player's own DC.
    return card.CardTemplateId() == templateId && (!owner || card.GetOwner() == owner);
  });
}

bool TutorialMatch::IsSlotActivated(const CardSlot& slot) const {
  const CardSlotData& place = slot.GetCardSlotData();
  const auto lit = _trackActivationInfo.find(place.track_id);
  if (lit == _trackActivationInfo.end()) return false;
  // A room is lit when its level is the one rolled. A roll of the mezzanine also lights the lobby
  // of that column, but a roll of the basement lights the basement alone.
  return lit->second == place.location_index ||
         (lit->second == TrackLevelMezzanine && place.location_index == TrackLevelLobby);
}

MatchPayload::Slots TutorialMatch::OpenAndActivated(Slots rooms) const {
  // `rooms` is a copy, so the caller's list stays whole. A room is taken when anything hangs below
  // its parentForCard.
  std::erase_if(rooms, [this](const Ref<CardSlot>& room) {
    return room->parentForCard->GetObject().ChildCount() > 0 || !IsSlotActivated(*room);
  });
  return rooms;
}

MatchPayload::Slots TutorialMatch::SpikesRoom() const {
  // This place is fixed: the lobby of column 1. The cues for Spike and SuperSpike and the frame in
  // PresentPips all depend on it, so they change together.
  return {GetSlotExplicitly(1, TrackLevelLobby)};
}
