/*
 * Works out a character's pose, first as changes to its rest and then as places of the bones. The
 * order of calls matters: Reset sizes and clears the changes, Add piles movements on them,
 * ComeFrom mixes in an earlier pose, and Settle turns the sum into places. A Movement looks up
 * names once, so that Add can work with indices.
 */
#include "engine/motion/SkeletonPose.h"

#include <numbers>

namespace {
template <class List>
int PlaceOf(const List& list, const std::string& name) {
  for (size_t i = 0; i < list.size(); ++i) {
    if (list[i].name == name) return int(i);
  }
  return -1;
}

Vec2 ValueAt(const std::vector<SkeletonAnimations::Key>& keys, Seconds time) {
  const auto next =
      std::upper_bound(keys.begin(), keys.end(), time,
                       [](Seconds t, const SkeletonAnimations::Key& key) { return t < key.time; });
  if (next == keys.begin()) return next->value;
  const SkeletonAnimations::Key& before = next[-1];
  if (next == keys.end()) return before.value;
  // `next` lies strictly after `time` and `before` doesn't, so the divisor is above 0. Between
  // keys at 0 and 0.5, a time of 0.25 gives 0.5 before easing.
  return Lerp(before.value, next->value,
              Eased(next->ease, float((time - before.time) / (next->time - before.time))));
}
}  // namespace

Affine PlacementOf(Vec2 position, float degrees, Vec2 scale) {
  const Affine turned = Affine::Turn(degrees * std::numbers::pi_v<float> / 180);
  return {turned.right * scale.x, turned.up * scale.y, position};
}

SkeletonPose::Movement::Movement(const SkeletonData& data,
                                 const SkeletonAnimations::Animation& animation)
    : animation(&animation) {
  // A name the skeleton lacks gives -1 and still takes its place, as Add goes through these lists
  // and the animation's by the same index.
  for (const auto& tracks : animation.bones) bones.push_back(PlaceOf(data.bones, tracks.bone));
  for (const auto& tracks : animation.slots) slots.push_back(PlaceOf(data.slots, tracks.slot));
}

void SkeletonPose::Reset(const SkeletonData& data) {
  _bones.assign(data.bones.size(), {});
  _slots.assign(data.slots.size(), {});
}

void SkeletonPose::Add(const Movement& movement, Seconds time) {
  for (size_t i = 0; i < movement.bones.size(); ++i) {
    if (movement.bones[i] < 0) continue;
    const SkeletonAnimations::BoneTracks& tracks = movement.animation->bones[i];
    BoneChange& bone = _bones[size_t(movement.bones[i])];
    if (!tracks.position.empty()) bone.position += ValueAt(tracks.position, time);
    if (!tracks.rotation.empty()) bone.rotation += ValueAt(tracks.rotation, time).x;
    // Scales multiply: 1.2 from one track and 0.5 from another make 0.6.
    if (!tracks.scale.empty()) bone.scale = bone.scale * ValueAt(tracks.scale, time);
  }
  for (size_t i = 0; i < movement.slots.size(); ++i) {
    if (movement.slots[i] < 0) continue;
    const SkeletonAnimations::SlotTracks& tracks = movement.animation->slots[i];
    SlotChange& slot = _slots[size_t(movement.slots[i])];
    if (!tracks.alpha.empty()) slot.alpha *= ValueAt(tracks.alpha, time).x;
    // The last one in the list whose time has come wins, over the looks of earlier tracks too.
    for (const SkeletonAnimations::Look& look : tracks.look) {
      if (look.time <= time) slot.look = look.look;
    }
  }
}

void SkeletonPose::ComeFrom(const SkeletonPose& before, float share) {
  // Both poses must be of the same skeleton, as one index serves both. Looks aren't mixed; the new
  // ones show at once.
  for (size_t i = 0; i < _bones.size(); ++i) {
    const BoneChange& from = before._bones[i];
    BoneChange& to = _bones[i];
    to = {Lerp(from.position, to.position, share), Lerp(from.rotation, to.rotation, share),
          Lerp(from.scale, to.scale, share)};
  }
  for (size_t i = 0; i < _slots.size(); ++i) {
    _slots[i].alpha = Lerp(before._slots[i].alpha, _slots[i].alpha, share);
  }
}

void SkeletonPose::Settle(const SkeletonData& data) {
  _places.resize(data.bones.size());
  for (size_t i = 0; i < data.bones.size(); ++i) {
    const SkeletonData::Bone& rest = data.bones[i];
    const BoneChange& change = _bones[i];
    const Affine place = PlacementOf(rest.position + change.position,
                                     rest.rotation + change.rotation, rest.scale * change.scale);
    // The parent's place is already worked out, since parents stand earlier in the list.
    _places[i] = rest.parent < 0 ? place : _places[size_t(rest.parent)] * place;
  }
}
