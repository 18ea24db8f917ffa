#pragma once

#include "engine/draw/Sprite.h"
#include "ui/screens/WidgetOwner.h"

class CentralCircuitButtonMapPip;
class DataSubject;
class Image;
class InProgressNodeInformation;
class PvpChallengeDataSubject;
struct CentralCircuitStatus;
struct JourneyLocation;

// What stands on the menu's events page, beside the buttons of the modes.

/// The box on the daily challenge's button, ticked once today's is won.
class DailyChallengeCompleteIndicator : public Component {
 public:
  void Enabled() override;

 private:
  void Refresh();

  // Set in the template.
  Sprite _incompleteSprite, _completeSprite;
  Ref<Image> _dailyChallengeIndicator;

  BOOST_DESCRIBE_CLASS(DailyChallengeCompleteIndicator, (Component), (), (),
                       (_incompleteSprite, _completeSprite, _dailyChallengeIndicator))
};

/// A button for each challenge against other players: wide among today's events, a tile among the
/// runs.
class PvpChallengeCreator : public WidgetOwner {
 public:
  void Enabled() override;

 private:
  void Build();

  // Set in the template.
  Template<PvpChallengeDataSubject> _eventModeButtonTemplate, _runButtonTemplate;
  Ref<Object> _sectionTodaysEvent, _sectionDivudaRuns;

  BOOST_DESCRIBE_CLASS(PvpChallengeCreator, (WidgetOwner), (), (),
                       (_eventModeButtonTemplate, _runButtonTemplate, _sectionTodaysEvent,
                        _sectionDivudaRuns))
};

/// The run's button: an invitation, or the next stop and the line with all of them.
class CentralCircuitButton : public WidgetOwner {
 public:
  void Created() override;

 private:
  void Refresh();
  void ShowLine(const CentralCircuitStatus& status);

  // Set in the template.
  Template<CentralCircuitButtonMapPip> _pipTemplate;
  Ref<Object> _pips;
  Ref<Image> _travelled;
  Ref<Object> _notStarted, _inProgress;
  Ref<InProgressNodeInformation> _nodeInformation;

  BOOST_DESCRIBE_CLASS(CentralCircuitButton, (WidgetOwner), (), (),
                       (_pipTemplate, _pips, _travelled, _notStarted, _inProgress,
                        _nodeInformation))
};

/// The journey's district of events, once the player has reached it: its picture, and a button for
/// each episode that is open.
class TvEventSection : public WidgetOwner {
 public:
  void Enabled() override;

 private:
  void Refresh();
  void ShowEpisode(DataSubject& episode, const JourneyLocation& location);

  // Set in the template.
  Ref<Object> _tvSectionRoot;
  Template<DataSubject> _eventModeButtonTemplate;
  Ref<Object> _spawnParent;
  Ref<Image> _districtImage;

  BOOST_DESCRIBE_CLASS(TvEventSection, (WidgetOwner), (), (),
                       (_tvSectionRoot, _eventModeButtonTemplate, _spawnParent, _districtImage))
};
