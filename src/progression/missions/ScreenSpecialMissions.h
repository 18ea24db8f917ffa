#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Template.h"
#include "ui/screens/WidgetOwner.h"

class DataSubject;
class OverlayScreen;
class SpecialMissionWidget;

/// The missions of the event that is on, under its banner. Seeing them takes the mark from the
/// dashboard's button; when the event is over, the screen closes.
class ScreenSpecialMissions : public WidgetOwner, public ICoversMenu {
 public:
  void Open();
  void Close() override;

  void Enabled() override;

 private:
  void OnEventMissionsReceived();

  Ref<OverlayScreen> _screen;
  Ref<DataSubject> _subject;
  Ref<Rect> _missionsRoot;
  Template<SpecialMissionWidget> _rowTemplate;

  BOOST_DESCRIBE_CLASS(ScreenSpecialMissions, (WidgetOwner), (Close), (),
                       (_screen, _subject, _missionsRoot, _rowTemplate))
};
