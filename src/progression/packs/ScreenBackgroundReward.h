#pragma once

#include "engine/scene/Component.h"

class Animator;
class DataSubject;
struct BackgroundReward;
struct PlayerMilestone;

/// A new background for matches swings in, in its frame. A tap sends it away.
class ScreenBackgroundReward : public Component {
 public:
  void ParseMilestone(const PlayerMilestone& milestone);
  void Present(const BackgroundReward& background);

  // For the template.
  void OnClick();
  void OnOutComplete() { GetObject().Destroy(); }

 private:
  Ref<Animator> _animator;
  Ref<DataSubject> _dataSubject;

  BOOST_DESCRIBE_CLASS(ScreenBackgroundReward, (Component), (OnClick, OnOutComplete), (),
                       (_animator, _dataSubject))
};
