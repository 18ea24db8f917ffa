#pragma once

#include "engine/scene/Component.h"

class Image;
class MissionHubScreen;
class WidgetRanking;

/// The menu's home page: the player's rank and deck, the way into ranked play, and the buttons that
/// lead to missions, news, contacts, the journey and the settings.
class ScreenDashboard : public Component {
 public:
  // These need the server; without it the player is told so.
  void ClickContactList();
  void ClickNews();
  void ClickMissions();
  void OpenNearingCompletionMissions();

  void ClickRankBadge();
  void ClickJourney();
  void ClickSettings();
  /// The player's own deck can be edited, a ready-made one only looked at.
  void OpenCurrentDeckBuilder();

  void Created() override;

 private:
  bool IsOnline() const;
  void OpenMissions(std::function<void(MissionHubScreen&)> open);
  void CheckCarousel();
  void ShowRank();
  void ShowEventMissions();

  // Set in the template.
  Ref<WidgetRanking> _playerRank;
  Ref<Object> _specialMissions;

  BOOST_DESCRIBE_CLASS(ScreenDashboard, (Component),
                       (ClickContactList, ClickNews, ClickMissions, OpenNearingCompletionMissions,
                        ClickRankBadge, ClickJourney, ClickSettings, OpenCurrentDeckBuilder),
                       (), (_playerRank, _specialMissions))
};

/// The pro of the selected deck stands in the sun, and its class on the deck's button. A shadow
/// keeps the place of a pro that is still to be chosen.
class DashboardDeck : public Component {
 public:
  void Enabled() override;

 private:
  void Refresh();

  // Set in the template.
  Ref<Image> _deckClass;
  Ref<Image> _hero;
  Ref<Object> _nobody;

  BOOST_DESCRIBE_CLASS(DashboardDeck, (Component), (), (), (_deckClass, _hero, _nobody))
};
