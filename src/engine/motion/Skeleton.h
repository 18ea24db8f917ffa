#pragma once

#include <deque>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/assets/Assets.h"
#include "engine/motion/SkeletonPose.h"
#include "engine/motion/Tween.h"
#include "engine/scene/Event.h"
#include "engine/ui/Graphic.h"

/// One animation that a character plays, from `Skeleton::Play` until something takes its place.
class SkeletonPlay : public Entity {
 public:
  const std::string& Animation() const { return _movement.animation->name; }
  Seconds Length() const { return _movement.animation->length; }
  bool Loops() const { return _loops; }
  /// How far it is; one that doesn't loop waits at its end. What a jump skips isn't announced.
  Seconds Time() const { return _time; }
  void SetTime(Seconds time);
  /// 0 holds a pose.
  float Speed() const { return _speed; }
  void SetSpeed(float speed) { _speed = speed; }

  /// It has reached its end; a loop does so each time.
  template <class C, class F>
  SkeletonPlay& OnComplete(C* owner, F call) {
    _completed.push_back({owner, detail::Bound(owner, std::move(call))});
    return *this;
  }
  /// Something else has taken its place.
  template <class C, class F>
  SkeletonPlay& OnEnd(C* owner, F call) {
    _ended.push_back({owner, detail::Bound(owner, std::move(call))});
    return *this;
  }

 private:
  friend class Skeleton;
  struct Callback {
    Ref<Component> owner;
    std::function<void()> call;
  };
  SkeletonPlay(SkeletonPose::Movement movement, bool loops)
      : _movement(std::move(movement)), _loops(loops) {}
  static void Tell(const std::vector<Callback>& callbacks);

  SkeletonPose::Movement _movement;
  bool _loops;
  float _speed = 1;
  Seconds _time = 0;
  bool _fresh = true;  // events at 0 are still to come
  bool _complete = false;
  std::vector<Callback> _completed, _ended;
};

/// A character put together from cut-out parts, standing on the lower edge of its rectangle. It
/// plays animations by name on several tracks, the higher ones on top of the lower, and blinks by
/// itself.
///
///     _friend->Play("activate");
///     _friend->Queue("idle", Repeat::Yes);
///
/// Switched off and on again, it starts what it plays anew.
class Skeleton : public Graphic {
 public:
  enum class Repeat { No, Yes };

  /// Shows another character, in the skin of that name or in its first; what played is over.
  void SetData(const SkeletonAsset& data);
  const std::shared_ptr<const SkeletonData>& Data() const { return _data.data; }
  /// Whether there is something to show.
  bool IsValid() const;
  /// Every character comes with the pictures of its first skin. Those of another may take some
  /// frames; until then it keeps what it wears.
  void SetSkin(std::string_view skin);
  const std::string& Skin() const { return _skin; }

  bool HasAnimation(std::string_view name) const;
  bool HasSkin(std::string_view name) const;
  /// From the feet to the top, at rest.
  float Height() const { return Data() ? Data()->size.y : 0; }

  /// Takes the place of all that plays on the track. A character that lacks the animation idles
  /// instead; one that can't do that either gives an empty handle.
  Ref<SkeletonPlay> Play(std::string_view animation, Repeat repeat = Repeat::No, int track = 0);
  /// After what plays there has reached its end.
  Ref<SkeletonPlay> Queue(std::string_view animation, Repeat repeat = Repeat::No, int track = 0);
  Ref<SkeletonPlay> Current(int track = 0) const;
  int TrackCount() const { return int(_tracks.size()); }

  void SetUnscaled(bool unscaled) { _unscaled = unscaled; }
  /// As large as its rectangle, whose height is 400 for the size that friends are drawn in.
  void SetFits(bool fits);

  /// Where a bone is in the world; without one of that name, where the character stands.
  Vec3 BonePosition(std::string_view bone) const;

  /// Something began on this track.
  Event<int> started;
  /// An animation came past one of its events.
  Event<SkeletonAnimations::Event> happened;
  /// It has moved.
  Event<> updated;

  void Created() override { Prepare(); }
  void Enabled() override;
  void MotionFrame() override;

 protected:
  void BuildMesh(Mesh& mesh) override;

 private:
  struct Track {
    std::unique_ptr<SkeletonPlay> current;
    std::deque<std::unique_ptr<SkeletonPlay>> next;
  };
  struct Habit {
    SkeletonPose::Movement movement;
    Vec2 every;
    Seconds time = 0;  // below 0: until it begins
  };
  /// A part of the present skin that was found.
  struct Part {
    const SkeletonData::Part* part;
    std::shared_ptr<const Sprite> sprite;
  };

  void Prepare();
  std::unique_ptr<SkeletonPlay> Find(std::string_view animation, Repeat repeat) const;
  Track& TrackAt(int track);
  void Begin(int track, std::unique_ptr<SkeletonPlay> play);
  void Advance(int track, Seconds delta);
  /// Tells what lies between two times of one round.
  void Pass(const SkeletonPlay& play, Seconds from, Seconds to);
  void Move(Seconds delta);
  enum class Fetch { No, Yes };
  void FindParts(Fetch missing = Fetch::Yes);
  void OnFetched();
  const Part* Showing(int slot) const;
  /// From the character's own space to the rectangle's.
  Affine Standing() const;

  SkeletonAsset _data;
  std::string _skin;
  std::string _animation = "idle";
  bool _unscaled = false;
  bool _fits = false;

  std::shared_ptr<const SkeletonAnimations> _animations;
  std::vector<Part> _parts;
  std::vector<AssetHandle<Sprite>> _fetched;  // until all parts of a new skin are there
  std::vector<Track> _tracks;
  std::vector<Habit> _habits;
  // Their callbacks may be under way: gone with the next step.
  std::vector<std::unique_ptr<SkeletonPlay>> _over;
  SkeletonPose _pose, _before;
  Seconds _blend = 0, _blendLength = 0;

  BOOST_DESCRIBE_CLASS(Skeleton, (Graphic), (SetData, SetSkin, SetUnscaled, SetFits), (),
                       (_data, _skin, _animation, _unscaled, _fits))
};

/// Keeps its object where a bone is, but for the depth: a glow in a hand, a hat.
class BoneFollower : public Component {
 public:
  void Follow(Skeleton& skeleton, std::string_view bone);
  void AfterFrame() override;

 private:
  Ref<Skeleton> _skeleton;
  std::string _bone;

  BOOST_DESCRIBE_CLASS(BoneFollower, (Component), (), (), (_skeleton, _bone))
};
