#pragma once

#include <string_view>
#include <vector>

#include "engine/draw/Affine.h"
#include "engine/motion/SkeletonData.h"

/// Turned by degrees, scaled before.
Affine PlacementOf(Vec2 position, float degrees, Vec2 scale);

/// How far a character has moved from its rest: the sum of all that plays, bone by bone.
class SkeletonPose {
 public:
  /// An animation with its tracks' places in one skeleton; what the skeleton lacks is left out.
  struct Movement {
    Movement() = default;
    Movement(const SkeletonData& data, const SkeletonAnimations::Animation& animation);
    const SkeletonAnimations::Animation* animation = nullptr;
    std::vector<int> bones;  ///< -1: none
    std::vector<int> slots;
  };

  /// At rest.
  void Reset(const SkeletonData& data);
  void Add(const Movement& movement, Seconds time);
  /// Somewhere between another pose and this one.
  void ComeFrom(const SkeletonPose& before, float share);
  /// Places the bones in the skeleton's space.
  void Settle(const SkeletonData& data);

  const Affine& Bone(int bone) const { return _places[size_t(bone)]; }
  /// Empty is the look at rest.
  std::string_view Look(int slot) const { return _slots[size_t(slot)].look; }
  float Alpha(int slot) const { return _slots[size_t(slot)].alpha; }

 private:
  struct BoneChange {
    Vec2 position;
    float rotation = 0;
    Vec2 scale{1, 1};
  };
  struct SlotChange {
    std::string_view look;
    float alpha = 1;
  };
  std::vector<BoneChange> _bones;
  std::vector<SlotChange> _slots;
  std::vector<Affine> _places;
};
