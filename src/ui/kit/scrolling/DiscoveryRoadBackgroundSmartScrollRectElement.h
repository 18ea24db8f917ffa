#pragma once

#include "engine/ui/Image.h"

/// A tile of the ground that the road of milestones runs over. The road's scroll view moves it
/// along and gives it the pattern of its district.
class DiscoveryRoadBackgroundSmartScrollRectElement : public Component {
 public:
  /// Moves such tiles: the road's scroll view.
  class Keeper {
   public:
    virtual ~Keeper() = default;
    virtual void RegisterBackgroundRenderer(
        DiscoveryRoadBackgroundSmartScrollRectElement& tile) = 0;
  };

  RawImage& Pattern() const { return *_pattern; }

  void Created() override;

 private:
  Ref<RawImage> _pattern;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadBackgroundSmartScrollRectElement, (Component), (), (), ())
};
