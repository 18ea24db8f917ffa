/*
 * Plays named animations on a cut-out character and draws the result. In a frame, MotionFrame
 * first advances the tracks, which raises events and callbacks; then Move builds the pose anew
 * from rest out of tracks, blend and habits, and BuildMesh and BonePosition read that pose.
 * Callbacks may start another animation or swap the character in the middle of a step. Therefore a
 * replaced play is parked in `_over` until the next step, and the code that called out checks its
 * handle before it goes on.
 */
#include "engine/motion/Skeleton.h"

#include "engine/Log.h"
#include "engine/Random.h"
#include "engine/draw/Mesh.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Guard.h"
#include "engine/scene/World.h"
#include "engine/ui/HiddenPage.h"

REGISTER_COMPONENT(Skeleton);
REGISTER_COMPONENT(BoneFollower);

namespace {
/// Of the space in which friends are drawn, from their feet up.
constexpr float kDrawnHeight = 400;

template <class List>
auto* Named(const List& list, std::string_view name) {
  const auto found =
      std::find_if(list.begin(), list.end(), [&](const auto& each) { return each.name == name; });
  return found == list.end() ? nullptr : &*found;
}

/// Sets all habits off at different moments.
Seconds PauseBefore(Vec2 every) {
  // A habit's time counts up from this negative value and the habit shows from 0 on: with `every`
  // at {2, 5} a result of -3 means three seconds of waiting.
  return -Random::Current().Float(every.x, every.y);
}
}  // namespace

void SkeletonPlay::Tell(const std::vector<Callback>& callbacks) {
  for (size_t i = 0; i < callbacks.size(); ++i) {
    if (Component* owner = callbacks[i].owner.Get()) {
      Guarded(owner, "the callback of a character", callbacks[i].call);
    }
  }
}

void SkeletonPlay::SetTime(Seconds time) {
  // With `_fresh` off, the next step starts from this time, and Pass leaves out events at or
  // before it: after SetTime(0) an event at 0 isn't raised. With `_complete` off, the end can be
  // announced again.
  _time = std::clamp(time, 0., Length());
  _fresh = _complete = false;
}

void Skeleton::SetData(const SkeletonAsset& asset) {
  _data = asset;
  // This may be a callback of one of them.
  for (Track& track : _tracks) {
    if (!track.current) continue;
    track.current->EndHandles();
    _over.push_back(std::move(track.current));
  }
  _tracks.clear();
  _fetched.clear();
  _habits.clear();
  _blendLength = 0;
  // Parts point into the skins of the data just replaced, and FindParts may return without setting
  // new ones.
  _parts.clear();
  ChangeLook();
  _animations = Data() ? Assets::Find<SkeletonAnimations>(Data()->animations) : nullptr;
  if (Data()) {
    _pose.Reset(*Data());
    _pose.Settle(*Data());
  }
  if (_animations) {
    for (const SkeletonAnimations::Habit& habit : _animations->habits) {
      const auto* animation = Named(_animations->animations, habit.animation);
      if (!animation) continue;
      _habits.push_back({{*Data(), *animation}, habit.every, PauseBefore(habit.every)});
    }
  }
  FindParts();
  if (IsActiveAndEnabled()) Enabled();
}

bool Skeleton::IsValid() const {
  return !_parts.empty();
}

void Skeleton::SetSkin(std::string_view skin) {
  _skin = skin;
  FindParts();
}

void Skeleton::FindParts(Fetch missing) {
  if (!Data() || Data()->skins.empty()) return;
  const SkeletonData::Skin* skin = Named(Data()->skins, _skin);
  if (!skin) skin = &Data()->skins.front();
  // Sprites of the first skin come with the character, so they aren't asked for here. Fetch::No,
  // used once loading is over, leaves out what still can't be found instead of asking for it
  // again.
  const bool mayFetch = missing == Fetch::Yes && skin != &Data()->skins.front();
  std::vector<Part> parts;
  std::vector<AssetHandle<Sprite>> fetched;
  for (const SkeletonData::Part& part : skin->parts) {
    if (auto sprite = Assets::Find<Sprite>(part.sprite)) {
      parts.push_back({&part, std::move(sprite)});
    } else if (mayFetch) {
      fetched.push_back(Assets::Load<Sprite>(part.sprite));
    }
  }
  _fetched = fetched;
  // Goes over the local list, because a callback can lead to FindParts, which assigns `_fetched`.
  for (const AssetHandle<Sprite>& each : fetched) {
    each.Then([self = Ref<Skeleton>(*this)](auto&) {
      if (self) self->OnFetched();
    });
  }
  if (!fetched.empty()) return;
  _parts = std::move(parts);
  ChangeLook();
}

void Skeleton::OnFetched() {
  const auto isDone = [](const AnyAssetHandle& each) { return each.Done(); };
  // A callback left from an earlier skin may find the list empty, for which all_of would be true,
  // or find other sprites still loading; in both cases it does nothing.
  if (!_fetched.empty() && std::ranges::all_of(_fetched, isDone)) FindParts(Fetch::No);
}

bool Skeleton::HasAnimation(std::string_view name) const {
  const auto animations =
      _animations || !Data() ? _animations : Assets::Find<SkeletonAnimations>(Data()->animations);
  return animations && Named(animations->animations, name);
}
bool Skeleton::HasSkin(std::string_view name) const {
  return Data() && Named(Data()->skins, name);
}

std::unique_ptr<SkeletonPlay> Skeleton::Find(std::string_view name, Repeat repeat) const {
  if (!_animations) return nullptr;
  const SkeletonAnimations::Animation* animation = Named(_animations->animations, name);
  if (!animation) animation = Named(_animations->animations, "idle");
  if (!animation) return nullptr;
  return std::unique_ptr<SkeletonPlay>(
      new SkeletonPlay({*Data(), *animation}, repeat == Repeat::Yes));
}

Skeleton::Track& Skeleton::TrackAt(int track) {
  // Growing may move the tracks, so a reference to one doesn't hold across a call that may play
  // something.
  if (size_t(track) >= _tracks.size()) _tracks.resize(size_t(track) + 1);
  return _tracks[size_t(track)];
}

Ref<SkeletonPlay> Skeleton::Current(int track) const {
  return size_t(track) < _tracks.size() ? _tracks[size_t(track)].current.get() : nullptr;
}

Ref<SkeletonPlay> Skeleton::Play(std::string_view animation, Repeat repeat, int track) {
  Prepare();
  std::unique_ptr<SkeletonPlay> play = Find(animation, repeat);
  if (!play) return nullptr;
  const Ref<SkeletonPlay> handle = *play;
  TrackAt(track).next.clear();
  Begin(track, std::move(play));
  // Its next step may come only after this frame is drawn, and the old pose is over.
  if (_blendLength <= 0) Move(0);
  return handle;
}

Ref<SkeletonPlay> Skeleton::Queue(std::string_view animation, Repeat repeat, int track) {
  if (!Current(track)) return Play(animation, repeat, track);
  std::unique_ptr<SkeletonPlay> play = Find(animation, repeat);
  if (!play) return nullptr;
  const Ref<SkeletonPlay> handle = *play;
  TrackAt(track).next.push_back(std::move(play));
  return handle;
}

void Skeleton::Begin(int track, std::unique_ptr<SkeletonPlay> play) {
  // From the pose of this moment, whatever made it up: nothing jumps.
  _before = _pose;
  _blend = 0;
  _blendLength = play->_movement.animation->blend;
  const Ref<SkeletonPlay> handle = *play;
  std::unique_ptr<SkeletonPlay> last = std::exchange(TrackAt(track).current, std::move(play));
  if (last) {
    // Kept alive, since this may run inside one of its own callbacks; ending its handles is what
    // tells Advance and Pass to stop.
    _over.push_back(std::move(last));
    SkeletonPlay& over = *_over.back();
    over.EndHandles();
    SkeletonPlay::Tell(over._ended);
  } else {
    _blendLength = 0;
  }
  // A callback of the old play may have replaced this one already, and then there is nothing left
  // to announce.
  if (handle) started.Raise(track);
}

void Skeleton::Prepare() {
  // What was copied from a template hasn't been through `SetData`.
  if (Data() && !_animations) SetData(SkeletonAsset(_data));
}

void Skeleton::Enabled() {
  for (Track& track : _tracks) {
    if (!track.current) continue;
    track.current->_time = 0;
    track.current->_fresh = true;
    track.current->_complete = false;
  }
  if (!Current() && !_animation.empty() && HasAnimation(_animation)) Play(_animation, Repeat::Yes);
  _blendLength = 0;
  Move(0);
}

void Skeleton::MotionFrame() {
  const FrameTime& time = GetWorld().Time();
  const Seconds delta = _unscaled ? time.unscaledDelta : time.delta;
  if (!Data() || delta <= 0 || IsOnHiddenPage(GetObject())) return;
  _over.clear();
  for (int track = 0; track < TrackCount(); ++track) Advance(track, delta);
  for (Habit& habit : _habits) {
    habit.time += delta;
    if (habit.time >= habit.movement.animation->length) habit.time = PauseBefore(habit.every);
  }
  Move(delta);
  updated.Raise();
}

void Skeleton::Advance(int track, Seconds delta) {
  while (SkeletonPlay* play = Current(track).Get()) {
    const Ref<SkeletonPlay> handle = *play;
    const Seconds length = play->Length();
    // Pass leaves out events at `from` itself, so a start at 0 has to count from below 0.
    const Seconds from = play->_fresh ? -1 : play->_time;
    Seconds to = play->_time + delta * play->_speed;
    play->_fresh = false;
    constexpr Seconds kTiny = 1e-9;  // frames add up to a little less than their sum
    // An ordinary step ends here, and so does a finished play that neither loops nor has a
    // successor: it is held at its end.
    if (to < length - kTiny ||
        (play->_complete && !play->_loops && _tracks[size_t(track)].next.empty())) {
      play->_time = std::clamp(to, 0., length);
      return Pass(*play, from, play->_time);
    }
    // What is left of the step goes to the next round, or to what comes next.
    delta = play->_speed > 0 ? std::max(to - length, 0.) / play->_speed : 0;
    play->_time = length;
    Pass(*play, from, length);
    if (!handle) return;
    // Set before the callbacks run, so that the end is told once a round even if this is reached
    // again while the play waits.
    if (!std::exchange(play->_complete, true)) SkeletonPlay::Tell(play->_completed);
    // A callback may have started something else: that has its first step in the next frame.
    if (!handle) return;
    // Looked up only now, because the callbacks may have moved the tracks or queued something.
    std::deque<std::unique_ptr<SkeletonPlay>>& next = _tracks[size_t(track)].next;
    if (!next.empty()) {
      std::unique_ptr<SkeletonPlay> successor = std::move(next.front());
      next.pop_front();
      Begin(track, std::move(successor));
    } else if (play->_loops && length > 0) {
      // Only with a length above 0: otherwise a round would use up no time and this loop would
      // never end.
      play->_time = 0;
      play->_fresh = true;
      play->_complete = false;
    } else {
      return;
    }
  }
}

void Skeleton::Pass(const SkeletonPlay& play, Seconds from, Seconds to) {
  const Ref<SkeletonPlay> handle = const_cast<SkeletonPlay&>(play);
  for (const SkeletonAnimations::Event& event : play._movement.animation->events) {
    // The range leaves out `from` and takes in `to`: an event at 0.25 is raised by the step from
    // 0.2 to 0.25, not by the one that follows.
    if (event.time <= from || event.time > to) continue;
    happened.Raise(event);
    // The handler may have replaced the animations too, and with them the list this goes over.
    if (!handle) return;
  }
}

void Skeleton::Move(Seconds delta) {
  if (!Data()) return;
  // Later tracks build on earlier ones. Habits come after the blend and so have their full effect,
  // and Settle is last because it turns the sum of changes into places.
  _pose.Reset(*Data());
  for (const Track& track : _tracks) {
    if (track.current) _pose.Add(track.current->_movement, track.current->_time);
  }
  if (_blend < _blendLength) {
    _blend += delta;
    _pose.ComeFrom(_before, Eased(Ease::InOutSine, float(_blend / _blendLength)));
  }
  for (const Habit& habit : _habits) {
    if (habit.time >= 0) _pose.Add(habit.movement, habit.time);
  }
  _pose.Settle(*Data());
  ChangeLook();
}

const Skeleton::Part* Skeleton::Showing(int slot) const {
  const std::string_view look = _pose.Look(slot);
  if (look == "none") return nullptr;
  const Part* atRest = nullptr;
  for (const Part& part : _parts) {
    if (part.part->slot != slot) continue;
    if (part.part->look == look) return &part;
    if (part.part->look.empty()) atRest = &part;
  }
  return atRest;
}

void Skeleton::SetFits(bool fits) {
  if (_fits == fits) return;
  _fits = fits;
  ChangeLook();
}

Affine Skeleton::Standing() const {
  const Box box = GetRect().LocalBox();
  // A rectangle 200 high gives a scale of 0.5. The scale comes first, then the move to the middle
  // of the lower edge.
  const float scale = _fits ? box.height / kDrawnHeight : 1;
  return Affine::Move({box.Center().x, box.y}) * Affine::Scale({scale, scale});
}

void Skeleton::BuildMesh(Mesh& mesh) {
  if (!Data()) return;
  const Affine feet = Standing();
  for (int slot = 0; slot < int(Data()->slots.size()); ++slot) {
    const Part* shown = Showing(slot);
    const float alpha = _pose.Alpha(slot);
    if (!shown || alpha <= 0) continue;
    const SkeletonData::Part& part = *shown->part;
    const Sprite& sprite = *shown->sprite;
    Affine place =
        feet * _pose.Bone(part.bone) * PlacementOf(part.position, part.rotation, part.scale);
    // What the atlas cut away counts for the middle.
    const Vec2 half = sprite.size / 2;
    // A size of {100, 80} trimmed by {10, 5, 20, 0} gives corners from {-40, -35} to {30, 40},
    // around the middle of the untrimmed picture.
    const Vec2 low = Vec2{sprite.trimmed.x, sprite.trimmed.y} - half;
    const Vec2 high = half - Vec2{sprite.trimmed.z, sprite.trimmed.w};
    Vertex corner;
    corner.texture = mesh.Use(sprite.texture);
    corner.color = Color{1, 1, 1, alpha};
    mesh.AddQuad(
        corner,
        {place * low, place * Vec2{low.x, high.y}, place * high, place * Vec2{high.x, low.y}},
        sprite.uv);
  }
}

Vec3 Skeleton::BonePosition(std::string_view name) const {
  const SkeletonData::Bone* bone = Data() ? Named(Data()->bones, name) : nullptr;
  // Without the bone this is the origin, between the feet.
  const Vec2 place = bone ? _pose.Bone(int(bone - Data()->bones.data())).origin : Vec2();
  return GetRect().ToWorld(Vec3(Standing() * place));
}

void BoneFollower::Follow(Skeleton& skeleton, std::string_view bone) {
  _skeleton = skeleton;
  _bone = bone;
}

void BoneFollower::AfterFrame() {
  if (!_skeleton) return;
  const Vec3 bone = _skeleton->BonePosition(_bone);
  GetRect().SetWorldPosition({bone.x, bone.y, GetRect().WorldPosition().z});
}
