/*
 * Shows how each side stands in the turn, and the number of the round, in views that don't know
 * each other. For the banner and the indicator, `StateAfter` and `StateAfterPass` work out the
 * next state from a command and the present state, with `Null` for no change; entering a state
 * plays a clip or tints the parts. The phase tracker and the round tracker store no state: they
 * ask their animators which clip they are in. In both ways a side that has passed stays ready
 * while the other plays on.
 */
#include "match/hud/turn/TurnFlags.h"

#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/audio/AudioManagerService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "match/hud/turn/Passes.h"
#include "net/playback/Player.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/ProsAndColors.h"
#include "ui/kit/animation/ShakeRectTransform.h"

REGISTER_COMPONENT(ScoreboardTurnBanner);
REGISTER_COMPONENT(ScoreboardTurnPhaseTracker);
REGISTER_COMPONENT(TurnPhaseIndicatorElement);
REGISTER_COMPONENT(RoundTrackerView);
REGISTER_COMPONENT(MatchRoundNumText);
REGISTER_ENUM(TurnPhaseIndicatorElement::TurnState, Null, MyTurn, ImReady, TheirTurn, TheyreReady,
              Energizing, Default);
BOOST_DESCRIBE_STRUCT(TurnPhaseIndicatorElement::StateStyle, (),
                      (state, showText, backgroundCol, proIconCol, readyIconCol))
REGISTER_RECORD(TurnPhaseIndicatorElement::StateStyle);

namespace {
constexpr Color kArrowGrey = Color::Hex(0x626566);
constexpr Color kArrowPink = Color::Hex(0xFD28CF);
constexpr const char* kStatusReady = "PlayerTurnStatusReady";
constexpr const char* kRoundAtNight = "RoundTrackerStartEnergize";

/// Whoever is no longer ready waits, unless a phase has said something else since.
template <class State>
State StateAfterPass(bool isDone, State now) {
  if (isDone) return State::ImReady;
  // A pass taken back turns `ImReady` into `TheirTurn`; in `MyTurn` it changes nothing.
  return now == State::ImReady ? State::TheirTurn : State::Null;
}

/// What a phase means for the side of `me`; `Null` leaves it as it is. Whoever is ready stays so
/// while the other plays on.
template <class State>
State StateAfter(const SetMatchPhaseCommand& command, PlayerId me, State now) {
  // Doesn't look at `now`, so a side that was ready loses that state here.
  if (command.Phase == "Energize") return State::Energizing;
  // A match can end in the middle of a turn.
  if (command.Phase == "End" && now == State::MyTurn) return State::TheirTurn;
  if (command.Phase != "Turn") return State::Null;
  if (command.CurrentPlayerId == me) return State::MyTurn;
  // When the opponent's turn begins, `MyTurn` becomes `TheirTurn`, but `ImReady` gives `Null` and
  // stays.
  const bool waits = command.CurrentPlayerId == GetOpponent(me) && now != State::ImReady;
  return waits ? State::TheirTurn : State::Null;
}

std::string RoundNumber(const SetRoundNumCommand& command) {
  // The command counts from 0, so its 0 reads "1". Widening before the addition keeps the largest
  // value of a narrower type from overflowing.
  return std::to_string(int64_t(command.value) + 1);
}
}  // namespace

void ScoreboardTurnBanner::Created() {
  // Only the sign is kept: a scale of -0.8 gives -1. The arrow takes it for its scale at rest.
  _originalXScale = GetRect().Scale().x < 0 ? -1 : 1;
}

void ScoreboardTurnBanner::Enabled() {
  // The arrow may have been shown or moving when the banner was switched off. Its look and
  // `_isFlagOn` are reset together, because a flag left on would make the next `ShowArrow` return
  // at once.
  _arrowMotion.Stop();
  if (_effectGroup) _effectGroup->SetAlpha(0);
  _isFlagOn = false;
  Listen(&ScoreboardTurnBanner::OnPhase);
  ListenToPasses(*this, &ScoreboardTurnBanner::OnPass);
  Listen(&ScoreboardTurnBanner::OnGameOver);
}

void ScoreboardTurnBanner::OnPhase(const SetMatchPhaseCommand& command) {
  const TurnState next = StateAfter(command, GetService<Player>()->GetIdFromOwner(_owner), _state);
  if (next == TurnState::MyTurn) {
    // Played only by the banner whose side begins its turn, with a sweep that depends on that
    // side.
    GetService<AudioManagerService>()->PlaySfxGeneric(
        _owner == PlayerSide::Player ? "Turn Right to Left" : "Turn Left to Right");
  }
  if (next != TurnState::Null) Enter(next);
}

void ScoreboardTurnBanner::OnPass(PlayerId player, bool isDone) {
  if (player != GetService<Player>()->GetIdFromOwner(_owner)) return;
  const TurnState next = StateAfterPass(isDone, _state);
  if (next != TurnState::Null) Enter(next);
}

void ScoreboardTurnBanner::OnGameOver(const GameOverCommandV2&) {
  // The state and its clip stay as they are.
  HideArrow();
}

void ScoreboardTurnBanner::Enter(TurnState state) {
  // Indexed by the number of the state, so the clips must stand in the order of the banner's enum.
  // Both callers hold `Null` back.
  static constexpr const char* kClips[] = {"", "StartTurn", "Ready", "EndTurn", "Energize"};
  _state = state;
  Get<Animator>()->Play(kClips[int(state)]);
  state == TurnState::MyTurn ? ShowArrow() : HideArrow();
}

void ScoreboardTurnBanner::ShowArrow() {
  // Tests and sets the flag in one step, so entering `MyTurn` twice doesn't restart the motion.
  // Without a group the flag stays untouched.
  if (!_effectGroup || std::exchange(_isFlagOn, true)) return;
  _arrowMotion.Stop();
  _effectImage->SetColor(kArrowGrey);
  _effectGroup->SetAlpha(0);
  _effectGroup->GetRect().SetScale(0.25f);
  const Vec2 rest{_originalXScale, 1};
  // The arrow grows to 1.35 times its size at rest and turns pink in 0.15 s, then settles and
  // greys by 0.25 s. `Jolt` comes at 0.05 s, when the fade-in is complete.
  _arrowMotion = Sequence(this)
                     .Insert(0, ScaleTo(*_effectGroup, rest * 1.35f, 0.15))
                     .Insert(0, TintTo(*_effectImage, kArrowPink, 0.15))
                     .Insert(0, FadeTo(*_effectGroup, 1, 0.05))
                     .Insert(0.15, ScaleTo(*_effectGroup, rest, 0.1).Ease(Ease::InOutQuad))
                     .Insert(0.15, TintTo(*_effectImage, kArrowGrey, 0.1).Ease(Ease::InOutQuad))
                     .CallAt(0.05, &ScoreboardTurnBanner::Jolt);
}

void ScoreboardTurnBanner::Jolt() {
  _readyText->SetIntensity(4);
  _bannerShadow->SetIntensity(25);
}

void ScoreboardTurnBanner::HideArrow() {
  if (!_effectGroup || !std::exchange(_isFlagOn, false)) return;
  _arrowMotion.Stop();
  // Hiding can break off the showing half way, so the arrow is first put in its full pose and
  // shrinks from there.
  _effectImage->SetColor(kArrowGrey);
  _effectGroup->SetAlpha(1);
  _effectGroup->GetRect().SetScale({_originalXScale, 1, 1});
  _arrowMotion = Sequence(this)
                     .Append(ScaleTo(*_effectGroup, 0, 0.1).Ease(Ease::InQuad))
                     .Join(FadeTo(*_effectGroup, 0, 0.1).Ease(Ease::InQuad));
}

void ScoreboardTurnPhaseTracker::Enabled() {
  Listen(&ScoreboardTurnPhaseTracker::OnPhase);
  ListenToPasses(*this, &ScoreboardTurnPhaseTracker::OnPass);
}

void ScoreboardTurnPhaseTracker::OnPhase(const SetMatchPhaseCommand& command) {
  if (IsPlayersTurn(command)) {
    StatusOf(command.CurrentPlayerId).Play("StartTurn");
    Animator& other = StatusOf(GetOpponent(command.CurrentPlayerId));
    // If P0 has passed and P1's turn begins, P0 keeps the ready clip.
    if (!other.IsIn(kStatusReady)) other.Play("EndTurn");
  } else if (command.Phase == "Energize") {
    _playerAnim->Play("Energize");
    _opponentAnim->Play("Energize");
  } else if (command.Phase == "End") {
    for (const auto& status : {_playerAnim, _opponentAnim}) {
      // Only a side that is in its turn is ended; one that is ready or waiting keeps its clip.
      if (status->IsIn("StartTurn")) status->Play("EndTurn");
    }
  }
}

void ScoreboardTurnPhaseTracker::OnPass(PlayerId player, bool isDone) {
  Animator& status = StatusOf(player);
  if (isDone) {
    status.Play(kStatusReady);
  } else if (status.IsIn(kStatusReady)) {
    status.Play("EndTurn");
  }
}

Animator& ScoreboardTurnPhaseTracker::StatusOf(PlayerId player) const {
  // Every id but the player's own leads to the opponent, which is why `OnPhase` checks
  // `IsPlayersTurn` first.
  const bool near = player == GetService<Player>()->GetIdFromOwner(PlayerSide::Player);
  return near ? *_playerAnim : *_opponentAnim;
}

void TurnPhaseIndicatorElement::Enabled() {
  Listen(&TurnPhaseIndicatorElement::OnPros);
  Listen(&TurnPhaseIndicatorElement::OnPhase);
  ListenToPasses(*this, &TurnPhaseIndicatorElement::OnPass);
}

void TurnPhaseIndicatorElement::OnPros(const SetPlayerProfessionalsAndColor& pros) {
  // An overridden icon keeps the picture it has.
  if (!_proIcon || _overrideProIcon) return;
  using namespace AssetLoaderExtensionMethods;
  SetSpriteWithAssetKey(*_proIcon, GetProIconAssetKey(pros.GetProRecord(_owner).Name));
}

void TurnPhaseIndicatorElement::OnPhase(const SetMatchPhaseCommand& command) {
  Select(StateAfter(command, GetService<Player>()->GetIdFromOwner(_owner), _state));
}

void TurnPhaseIndicatorElement::OnPass(PlayerId player, bool isDone) {
  if (player == GetService<Player>()->GetIdFromOwner(_owner)) {
    Select(StateAfterPass(isDone, _state));
  }
}

void TurnPhaseIndicatorElement::Select(TurnState state) {
  const auto style = std::ranges::find(_styles, state, &StateStyle::state);
  // A state without a style isn't stored either, so the next one is worked out from the last that
  // was shown. Without a style for `ImReady`, a pass leaves `MyTurn`, and the opponent's turn then
  // gives `TheirTurn`.
  if (state == TurnState::Null || style == _styles.end()) return;
  _state = state;
  const auto tint = [](Graphic* graphic, Color color) {
    if (!graphic) return;
    // Two phases can come within 0.3 s, and the older tint would otherwise pull at the same
    // colour.
    StopTweens(graphic);
    TintTo(*graphic, color, 0.3);
  };
  tint(_background.Get(), style->backgroundCol);
  tint(_readyIcon.Get(), style->readyIconCol);
  tint(_proIcon.Get(), style->proIconCol);
  if (_text) _text->GetObject().SetActive(style->showText);
}

void RoundTrackerView::Enabled() {
  Listen(&RoundTrackerView::OnPhase);
  Listen(&RoundTrackerView::OnRound);
}

void RoundTrackerView::OnPhase(const SetMatchPhaseCommand& command) {
  Animator& animator = *Get<Animator>();
  if (command.Phase == "Energize") {
    animator.Play(kRoundAtNight);
  } else if (animator.IsIn(kRoundAtNight)) {
    animator.Play("StartRound");
  }
}

void RoundTrackerView::OnRound(const SetRoundNumCommand& command) {
  _roundText->SetText(RoundNumber(command));
}

void MatchRoundNumText::Enabled() {
  Listen(&MatchRoundNumText::OnRound);
}

void MatchRoundNumText::OnRound(const SetRoundNumCommand& command) {
  // Uses `RoundNumber` as `RoundTrackerView` does, so both show the same number.
  Get<Text>()->SetText(RoundNumber(command));
}
