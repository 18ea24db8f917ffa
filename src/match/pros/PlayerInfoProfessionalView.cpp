/*
 * Turns match events into the face, clip and background of one side's pro. The handlers compare
 * the event with the owner of this portrait and pass what concerns him to ChangeEmote, which sets
 * the mood and has AnimateCharacter play a clip; a clip that doesn't loop leads back to
 * PlayNextIdle. OnPros has to come first, since name, colours and figure come from it, and
 * ChangeEmote does nothing until the figure shows. A superpower takes a path of its own, through
 * two picture loads, and leaves _currentEmote as it was.
 */
#include "match/pros/PlayerInfoProfessionalView.h"

#include "cards/EmotePanelEvents.h"
#include "cards/card/CardDataSubject.h"
#include "cards/character/SpineCharacter.h"
#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/emotes/EmoteService.h"
#include "engine/Letters.h"
#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Skeleton.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "match/board/CardManager.h"
#include "match/emotes/TapEmoteButtons.h"
#include "protocol/board/CardAbilityAnimations.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/ProsAndColors.h"
#include "protocol/match/Scores.h"
#include "protocol/match/Turns.h"
#include "ui/text/TextAutoStyler.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(PlayerInfoProfessionalView);

namespace {
using Face = ProfessionalEmoteType;

/// The same hue, a little more saturated and darker.
Color Deepened(Color color) {
  // Saturation and value are changed without working out the hue. For (0.8, 0.4, 0.4) the value is
  // 0.8 and the spread 0.4, so the saturation goes from 0.5 to 0.55 and the value to 0.675; the
  // result is about (0.675, 0.304, 0.304).
  const float value = std::max({color.r, color.g, color.b});
  const float spread = value - std::min({color.r, color.g, color.b});
  // Black has the value 0 and would divide by zero, so it counts as unsaturated. The upper limit
  // keeps a channel from going below zero.
  const float saturation = std::min((value > 0 ? spread / value : 0) + 0.05f, 1.f);
  const float darker = std::max(value - 0.125f, 0.f);
  // A grey has the hue 0, which is red.
  const auto channel = [&](float was, float ofGrey) {
    // The strongest channel gives 0 here and the weakest 1, which keeps their order. Without a
    // spread that ratio doesn't exist, and `ofGrey` takes its place.
    return darker * (1 - saturation * (spread > 0 ? (value - was) / spread : ofGrey));
  };
  return {channel(color.r, 0), channel(color.g, 1), channel(color.b, 1), 1};
}
}  // namespace

void PlayerInfoProfessionalView::Created() {
  _superPowerAnim->GetObject().SetActive(false);
  // Hidden until LoadAnimatedPro has a figure to show; until then ChangeEmote returns early.
  _character->Show(false);
  // The two portraits stand in opposite corners, and the banner opens towards the house.
  if (PlayerOwner::SideOf(*this) == PlayerSide::Opponent) {
    // Mirrors the offset through the anchor: (40, -30) becomes (-40, 30). Done a second time it
    // would undo itself, so it belongs in the one-time setup.
    _superBanner->SetAnchoredPosition(_superBanner->AnchoredPosition() * -1.f);
  }
}

void PlayerInfoProfessionalView::Enabled() {
  Listen(&PlayerInfoProfessionalView::OnPros);
  Listen(&PlayerInfoProfessionalView::OnDamage);
  Listen(&PlayerInfoProfessionalView::OnActivation);
  Listen(&PlayerInfoProfessionalView::OnPhase);
  Listen(&PlayerInfoProfessionalView::OnGameOver);
  Listen(&PlayerInfoProfessionalView::OnEmote);
  Listen(&PlayerInfoProfessionalView::OnProTapEmote);
  Listen(&PlayerInfoProfessionalView::OnEmotePanelOpened);
  Listen(&PlayerInfoProfessionalView::OnEmotePanelClosed);
}

void PlayerInfoProfessionalView::OnPros(const SetPlayerProfessionalsAndColor& pros) {
  const PlayerSide side = PlayerOwner::SideOf(*this);
  const ProfessionalDbRecord& pro = pros.GetProRecord(side);
  const bool home = pros.ShouldOwnerUseHomeColors(side);
  const Color second = pro.GetColor(home, false);
  _proId = pro.id;
  _professionalName = pro.Name;
  _color = pro.GetColor(home, true);
  _imageBGHighlight->SetColor(second);
  // Called directly, because ChangeEmote returns before it colours anything while the figure is
  // hidden, and a match without animated portraits needs its ground, too.
  ShowMood(Mood::Neutral);
  ChangeEmote(Face::Neutral);
  if (pros.UseAnimatedPortraits) LoadAnimatedPro(pro.Name, second, home);
}

void PlayerInfoProfessionalView::LoadAnimatedPro(const std::string& name, Color shadow, bool home) {
  _character->Show(false);
  _still->SetActive(true);
  _character->Load("Pros", name, home ? "" : name + "_Alt", _layerRoots, shadow,
                   [this](SpineView::eLoadState state, Skeleton* skeleton) {
                     // After any other result the still picture, switched on above, simply stays.
                     if (state != SpineView::eLoadState::CompletedSuccessfully) return;
                     _idlesUntilVar = Random::Current().Int(8, 12);
                     _character->Show(true);
                     _still->SetActive(false);
                     // Has to come before the offset below, which needs a clip that is already
                     // playing.
                     PlayNextIdle();
                     // So that the two don't breathe in step.
                     if (const auto idle = skeleton->Current()) {
                       idle->SetTime(Random::Current().Float(0, 2));
                     }
                   });
}

// What he reacts to.

void PlayerInfoProfessionalView::OnDamage(const AnimateApplyDamageAbilityCommand& command) {
  const auto* cards = GetService<CardManager>();
  // The card can be gone from the board by now, so it is looked up only after this check.
  if (!cards->HasCard(command.card_id_affected)) return;
  if (cards->GetCardById(command.card_id_affected)->GetOwner() == PlayerOwner::IdOf(*this)) {
    ChangeEmote(Face::Negative);
  }
}

void PlayerInfoProfessionalView::OnActivation(const PlayCardActivationAnimationCommandV3& command) {
  if (!GetService<CardManager>()->HasCard(command.card_id)) return;
  for (const PlayerScoreData& score : command.player_score_data) {
    // Each portrait looks for its own player in the list, so a card that scores for both sides
    // cheers both pros.
    if (score.player_id == PlayerOwner::IdOf(*this)) ChangeEmote(Face::Positive);
  }
}

void PlayerInfoProfessionalView::OnPhase(const SetMatchPhaseCommand& command) {
  // Keeps the win or lose face from being replaced by a phase that arrives late.
  if (_isGameOver) return;
  // Any change of phase ends the thinking first; the player's own turn then starts it afresh.
  if (_currentEmote == Face::Thinking) ChangeEmote(Face::Neutral);
  if (command.Phase == "Turn" && command.CurrentPlayerId == PlayerOwner::IdOf(*this)) {
    ChangeEmote(Face::Thinking);
  }
}

void PlayerInfoProfessionalView::OnGameOver(const GameOverCommandV2& command) {
  _isGameOver = true;
  // Whoever isn't the winner loses: if the id belongs to neither player, both portraits show Lose.
  ChangeEmote(command.WinnerId == PlayerOwner::IdOf(*this) ? Face::Win : Face::Lose);
}

void PlayerInfoProfessionalView::OnEmote(
    const ScheduledCommand<ProfessionalEmoteCommand>& command) {
  // Goes straight to the overload for commands, so the emote isn't dropped for being the current
  // one, and a superpower keeps its card, title and description.
  if (command->player_id == PlayerOwner::IdOf(*this)) ChangeEmote(*command.TCommand());
}

// His trick.

bool PlayerInfoProfessionalView::CanBeTapped() const {
  return PlayerOwner::SideOf(*this) == PlayerSide::Player && CanProTapEmote(*this, _proId);
}

void PlayerInfoProfessionalView::ProClicked() {
  // Nothing moves yet. The trick starts when a PlayProTapEmote event for this player arrives.
  if (CanBeTapped()) GetService<EmoteService>()->SendProTapEmote();
}

void PlayerInfoProfessionalView::OnProTapEmote(const PlayProTapEmote& event) {
  if (event.PlayerId != PlayerOwner::IdOf(*this)) return;
  const bool isMuted = GetService<AppState>()->GetStateVariable(StateKeys::kEmotesMuted, false);
  // The button that asked for it waits for its end, even when nothing is shown.
  if (isMuted || !_character->IsShowing()) return EndTapEmote();
  ChangeEmote(ProfessionalEmoteCommand{.emote = Face::Tap_1});
}

void PlayerInfoProfessionalView::EndTapEmote() {
  DispatchEvent(EndProTapEmote{PlayerOwner::IdOf(*this)});
}

void PlayerInfoProfessionalView::OnEmotePanelOpened(const EmotePanelOpened&) {
  if (CanBeTapped()) _canvas->SetOverrideSorting(true);
}

void PlayerInfoProfessionalView::OnEmotePanelClosed(const EmotePanelClosed&) {
  // Undone without asking CanBeTapped, whose answer may have changed while the panel was open.
  _canvas->SetOverrideSorting(false);
}

// Showing it.

void PlayerInfoProfessionalView::ChangeEmote(Face emote) {
  if (emote != _currentEmote) ChangeEmote(ProfessionalEmoteCommand{.emote = emote});
}

void PlayerInfoProfessionalView::ChangeEmote(const ProfessionalEmoteCommand& command) {
  if (!IsActiveAndEnabled()) {
    return LogInfo("Ignoring ChangeEmote request because this component has been disabled.");
  }
  if (!_character->IsShowing()) return;
  const Face emote = command.emote;
  // Returns before _currentEmote and the mood are touched, so the figure carries on as it was
  // beside the banner.
  if (emote == Face::Superpower) return ShowSuperpower(command);

  // A trick that another emote cuts short may not reach its completion, so its end is reported
  // here. Tap_1 after Tap_1 is no end.
  if (std::exchange(_currentEmote, emote) == Face::Tap_1 && emote != Face::Tap_1) EndTapEmote();
  const bool isGlad = emote == Face::Positive || emote == Face::Win;
  const bool isSad = emote == Face::Negative || emote == Face::Lose;
  ShowMood(isGlad ? Mood::Positive : isSad ? Mood::Negative : Mood::Neutral);
  if (!_portraitAnim->IsIn("ProfessionalFrameDefault")) _portraitAnim->Trigger("Neutral");
  if (emote == Face::Neutral) return PlayNextIdle();

  // The clips are named after the emotes: Tap_1 asks for "tap_1", Win for "win".
  const std::string animation = InLowerCase(EnumName(emote));
  if (emote == Face::Tap_1) {
    const bool plays = AnimateCharacter(animation, false, [this] {
      LogInfo("Pro tap emote completed for {}", EnumName(PlayerOwner::IdOf(*this)));
      EndTapEmote();
    });
    // Without a clip no completion will follow, and the button would wait for it in vain.
    if (!plays) EndTapEmote();
    return;
  }
  // These loop until another emote replaces them; the others play through and fall back to idling.
  const bool stays = emote == Face::Win || emote == Face::Lose || emote == Face::Thinking;
  AnimateCharacter(animation, stays);
  if (!stays) return;
  Rect& stand = _character->GetObject().Parent()->GetRect();
  // A bounce may still be running. Stopping it and starting again from 1 keeps the stand from
  // being left stretched.
  StopTweens(stand);
  ScaleTo(stand, Vec2{1, 1.1f}, 0.1).From(1.f).Loops(2, Loop::Yoyo);
}

void PlayerInfoProfessionalView::ShowMood(Mood mood) {
  const Color dark = Deepened(_color);
  // Ground and pattern swap colours for a sad mood: the plain colour lies behind and the deepened
  // one in front.
  _imageBG->SetColor(mood == Mood::Negative ? _color : dark);
  _imageBGPattern->SetColor(mood == Mood::Negative ? dark : _color);
  // The mood is the index, so the sprites must follow the order of the enum; `at` throws if the
  // template holds too few.
  _imageBGPattern->SetSprite(_bgPatterns.at(size_t(mood)));
}

void PlayerInfoProfessionalView::ShowSuperpower(const ProfessionalEmoteCommand& command) {
  if (_professionalName.empty()) {
    return LogError("Trying to update emote name, but professional name hasn't been cached yet!");
  }
  // The card may have left the board by the time that the picture is there.
  const auto* cards = GetService<CardManager>();
  std::optional<CardDbRecord> card;
  if (cards->HasCard(command.card_id))
    card = cards->GetCardById(command.card_id)->GetCardDbRecord();

  // Runs when the portrait has loaded, by which time the caller's command may be gone; hence the
  // copies of command and card record.
  const auto show = [this, command, card](bool hasPicture) {
    if (!hasPicture) return;
    _superPowerAnim->GetObject().SetActive(false);
    // Clears the last superpower's card, so that one whose card has left the board shows none.
    _imageSuperCard->SetEnabled(false);
    _superCard.Forget();
    if (card) {
      _superCard.Show(*this, *_imageSuperCard, card->GetSpriteAssetPath(),
                      [this](bool shown) { _imageSuperCard->SetEnabled(shown); });
      GetService<AudioManagerService>()->PlaySfxSuperpower(card->canonical_name);
    }
    _superText->SetActive(!command.title.empty() || !command.description.empty());
    _textSuperTitle->SetText(command.title);
    _textSuperDescription->SetText(
        TextAutoStyler::Format(Texts::Say(command.description)).description);
    _superPowerAnim->GetObject().SetActive(true);
  };
  _superPortrait.Forget();
  _superPortrait.Show(
      *this, *_imageSuperPortrait,
      AssetLoaderExtensionMethods::GetPortraitAssetKey(_professionalName, Face::Superpower, false),
      show);
}

void PlayerInfoProfessionalView::PlayNextIdle() {
  // Counts calls, even those that return early below. From 2, the first two calls read 2 and 1 and
  // stay plain; the third reads 0 and varies.
  const bool varies = _idlesUntilVar-- <= 0;
  if (varies) _idlesUntilVar = Random::Current().Int(4, 8);
  std::string idle = _character->ResolveAnim(varies ? "idle_var" : "idle");
  if (idle.empty()) idle = _character->ResolveAnim("idle");
  // An idle that is already running isn't restarted. This also stops the loop in which
  // ChangeEmote(Neutral) calls back here.
  if (idle.empty() || idle == _character->GetCurrentAnimationName()) return;
  AnimateCharacter(idle, true);
  // Resets mood and emote once a clip has run out. It comes after the idle has started, so that
  // the nested call usually finds it running.
  ChangeEmote(Face::Neutral);
}

bool PlayerInfoProfessionalView::AnimateCharacter(const std::string& name, bool loop,
                                                  std::function<void()> onComplete) {
  const std::string animation = _character->ResolveAnim(name);
  if (animation.empty()) {
    PlayNextIdle();
    return false;
  }
  // Counts as played, but the new onComplete is dropped; the one given when the clip started still
  // stands.
  if (animation == _character->GetCurrentAnimationName()) return true;

  // A clip may have a "_hold" to follow it. With `loop`, "win" plays once and "win_hold" repeats;
  // without a hold, "win" itself repeats.
  const std::string hold = _character->ResolveAnim(animation + "_hold");
  Ref<SkeletonPlay> last = _character->PlayAnimation(animation, loop && hold.empty());
  // Hangs on the first clip, so it fires before a hold begins, while the return to idling below
  // waits for whichever clip comes last.
  if (last && onComplete) last->OnComplete(this, std::move(onComplete));
  if (!hold.empty()) last = _character->QueueAnimation(hold, loop);
  if (last && !loop) last->OnComplete(this, &PlayerInfoProfessionalView::PlayNextIdle);
  return true;
}
