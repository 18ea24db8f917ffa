/*
 * Carries drawn cards to their slots, with effects on the way. Play takes the card under this
 * object, hides it, runs the animation for its type and hands it over through Finish. Draws under
 * way stay in _draws, so that Disabled can stop their tasks and still finish them. A card may be
 * moved elsewhere during a wait, so the steps ask Holds before they touch it. For a hidden draw
 * HiddenDrawnCardAnimator sends a card back instead, which FXCardDrawOpponent moves to the hand.
 */
#include "match/hud/player/DrawnCardAnimator.h"

#include "cards/card/CardDataSubject.h"
#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/GameObjectRegisterService.h"
#include "engine/Log.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Particles.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "net/playback/Player.h"
#include "net/playback/ScheduledCommand.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(DrawnCardAnimator);
REGISTER_COMPONENT(FXCardDrawOpponent);
REGISTER_COMPONENT(HiddenDrawnCardAnimator);

namespace {
constexpr int kDrawGlowPriority = 100;
constexpr float kShownScale = 1.5f;

Rect& MakeDrawEffect(const Template<>& source, Under parent, Vec3 place, float scale,
                     Seconds life) {
  Rect& effect = Instantiate(source, parent, [&](Object& made) {
                   made.GetRect().SetWorldPosition(place);
                   made.GetRect().SetScale(scale);
                 }).GetRect();
  // The effect destroys itself after its life, so callers keep no handle. The life has to outlast
  // the tweens that they start on it.
  Sequence(effect).Interval(life).Call([&effect] { effect.GetObject().Destroy(); });
  return effect;
}

/// At the end of its way it lets its sparks die out.
Tween MoveSpark(Rect& spark, Vec3 to, Seconds length) {
  return MoveWorldTo(spark, to, length).OnComplete(&spark, [&spark] {
    if (auto* sparks = spark.Find<Particles>()) sparks->StopEmitting();
  });
}
}  // namespace

void DrawnCardAnimator::Enabled() {
  Listen(&DrawnCardAnimator::OnAnimateDrawnCard);
}

void DrawnCardAnimator::Disabled() {
  // Tasks stop before the list is taken, so that none goes on to move a card or erase its entry
  // while the draws are being finished.
  StopTasks();
  const auto draws = std::exchange(_draws, {});
  // When the scene ends, the board goes too, and first.
  if (GetObject().IsLeaving() || !GetService<CardManager>()) return;
  for (const Draw& draw : draws) Finish(draw);
}

void DrawnCardAnimator::OnAnimateDrawnCard(const ScheduledCommand<AnimateDrawnCard>& command) {
  const CardManager& cards = *GetService<CardManager>();
  CardMatchController* card = cards.GetCardMCById(command->card_id);
  CardSlot* slot = cards.GetCardSlotById(command->slot_id, CardManager::Report::Yes);
  if (!card || !slot) return;
  if (card->CDSubject().GetCardType() == CardType::Nil) {
    LogError("card type should not be nil");
    return;
  }
  Run(Play({card, slot}, command->animationStyle, command.DurationS()));
}

Task DrawnCardAnimator::Play(Draw draw, Style style, Seconds length) {
  // The entry is held across waits in which other draws may come and go, so _draws needs a
  // container whose iterators survive that.
  const auto entry = _draws.insert(_draws.end(), draw);
  CardMatchController& card = *draw.card;
  GetService<AudioManagerService>()->PlaySfxUI("Draw Card");
  card.SetGlowOverrideState(*this, true, kDrawGlowPriority);
  card.SetVisibility(false);
  // Tweens left from the card's former place would go on moving it under its new parent.
  CompleteTweens(card.GetRect());
  // This parent is also the sign by which Holds knows that the card is still ours.
  card.GetObject().SetParent(&GetObject(), Keep::World);
  // Without a length nothing is shown and the card goes straight to its slot.
  if (length > 0) {
    card.GetRect().SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    card.GetRect().SetSize(_cardSize);
    if (card.CDSubject().GetCardType() == CardType::Superpower) {
      co_await AnimateSuperPower(draw, style, length);
    } else {
      co_await AnimateCard(draw, style, length);
    }
  }
  _draws.erase(entry);
  Finish(draw);
}

Task DrawnCardAnimator::AnimateCard(Draw draw, Style style, Seconds length) {
  const bool isPower = draw.card->CDSubject().GetCardType() == CardType::Power;
  const Vec3 start = StartPoint(style);
  const Vec3 display = _cardDisplayPoint->WorldPosition();
  if (ComesFromDeck(style)) MakeDrawEffect(_fxCardDrawDeck, *this, start, 1, 2);
  draw.card->GetRect().SetWorldPosition(display);
  // Placed and scaled while still hidden, so that it appears at the display point and not where it
  // was.
  draw.card->GetRect().SetScale(kShownScale);

  // The trail arrives after a fifth of the length and lives 0.3 s longer, which leaves its last
  // sparks time to die out. For 2 s the trail arrives at 0.4 s, the card appears at 0.6 s and the
  // flight runs from 1.6 to 2 s.
  Rect& trail = MakeDrawEffect(isPower ? _fxCardDrawPowerDrag : _fxCardDrawDrag, *this, start, 0.7f,
                               0.2 * length + 0.3);
  MoveSpark(trail, display, 0.2 * length);
  // One clock for all steps, so that the card is in the hand when the next command comes.
  co_await Sequence(this)
      .CallAt(0.2 * length,
              [=, this] {
                // Behind the card and not in it, which is still hidden; it stays when that leaves.
                Rect& glow = MakeDrawEffect(isPower ? _fxCardDrawPowerHitIdle : _fxCardDrawHitIdle,
                                            *this, display, 0.6f, 0.8 * length);
                glow.GetObject().SetSiblingIndex(0);
                ScaleTo(glow, 0, 0.15 * length).Delay(0.55 * length).Ease(Ease::InBack);
              })
      .CallAt(0.3 * length,
              [=, this] {
                // A card that was taken away stays untouched here; Finish makes it visible in
                // either case.
                if (!Holds(draw)) return;
                draw.card->SetVisibility(true);
                ScaleTo(*draw.card, kShownScale, 0.15 * length).From(1).Ease(Ease::OutBack);
              })
      .Interval(0.5 * length);
  Splash(draw, isPower ? _fxCardDrawPowerDestination : _fxCardDrawDestination, 0.6f, 3);
  co_await FlyToSlot(draw, 0.2 * length);
}

Task DrawnCardAnimator::AnimateSuperPower(Draw draw, Style style, Seconds length) {
  Vec3 start = StartPoint(style);
  // Coming from the meter, the shares add up to the whole length: 0.5 for the spark, 0.1 to fade
  // in, 0.32 to be seen and 0.08 to fly. Other styles skip the spark and are done after half of
  // it.
  if (style == Style::FromSP && !ForceCardsToCenter) {
    start = _superPowerOrigin->WorldPosition();
    // Without a registered meter the spark begins at the place it is heading for.
    const Component* meter = GetService<GameObjectRegisterService>()->GetObject("SuperMeterPlayer");
    Rect& spark = MakeDrawEffect(_fxSuperpowerDraw, *this,
                                 meter ? meter->GetRect().WorldPosition() : start, 0.7f, 4);
    spark.GetObject().SetSiblingIndex(0);
    MoveSpark(spark, start, 0.25 * length);
    ScaleTo(spark, 1, 0.25 * length);
    ScaleTo(spark, 0, 0.1 * length).Delay(0.88 * length).Ease(Ease::InBack);
    co_await Pause(0.5 * length);
    // Returning early still leads back to Play, which erases the entry and calls Finish.
    if (!Holds(draw)) co_return;
  }
  CardMatchController& card = *draw.card;
  card.GetRect().SetWorldPosition(start);
  card.SetVisibility(true);
  co_await Sequence(this)
      .Append(FadeTo(card.Fade(), 1, 0.1 * length).From(0))
      .Join(ScaleTo(card, kShownScale, 0.1 * length))
      .Interval(0.32 * length);
  Splash(draw, _fxSuperpowerDrawDestination, 0.7f, 2);
  co_await FlyToSlot(draw, 0.08 * length);
}

/// In the card's place, where it will lie over it.
void DrawnCardAnimator::Splash(const Draw& draw, const Template<>& effect, float scale,
                               Seconds life) const {
  if (!Holds(draw) || !draw.slot) return;
  Rect& place = *draw.slot->parentForCard;
  MakeDrawEffect(effect, place, place.WorldPosition(), scale, life);
}

Task DrawnCardAnimator::FlyToSlot(Draw draw, Seconds length) {
  if (!Holds(draw) || !draw.slot) co_return;
  // Read once, so a slot that shifts during the flight isn't followed; Finish corrects that by
  // centring the card on its anchor in the slot.
  const Vec3 place = draw.slot->GetRect().WorldPosition();
  // Scale and size reach the slot's own along with the position, so the card doesn't jump when it
  // is handed over.
  co_await Sequence(*draw.card)
      .Append(MoveWorldTo(*draw.card, place, length))
      .Join(ScaleTo(*draw.card, 1, length))
      .Join(ResizeTo(*draw.card, draw.slot->GetRect().Size(), length));
}

bool DrawnCardAnimator::Holds(const Draw& draw) const {
  return draw.card && draw.card->GetObject().Parent() == &GetObject();
}

void DrawnCardAnimator::Finish(const Draw& draw) {
  if (!draw.card) return;
  CardMatchController& card = *draw.card;
  // Visibility and glow are restored even for a card that has gone elsewhere, because Play changed
  // both. Only placing it in the slot depends on Holds.
  card.SetVisibility(true);
  card.RemoveGlowOverrideState(*this);
  if (!Holds(draw)) return;
  // Completed before the change of parent, or a flight still running would keep writing positions
  // under the slot.
  CompleteTweens(card);
  card.SetSlotParent(draw.slot.Get(), CardMatchController::Greeting::Yes);
  card.GetRect().SetAnchoredPosition({});
  card.UpdateAnchors(false);
}

// A deck draw without a _cardOrigin counts as one from the centre and gets no deck effect.
bool DrawnCardAnimator::ComesFromDeck(Style style) const {
  return !ForceCardsToCenter && style == Style::FromDeck && _cardOrigin;
}

Vec3 DrawnCardAnimator::StartPoint(Style style) const {
  if (ForceCardsToCenter) return GetRect().WorldPosition();
  if (ComesFromDeck(style)) return _cardOrigin->WorldPosition();
  // The middle of the box, which differs from the rect's own position when its pivot is off
  // centre.
  return GetRect().ToWorld(GetRect().LocalBox().Center());
}

Task FXCardDrawOpponent::Present(Vec3 start, Vec3 end) {
  GetRect().SetWorldPosition(start);
  // The back waits at its start until the intro is over, and the trigger is sent only once it has
  // arrived.
  co_await Until([this] { return _introComplete; });
  co_await MoveWorldTo(*this, end, 0.5).Ease(Ease::InQuad);
  Get<Animator>()->Trigger("move_complete");
}

void FXCardDrawOpponent::DestroySelf() {
  GetObject().Destroy();
}

void HiddenDrawnCardAnimator::Enabled() {
  Listen(&HiddenDrawnCardAnimator::OnAnimateHiddenDrawnCard);
}

void HiddenDrawnCardAnimator::OnAnimateHiddenDrawnCard(
    const ScheduledCommand<AnimateHiddenDrawnCard>& command) {
  const CardDataSubject* source = GetService<CardManager>()->GetCardById(command->SourceCardId);
  // The current player's own draws are left out here.
  if (!source || command->PlayerId == GetService<Player>()->currentId) return;
  const bool isFar = command->PlayerId == PlayerOwner::IdOf(*_opponentCardsInHand);
  // A friend's source card starts the back 50 units up, any other 100 down. The lift is converted
  // as a direction, so this rect's position isn't added to it.
  const Vec3 lift{0, source->GetCardType() == CardType::Friend ? 50.f : -100.f};
  FXCardDrawOpponent& back = Instantiate(_fxCardDrawOpponent, *this);
  // The task runs on the back itself, so each hidden draw moves independently of the others.
  back.Run(back.Present(source->GetRect().WorldPosition() + GetRect().ToWorld().Direction(lift),
                        (isFar ? _opponentCardsInHand : _playerCardsInHand)->WorldPosition()));
}
