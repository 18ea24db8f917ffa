#pragma once

#include <optional>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Template.h"
#include "protocol/progression/Mission.h"
#include "ui/screens/WidgetOwner.h"

class Animator;
class MissionHubSubheader;
class MissionWidget;
class ScrollView;
class Text;
class Toggle;
struct ToggleClickShield;

/// The player's missions, on three tabs: the daily and weekly ones, those of his deck's cards, and
/// those that are nearly done. A mark on another tab says that a reward waits there.
class MissionHubScreen : public WidgetOwner, public ICoversMenu, public IFadesAway {
 public:
  enum class Tab { Timed, Deck, NearingCompletion };

  void Open();
  void Close() override;
  bool IsClosing() const override { return _isClosing; }
  void GoToTab(Tab tab);

  // For the template.
  void OnTabTimed(bool on) { ChooseTab(Tab::Timed, on); }
  void OnTabDeck(bool on) { ChooseTab(Tab::Deck, on); }
  void OnTabNearingCompletion(bool on) { ChooseTab(Tab::NearingCompletion, on); }
  void ViewInfo();
  void DestroySelf() { GetObject().Destroy(); }

  void Enabled() override;

 private:
  static constexpr size_t NearingCompletionLimit = 10;

  void ChooseTab(Tab tab, bool on);
  void UpdateContent();
  void ShowMissions();
  void ShowTimed();
  void ShowList(const std::vector<Mission>& missions, std::string_view whenEmpty);
  void ShowRows(const std::vector<Mission>& missions, MissionHubSubheader& section, bool showGroup);
  std::vector<Mission> DeckMissions() const;
  Task Intro();
  void OnClickShield(const ToggleClickShield& event);

  // Set in the template.
  Template<MissionWidget> _rowTemplate;
  Template<MissionHubSubheader> _sectionTemplate, _headerlessSectionTemplate;
  Ref<Text> _noMissionsText;
  Ref<Object> _noMissions;
  Ref<Rect> _layoutRoot;
  Ref<Object> _notificationTimed, _notificationDeck, _notificationNearingCompletion;
  Ref<ScrollView> _scrollRect;
  Ref<Animator> _animator;
  std::vector<Ref<Toggle>> _tabToggles;
  Ref<Object> _clickShield;

  Tab _currentTab = Tab::Timed;
  std::optional<Tab> _shownTab;
  bool _isClosing = false;

  BOOST_DESCRIBE_CLASS(
      MissionHubScreen, (WidgetOwner),
      (Close, OnTabTimed, OnTabDeck, OnTabNearingCompletion, ViewInfo, DestroySelf), (),
      (_rowTemplate, _sectionTemplate, _headerlessSectionTemplate, _noMissionsText, _noMissions,
       _layoutRoot, _notificationTimed, _notificationDeck, _notificationNearingCompletion,
       _scrollRect, _animator, _tabToggles, _clickShield))
};

/// The one mission that is nearest to its goal, for a corner of another screen.
class NearestMission : public Component {
 public:
  void Enabled() override;

 private:
  void Refresh();
  Task ShowNearest();

  Ref<MissionWidget> _missionWidget;
  Ref<Object> _noMissionText;
  /// Comes a second later.
  Ref<Object> _content;

  BOOST_DESCRIBE_CLASS(NearestMission, (Component), (), (),
                       (_missionWidget, _noMissionText, _content))
};
