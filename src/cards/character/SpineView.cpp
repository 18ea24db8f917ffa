/*
 * Wraps a skeleton so that callers can ask for animations by name without knowing whether they
 * exist. Playing, queueing and pausing all go through HasAnimation first, which also covers a
 * missing skeleton, and that is why they use the pointer unchecked afterwards. Unload empties both
 * the skeleton and the load handle.
 */
#include "cards/character/SpineView.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(SpineView);

namespace {
Skeleton::Repeat RepeatIf(bool loop) {
  return loop ? Skeleton::Repeat::Yes : Skeleton::Repeat::No;
}
}  // namespace

Skeleton* SpineView::SkeletonGraphic() const {
  return _skeletonGraphic ? _skeletonGraphic.Get() : Find<Skeleton>();
}

bool SpineView::HasAnimation(std::string_view name) const {
  const Skeleton* skeleton = SkeletonGraphic();
  return skeleton && skeleton->HasAnimation(name);
}

Ref<SkeletonPlay> SpineView::PlayAnimation(std::string_view name, bool loop, bool blockAnimations) {
  if (_blockAnimations || !HasAnimation(name)) return nullptr;
  // Set only after the checks above, so a blocking call for an animation that doesn't exist leaves
  // later ones free to play.
  _blockAnimations = blockAnimations;
  return SkeletonGraphic()->Play(name, RepeatIf(loop));
}

Ref<SkeletonPlay> SpineView::QueueAnimation(std::string_view name, bool loop) {
  return HasAnimation(name) ? SkeletonGraphic()->Queue(name, RepeatIf(loop)) : nullptr;
}

Ref<SkeletonPlay> SpineView::PauseOn(std::string_view name) {
  if (!HasAnimation(name)) return nullptr;
  const Ref<SkeletonPlay> pose = SkeletonGraphic()->Play(name);
  if (pose) pose->SetSpeed(0);
  return pose;
}

bool SpineView::IsAnimating(std::string_view text) const {
  return GetCurrentAnimationName().find(text) != std::string::npos;
}

std::string SpineView::GetCurrentAnimationName() const {
  const Skeleton* skeleton = SkeletonGraphic();
  return skeleton && skeleton->Current() ? skeleton->Current()->Animation() : "";
}

void SpineView::ReleaseSkeletonData() {
  if (Skeleton* skeleton = SkeletonGraphic()) skeleton->SetData({});
  // A callback that compares its load with this handle finds them different from now on.
  _skeletonLoadHandle = {};
}

void SpineView::Unload() {
  ReleaseSkeletonData();
  _loadState = eLoadState::Unloaded;
}
