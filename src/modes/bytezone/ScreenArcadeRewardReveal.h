#pragma once

#include <functional>

#include "engine/scene/Component.h"

class Animator;
class DataSubject;
struct SkipEnergizeAnimation;

/// The slot that was won, close up: it trembles in a frame of running bulbs, then its prize pops
/// out in confetti. A secret prize loses its cloth at that moment.
class ScreenArcadeRewardReveal : public Component {
 public:
  /// `source` is the slot's subject.
  void Present(const DataSubject& source, bool grandPrize, std::function<void()> onCloseComplete);

  // For its clips.
  void OnComplete();
  void PlayPrizeBuildUpSFX();
  void PlayPrizeRevealSFX();
  void DestroySelf() { GetObject().Destroy(); }

  void Enabled() override;

 private:
  void OnSkip(const SkipEnergizeAnimation& event);

  // Set in the template.
  Ref<Animator> _anim;
  Ref<DataSubject> _subject;

  std::function<void()> _onComplete;

  BOOST_DESCRIBE_CLASS(ScreenArcadeRewardReveal, (Component),
                       (OnComplete, PlayPrizeBuildUpSFX, PlayPrizeRevealSFX, DestroySelf), (),
                       (_anim, _subject))
};
