/*
 * Builds the show of a played card as one sequence of steps. OnPlayed finds the card and its room,
 * takes the card out of its hand and lets one of three methods append the moves: for the player's
 * own friend, his own power, or a card of somebody else. A friend is handed to the CardManager
 * when the sequence ends. The arrow and the burst can also be appended to other sequences, and
 * PathOf gives the same curve that the arrow flies.
 */
#include "match/board/effects/PlayCardArrow.h"

#include <numbers>

#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "engine/Log.h"
#include "engine/assets/Assets.h"
#include "engine/motion/Particles.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardDragDrop.h"
#include "match/board/cards/CardMatchController.h"
#include "net/playback/Player.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "ui/kit/effects/FlightPath.h"

REGISTER_DESCRIBED_ENUM(PlayCardArrow::PathType);
REGISTER_COMPONENT(PlayCardArrow);

namespace {
/// How large a card is while it is held up.
constexpr float kDisplayScale = 2;
/// And how small, and how quickly, it goes into its room.
constexpr float kRoomScale = 0.4f;
constexpr Seconds kIntoRoom = 0.15;
/// A card whose pictures take longer is held up without them.
constexpr Seconds kLongestLoading = 0.3;
}  // namespace

void PlayCardArrow::Enabled() {
  Listen(&PlayCardArrow::OnPlayed);
}

void PlayCardArrow::OnPlayed(const ScheduledCommand<AnimatePlayedCard>& command) {
  auto& cards = *GetService<CardManager>();
  constexpr auto kReport = CardManager::Report::Yes;
  CardDataSubject* subject = cards.GetCardById(command->card_id);
  // The slot of origin is looked up only as a check: without it nothing is shown, but it isn't
  // used further.
  if (!subject || !cards.GetCardSlotById(command->slot_id_origin, kReport)) return;
  CardSlot* room = cards.GetCardSlotById(command->slot_id_destination, kReport);
  if (!room) return;

  // A card without a valid template id is unknown here so far. What the command tells about it
  // goes into a subject that replaces the old one from here on, so this comes before the
  // controller is taken.
  const bool hidden = subject->CardTemplateId() <= 0;
  if (hidden) subject = &cards.CopyOpponentPlayedCard(*subject, command->Card);
  CardMatchController& card = *subject->MatchController();
  TakeUp(card);

  const Seconds time = command.DurationS();
  const bool isFriend = subject->GetCardType() == CardType::Friend;
  if (!isFriend) GetService<AudioManagerService>()->PlaySfxPower("Generic Power Played");
  // It ends with the card or with the scene, then without a word.
  const Sequence show = Sequence(card).By(this);
  // For a spectator currentId is PlayerId::Spectator, so the cards of both sides go through
  // PlayOthers.
  if (subject->GetOwner() != GetService<Player>()->currentId) {
    PlayOthers(show, card, *room, time, hidden);
  } else if (isFriend) {
    PlayOwnFriend(show, card, *room, time);
  } else {
    PlayOwnPower(show, card, *room, time);
  }
  card.SetFlight(show);
  if (!isFriend) return;
  // Manager and room are held by Ref, since either may be gone by the end of the show; then the
  // friend isn't played.
  show.OnEnd([cards = Ref(cards), subject, room = Ref(room)] {
    if (!cards || !room || !cards->IsActiveAndEnabled()) return;
    LogInfo("[PlayCard] Tween OnKill triggered, playing friend={}", subject->GetCardName());
    cards->PlayFriend(*subject, *room);
  });
}

void PlayCardArrow::TakeUp(CardMatchController& card) {
  if (auto* drag = card.DragDrop()) drag->SetEnabled(false);
  card.StopMoving();
  card.HideExpandedView();
  card.SetExpandedSortOrder({});
  card.SetVisibility(true);
  card.Fade().SetBlocksTouches(false);

  Rect& rect = card.GetRect();
  // Size and place are read before the parent and the anchors change, because a rect is laid out
  // relative to both. They are written back only after the anchors have met in the middle, where
  // the size no longer depends on the parent.
  const Vec2 size = rect.Size();
  const Vec3 place = rect.WorldPosition();
  card.GetObject().SetParent(&GetObject(), Keep::World);
  card.GiveUpSlot();
  rect.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
  rect.SetSize(size);
  rect.SetRotation({});
  rect.SetWorldPosition(place);
}

void PlayCardArrow::PlayOwnFriend(const Sequence& show, CardMatchController& card, CardSlot& room,
                                  Seconds time) {
  // The puff starts right away, outside the sequence. InBack first swells the card a little beyond
  // its scale before it shrinks to 0.4.
  InstantiateFriendPlayedVFX(room.GetObject(), false);
  show.Append(MoveWorldTo(card, room.parentForCard->WorldPosition(), time))
      .Join(ScaleTo(card, kRoomScale, time).Ease(Ease::InBack));
}

void PlayCardArrow::PlayOwnPower(const Sequence& show, CardMatchController& card, CardSlot& room,
                                 Seconds time) {
  if (card.CDSubject().GetCardType() != CardType::Superpower) {
    InstantiatePowerPlayedVFX(room.GetObject(), false);
  }
  card.HideAllButSprite();
  show.Append(MoveWorldTo(card, _battersBoxLocal->WorldPosition(), time))
      .Join(ScaleTo(card, kDisplayScale, time));
}

void PlayCardArrow::PlayOthers(const Sequence& show, CardMatchController& card, CardSlot& room,
                               Seconds time, bool hidden) {
  const bool isFriend = card.CDSubject().GetCardType() == CardType::Friend;
  // A power fills the whole time: 1 beat up, 1 more if hidden, half a beat of arrow and 1.5 to
  // look, which makes 3 or 4. A friend lands one beat before the end, after 2 of 3 or 4 of 5. A
  // hidden friend with 2 s has beats of 0.4 s: it is up at 0.4, the arrow starts at 1.2 and
  // arrives at 1.6.
  const Seconds beat = time / (!hidden ? 3 : isFriend ? 5 : 4);
  const Vec3 target = room.GetRect().WorldPosition();
  const Vec3 display = DisplayPointOf(card.CDSubject().GetOwner(), target);

  card.ReplaceView(IsNear(card.CDSubject().GetOwner()) ? _nearFaceTemplate : _faceTemplate);
  show.Append(MoveWorldTo(card, display, beat).Ease(Ease::OutCubic))
      .Join(FadeTo(card.Fade(), 1, beat))
      .Join(ScaleTo(card, kDisplayScale, beat).From(0.f).Ease(Ease::OutBack));
  // Everything below is appended while the show stands still; PlayWhenLoaded starts it in the next
  // frame at the earliest.
  show.Pause();
  Run(PlayWhenLoaded(show));
  if (hidden) {
    GetService<AudioManagerService>()->PlaySfxUI("Opponent Card Displayed");
    show.Interval(isFriend ? 2 * beat : beat);
  }

  const float angle = AppendArrowPoint(show, display, target, isFriend ? beat : beat / 2);
  if (isFriend) {
    // The card arrives together with the arrow: with the beats of 0.4 s above it sets off at 1.45
    // s and lands at 1.6 s. Inserting it at that time lets it overlap the arrow instead of
    // following it. A beat shorter than 0.15 s shortens the way in as well.
    const Seconds lands = (hidden ? 4 : 2) * beat, into = std::min(kIntoRoom, beat);
    show.Insert(lands - into, MoveWorldTo(card, target, into).Ease(Ease::InQuad))
        .Join(ScaleTo(card, kRoomScale, into).Ease(Ease::InQuad));
  }
  AppendBurst(show, target, angle);
  if (!isFriend) {
    // It has been read: what it does to the rooms behind it is to be seen, too.
    show.Interval(1.5 * beat).Call([&card] { card.HideAllButSprite(); });
    return;
  }
  show.Call([this, &card] {
    // The puff hangs on this object and not on the room, so it takes its place and scale from the
    // card that has just landed.
    Rect& puff = InstantiateFriendPlayedVFX(GetObject(), true).GetRect();
    puff.SetWorldPosition(card.GetRect().WorldPosition());
    puff.SetScale(card.GetRect().Scale());
  });
}

Task PlayCardArrow::PlayWhenLoaded(Sequence show) {
  co_await NextFrame();  // a friend is loaded once it is on the screen
  Pause patience(kLongestLoading);
  // This asks for loading of any kind, so pictures of something else can use up the 0.3 s, too.
  co_await Until([&patience] { return !Assets::IsLoading() || patience.Over(); });
  show.Play();
}

bool PlayCardArrow::IsNear(PlayerId owner) const {
  return owner == GetService<Player>()->GetIdFromOwner(PlayerSide::Player);
}

Vec3 PlayCardArrow::DisplayPointOf(PlayerId owner, Vec3 target) const {
  const Rect& box = GetService<Player>()->currentId != PlayerId::Spectator ? *_battersBoxOpp
                    : owner == PlayerId::P0                                ? *_battersBoxSpectatorP0
                                            : *_battersBoxSpectatorP1;
  Vec3 point = GetRect().ToLocal(box.WorldPosition());
  // Keeps the distance of the box from the middle but takes the side across from the target: with
  // the box at x = 300, a target at -120 gives 300 and one at 200 gives -300.
  point.x = std::copysign(point.x, -GetRect().ToLocal(target).x);
  return GetRect().ToWorld(point);
}

/// Aside from the middle of the way, at a right angle to it.
Vec3 PlayCardArrow::BendOf(Vec3 start, Vec3 end) const {
  // From (0, 0) to (100, 0) with a factor of -0.5 the bend is (50, -50). The opposite way bends to
  // the other side.
  const Vec3 way = end - start;
  return (start + end) / 2 + Vec3(-way.y, way.x) * _orthogonalFactor;
}

Path PlayCardArrow::PathOf(Vec3 start, Vec3 end) const {
  if (pathType != PathType::CubicBezier) return FlightPath(start, end, _orthogonalFactor);
  const Vec3 bend = BendOf(start, end);
  // The end comes first, then the two control points, here (25, -25) and (75, -25) for the bend
  // (50, -50). The start isn't among them, so whatever flies must already stand there.
  return Path::Bezier({end, (start + bend) / 2, (end + bend) / 2});
}

float PlayCardArrow::AppendArrowPoint(const Sequence& sequence, Vec3 start, Vec3 end,
                                      Seconds duration, const Template<Particles>& dots) {
  const Path path = PathOf(start, end);
  sequence
      .Call([=, this, self = Ref(this)] {
        // This runs only when the sequence gets here, and by then this object may be gone. The
        // flight is a tween of its own; the interval below makes the sequence wait for it.
        if (!self) return;
        GetService<AudioManagerService>()->PlaySfxUI("Opponent Card Arrow");
        Particles& arrow = Instantiate(dots ? dots : _arrowTemplate, *this);
        arrow.GetRect().SetWorldPosition(start);
        arrow.Play();
        MoveAlong(arrow, path, duration).Ease(_ease).OnEnd(&arrow, [&arrow] {
          arrow.StopEmitting();
        });
      })
      .Interval(duration);

  // A Bezier curve arrives in the direction from its last control point, which lies on the line
  // from the bend to the end. With the bend (50, -50) and the end (100, 0) that is 45 degrees. The
  // other kind of path takes the straight line from the start instead.
  const Vec3 arrival = end - (pathType == PathType::CubicBezier ? BendOf(start, end) : start);
  return std::atan2(arrival.y, arrival.x) * 180 / std::numbers::pi_v<float>;
}

void PlayCardArrow::AppendBurst(const Sequence& sequence, Vec3 point, float angle) {
  sequence.Call([=, this, self = Ref(this)] {
    if (!self) return;
    Rect& burst = Instantiate(_burstTemplate, *this).GetRect();
    burst.SetWorldPosition(point);
    // The angle is in degrees, as AppendArrowPoint gives it.
    burst.SetRotation({0, 0, angle});
  });
}

Object& PlayCardArrow::InstantiateFriendPlayedVFX(Object& parent, bool opponent) const {
  return Instantiate(opponent ? friendPlayedOpponentVFX : friendPlayedVFX, parent);
}

Object& PlayCardArrow::InstantiatePowerPlayedVFX(Object& parent, bool opponent) const {
  return Instantiate(opponent ? powerPlayedOpponentVFX : powerPlayedVFX, parent);
}
