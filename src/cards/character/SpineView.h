#pragma once

#include "engine/motion/Skeleton.h"

/// A cut-out figure that plays one animation at a time, and only those that it really has: the
/// skeleton beside or below it. Operations that give a handle give an empty one when nothing plays.
class SpineView : public Component {
 public:
  enum class eLoadState { NotStarted, CompletedSuccessfully, CompletedUnsuccessfully, Unloaded };

  static constexpr const char* AnimIdle = "idle";
  static constexpr const char* AnimTapEmote = "idle_var_reward";

  bool HasAnimation(std::string_view name) const;
  /// `blockAnimations`: it is the last one. All later calls are refused, for good.
  Ref<SkeletonPlay> PlayAnimation(std::string_view name, bool loop, bool blockAnimations = false);
  /// After the present one, even when that blocks.
  Ref<SkeletonPlay> QueueAnimation(std::string_view name, bool loop);
  /// Holds its first pose.
  Ref<SkeletonPlay> PauseOn(std::string_view name);
  /// Whether the name of what plays contains the text.
  bool IsAnimating(std::string_view text) const;
  std::string GetCurrentAnimationName() const;

  /// Nothing is shown any more, and a load under way doesn't count.
  void ReleaseSkeletonData();
  void Unload();

  Skeleton* SkeletonGraphic() const;
  /// In the units that friends are drawn in; -1 before the first load.
  float SkeletonNormalizedHeight() const { return _skeletonNormalizedHeight; }
  eLoadState LoadState() const { return _loadState; }

  void Destroyed() override { Unload(); }

 protected:
  AssetHandle<SkeletonData> _skeletonLoadHandle;
  float _skeletonNormalizedHeight = -1;
  eLoadState _loadState = eLoadState::NotStarted;

 private:
  Ref<Skeleton> _skeletonGraphic = MayBeMissing;

  bool _blockAnimations = false;

  BOOST_DESCRIBE_CLASS(SpineView, (Component), (), (), (_skeletonGraphic))
};
