#pragma once

#include "engine/scene/Component.h"

class Image;
class Text;

// Small marks for a road of quotas.

/// An amount of juice, which darkens once it is collected.
class DiscoveryRoadTavoReward : public Component {
 public:
  void SetAmount(int32_t amount);
  void SetCollected(bool collected);

 private:
  Ref<Text> _amountText;
  Ref<Image> _rewardImage, _bonusBanner, _backing;
  Ref<Object> _checkMark;
  Color _backingOnColor;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadTavoReward, (Component), (SetAmount, SetCollected), (),
                       (_amountText, _rewardImage, _bonusBanner, _backing, _checkMark,
                        _backingOnColor))
};

/// A quota, ticked off once it is reached.
class DiscoveryRoadThreshold : public Component {
 public:
  void Init(uint32_t quota, bool achieved);
  void SetVerticalPos(float y);

 private:
  Ref<Text> _text;
  Ref<Image> _fill, _checkMark;
  Color _inactiveColor{0, 0, 0, 1};
  Color _activeColor{1, 1, 1, 1};

  BOOST_DESCRIBE_CLASS(DiscoveryRoadThreshold, (Component), (SetVerticalPos), (),
                       (_text, _fill, _checkMark, _inactiveColor, _activeColor))
};
