#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/progression/Milestone.h"

class CardsDiscoveredToast;
class DiscoveryRoadWidgetShortToast;

/// Fills the small widgets of the player's progress that stand on its page, and has buttons for the
/// presentations that nothing in the game opens.
class GalleryProgress : public Component {
 public:
  void OpenPack(bool withRebate);
  void DrawFromPack(bool withRebate);
  void MeetResearcher();
  void Discover();
  void LevelUp();
  void Toast();
  void GainPoints();
  void FlipShard();

  void Started() override;

 private:
  ResearchPack Pack(bool withRebate) const;

  ResearchPack _pack;
  std::vector<int32_t> _cardIds;
  Ref<CardsDiscoveredToast> _discoveries;
  Template<DiscoveryRoadWidgetShortToast> _gainTemplate;

  BOOST_DESCRIBE_CLASS(GalleryProgress, (Component),
                       (OpenPack, DrawFromPack, MeetResearcher, Discover, LevelUp, Toast,
                        GainPoints, FlipShard),
                       (), (_pack, _cardIds, _discoveries, _gainTemplate))
};
