#pragma once

#include <optional>

#include "engine/scene/Template.h"
#include "protocol/progression/Milestone.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"
#include "ui/screens/WidgetOwner.h"

class Animator;
class CardPackView;
class DataSubject;
class DiscoveryRoadGameModeBanner;
class Graphic;

/// Of the district whose place the milestone opens; none when it opens no place.
std::optional<Color> LocationColorOf(const PlayerMilestone& milestone, const Component& context);

/// A pack among a milestone's rewards.
class DiscoveryRoadMilestoneCardPack : public Component {
 public:
  void Init(const ResearchPack& pack);

 private:
  Ref<CardPackView> _cardPackView;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadMilestoneCardPack, (Component), (), (), (_cardPackView))
};

/// A milestone's currencies and card bytes, a tile for each.
class DiscoveryRoadMilestoneCurrencyGroup : public Component {
 public:
  void Init(const PlayerMilestone& milestone);

 private:
  Template<DataSubject> _currencyTemplate;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadMilestoneCurrencyGroup, (Component), (), (),
                       (_currencyTemplate))
};

/// One stop of the road: its level and quota on the line, and what it brings.
class DiscoveryRoadRewardGroup : public WidgetOwner {
 public:
  virtual void Init(const PlayerMilestone& milestone);
  /// Whether the line has come this far: until then nothing is ticked off, whatever the player has.
  void SetAchieved(bool achieved);
  /// The line has just arrived here.
  void Celebrate();

  const PlayerMilestone& Record() const { return _record; }
  DataSubject& GroupSubject() const { return *_groupSubject; }
  // Where the line comes in and where it leaves, from the group's middle.
  Vec2 NodeIn() const;
  Vec2 NodeOut() const;

 protected:
  /// False when the cutscene isn't known.
  bool HasCutscene(uint32_t cutsceneId) const;
  /// It can be watched once the milestone is reached.
  void ShowCutscene(DataSubject& tile, uint32_t cutsceneId) const;

 private:
  // Set in the template.
  Ref<DataSubject> _groupSubject;
  std::vector<Ref<Rect>> _nodeConnections;
  Ref<Object> _arrivalEffect;

  PlayerMilestone _record;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadRewardGroup, (WidgetOwner), (), (),
                       (_groupSubject, _nodeConnections, _arrivalEffect))
};

/// An ordinary milestone: its rewards are a row of tiles.
class DiscoveryRoadRewardGroupNode : public DiscoveryRoadRewardGroup {
 public:
  void Init(const PlayerMilestone& milestone) override;
  void PlayPulseEffect();

 private:
  void ShowCards();
  void AddPictureTile(const Template<DataSubject>& tile, const std::string& name,
                      const std::string& thumbnail);
  void AddResearcherTile();
  void FitTiles();

  /// Holds the three below: side by side, or one above the other when that is too wide.
  Ref<Rect> _tiles;
  Ref<Rect> _rewardsRoot, _cardRewardsRoot, _currencyRewardContainer;
  Template<DiscoveryRoadGameModeBanner> _gameModeBannerTemplate;
  Template<DiscoveryRoadMilestoneCurrencyGroup> _currencyGroupTemplate;
  Template<DiscoveryRoadMilestoneCardPack> _cardPackTemplate;
  Template<DataSubject> _backgroundTemplate, _researcherTemplate, _cutsceneTemplate,
      _arcadeTemplate;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadRewardGroupNode, (DiscoveryRoadRewardGroup), (PlayPulseEffect),
                       (),
                       (_tiles, _rewardsRoot, _cardRewardsRoot, _currencyRewardContainer,
                        _gameModeBannerTemplate, _currencyGroupTemplate, _cardPackTemplate,
                        _backgroundTemplate, _researcherTemplate, _cutsceneTemplate,
                        _arcadeTemplate))
};

/// The pro that a milestone brings; a tap tells all about him.
class DiscoveryRoadProBanner : public Component {
 public:
  void SetProfessional(int32_t proId) { _proId = proId; }
  void OpenProDetails();

 private:
  int32_t _proId = 0;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadProBanner, (Component), (OpenProDetails), (), (_proId))
};

/// A milestone that opens a place of the journey: its picture, with its pro, deck and story.
class DiscoveryRoadRewardGroupLocation : public DiscoveryRoadRewardGroup {
 public:
  void Init(const PlayerMilestone& milestone) override;
  void OpenDeck();

 private:
  Ref<DataSubject> _cutsceneSubject;
  Ref<DataSubject> _deckWidget;
  Ref<DiscoveryRoadProBanner> _proWidget;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadRewardGroupLocation, (DiscoveryRoadRewardGroup), (OpenDeck), (),
                       (_cutsceneSubject, _deckWidget, _proWidget))
};

/// Tints graphics in the "LocationColor" of its subject once something is achieved.
class DiscoveryRoadAchievedColorSetObserver : public DataObserver<BoolDataElement> {
  void UpdateState() override;

  Color _unclaimedColor{0, 0, 0, 1};
  std::vector<Ref<Graphic>> _colorableGraphics;

  BOOST_DESCRIBE_CLASS(DiscoveryRoadAchievedColorSetObserver, (DataObserver<BoolDataElement>), (),
                       (), (_dataTag, _unclaimedColor, _colorableGraphics))
};
