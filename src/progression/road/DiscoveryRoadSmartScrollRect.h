#pragma once

#include "engine/assets/Assets.h"
#include "engine/scene/Template.h"
#include "ui/kit/scrolling/DiscoveryRoadBackgroundSmartScrollRectElement.h"
#include "ui/kit/scrolling/SmartScrollRect.h"

class DiscoveryRoadRewardGroup;
struct PlayerMilestone;
struct Sprite;

/// The road's milestones in one column that grows upward; its places are the cells' middles,
/// counted from the content's foot. From each place of the journey to the next the ground has that
/// place's pattern, which lags a little behind the road.
class DiscoveryRoadSmartScrollRect : public SmartScrollRect,
                                     public DiscoveryRoadBackgroundSmartScrollRectElement::Keeper {
 public:
  /// The rectangles tell how high an ordinary milestone is, and one that opens a place.
  void CalculateGrid(const Rect& milestoneRect, const Rect& locationRect);
  /// Where the content stands when this height is in the middle, or as near as its ends allow.
  Vec2 PositionThatShows(float height) const;

  void ForceRepositionAll(int startIndex) override;
  void Place(int cellIndex, Rect& cell) override;
  void RegisterBackgroundRenderer(DiscoveryRoadBackgroundSmartScrollRectElement& tile) override;

 protected:
  void RepositionFromQueue(Vec2 newValue) override;
  Box CellBox(int index) const override;

 private:
  /// The ground from one place to the next.
  struct Band {
    float lower, upper;
    std::string pattern;
  };
  struct Tile {
    Ref<DiscoveryRoadBackgroundSmartScrollRectElement> element;
    int band = -1;
    AssetHandle<Sprite> load;
  };
  void FindBands();
  void PlaceBGRect();
  void RepositionBGRect(Tile& tile, int band);

  // Set in the template.
  float _patternSize = 360;
  float _parallax = 0.05f;

  std::vector<float> _cellHeights;
  std::vector<Band> _bands;
  std::vector<Tile> _backgroundRects;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadSmartScrollRect, (SmartScrollRect), (), (),
                       (_patternSize, _parallax))
};

/// A cell of the road: it holds the kind of group that its milestone needs.
class DiscoveryRoadDynamicContainer : public Component {
 public:
  /// Replaces the group.
  void SetSubjectData(const PlayerMilestone& milestone);
  /// Keeps the group, which has to be of the right kind.
  void UpdateSubject(const PlayerMilestone& milestone);
  /// How many groups it has made.
  int Version() const { return _version; }
  /// Null before the first milestone.
  DiscoveryRoadRewardGroup* MilestoneSubject() const { return _milestoneSubject.Get(); }

 private:
  Template<DiscoveryRoadRewardGroup> _milestoneTemplate, _locationTemplate;
  Ref<DiscoveryRoadRewardGroup> _milestoneSubject;
  int _version = 0;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadDynamicContainer, (Component), (), (),
                       (_milestoneTemplate, _locationTemplate))
};
