#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Template.h"
#include "protocol/match/PlayerId.h"

class CardMatchController;
class CardSlot;
class Particles;
struct AnimatePlayedCard;
template <class T>
struct ScheduledCommand;

/// Shows a card being played. The player's own goes straight to its room. Somebody else's is first
/// held up large enough to be read; then an arrow of dots flies from it to the room and bursts.
/// Friends end in their rooms; a power's picture stays up until the server takes it away.
class PlayCardArrow : public Component {
 public:
  enum class PathType { CatmullRom = 1, CubicBezier = 2 };
  BOOST_DESCRIBE_NESTED_ENUM(PathType, CatmullRom, CubicBezier)

  void Enabled() override;

  /// The arrow alone, between two points of the world. Gives the direction in which it arrives, in
  /// degrees from the right. Without `dots` it has its own.
  float AppendArrowPoint(const Sequence& sequence, Vec3 start, Vec3 end, Seconds duration,
                         const Template<Particles>& dots = {});
  /// The curve on which it flies, for what goes along with it.
  Path PathOf(Vec3 start, Vec3 end) const;
  void AppendBurst(const Sequence& sequence, Vec3 point, float angle);
  Object& InstantiateFriendPlayedVFX(Object& parent, bool opponent) const;
  Object& InstantiatePowerPlayedVFX(Object& parent, bool opponent) const;

 private:
  void OnPlayed(const ScheduledCommand<AnimatePlayedCard>& command);
  /// Takes the card out of its hand, where it is seen.
  void TakeUp(CardMatchController& card);
  void PlayOwnFriend(const Sequence& show, CardMatchController& card, CardSlot& room, Seconds time);
  void PlayOwnPower(const Sequence& show, CardMatchController& card, CardSlot& room, Seconds time);
  /// `hidden`: nobody has seen it yet, so it stays for a while.
  void PlayOthers(const Sequence& show, CardMatchController& card, CardSlot& room, Seconds time,
                  bool hidden);
  /// The card grows out of nothing as soon as its pictures are there.
  Task PlayWhenLoaded(Sequence show);
  Vec3 BendOf(Vec3 start, Vec3 end) const;
  /// His side is the lower one of the screen.
  bool IsNear(PlayerId owner) const;
  /// Over the other half of the house, so that the room is seen.
  Vec3 DisplayPointOf(PlayerId owner, Vec3 target) const;

  // Set in the template.
  Ref<Rect> _battersBoxLocal;
  Ref<Rect> _battersBoxOpp;
  Ref<Rect> _battersBoxSpectatorP0;
  Ref<Rect> _battersBoxSpectatorP1;
  Template<> _faceTemplate;      // the card with its text
  Template<> _nearFaceTemplate;  // the same in the near side's colour, which only spectators see
  PathType pathType = PathType::CubicBezier;
  float _orthogonalFactor = -0.5f;  // the bend, as a share of the distance
  Ease _ease = Ease::Linear;
  Template<Particles> _arrowTemplate;
  // These remove themselves.
  Template<> _burstTemplate;
  Template<> friendPlayedVFX;
  Template<> friendPlayedOpponentVFX;
  Template<> powerPlayedVFX;
  Template<> powerPlayedOpponentVFX;

  BOOST_DESCRIBE_CLASS(PlayCardArrow, (Component), (), (),
                       (_battersBoxLocal, _battersBoxOpp, _battersBoxSpectatorP0,
                        _battersBoxSpectatorP1, _faceTemplate, _nearFaceTemplate, pathType,
                        _orthogonalFactor, _ease, _arrowTemplate, _burstTemplate, friendPlayedVFX,
                        friendPlayedOpponentVFX, powerPlayedVFX, powerPlayedOpponentVFX))
};
