#pragma once

#include <functional>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"

class Animator;
class DataSubject;
struct SkipEnergizeAnimation;

/// The slot that was won, close up: it trembles in a frame of running bulbs, then its prize pops
/// out in confetti. A secret prize loses its cloth at that moment.
class ScreenArcadeRewardReveal : public Component, public IFadesAway {
 public:
  /// `source` is the slot's subject.
  void Present(const DataSubject& source, bool grandPrize, std::function<void()> onCloseComplete);

  // For its clips.
  void OnComplete();
  void PlayPrizeBuildUpSFX();
  void PlayPrizeRevealSFX();
  void DestroySelf() { GetObject().Destroy(); }

  bool IsClosing() const override { return _isClosing; }
  void Enabled() override;

 private:
  void OnSkip(const SkipEnergizeAnimation& event);

  // Set in the template.
  Ref<Animator> _anim;
  Ref<DataSubject> _subject;

  std::function<void()> _onComplete;
  bool _isClosing = false;

  BOOST_DESCRIBE_CLASS(ScreenArcadeRewardReveal, (Component),
                       (OnComplete, PlayPrizeBuildUpSFX, PlayPrizeRevealSFX, DestroySelf), (),
                       (_anim, _subject))
};
