#pragma once

#include <functional>

#include "engine/scene/Component.h"

class Animator;
class DataSubject;
struct Reward;

/// The old rank's flag is tossed aside and the new one unrolls, with its reward. A lost rank has
/// the same screen, without the sun and the confetti.
class RankedLevelUp : public Component {
 public:
  /// Opens it. Only a reward of a currency is shown, and only on the way up.
  void Init(int32_t startRank, int32_t newRank, const Reward& reward,
            std::function<void()> onComplete);
  void OnClose();

 private:
  // Set in the template.
  Ref<DataSubject> _dataSubject;
  Ref<Animator> _anim;

  std::function<void()> _onComplete;

  BOOST_DESCRIBE_CLASS(RankedLevelUp, (Component), (OnClose), (), (_dataSubject, _anim))
};
