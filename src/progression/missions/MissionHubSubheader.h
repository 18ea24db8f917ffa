#pragma once

#include "engine/device/DateTime.h"
#include "engine/scene/Component.h"

class Animator;
class Image;
class Text;

/// A section of the mission hub. With a head it counts down to its new missions, and sells them
/// sooner: not while rewards wait, and not without asking while there is progress to lose.
class MissionHubSubheader : public Component {
 public:
  /// Only for a section with a head. `groupId`: "Daily" and "Weekly" can be bought anew.
  void Init(const std::string& sectionName, DateTime expiration, const std::string& groupId);
  /// Where its rows go.
  Rect& Content() const { return *_content; }

  /// It is hidden until then.
  void Appear();
  /// One section after the other, when the screen has opened.
  void PlayIntro();

  void RefreshMissions();
  /// For its animation: the bars of its rows swell.
  void StartMissions();

 private:
  Task CountDown(DateTime expiration);

  // Set in the template.
  Ref<Text> _title = MayBeMissing, _timeRemaining = MayBeMissing;
  Ref<Image> _icon = MayBeMissing;
  Ref<Object> _refreshButton = MayBeMissing;
  Ref<Text> _refreshButtonPrice = MayBeMissing;
  Ref<Rect> _content;
  Ref<Animator> _sectionAnimation;

  std::string _groupId;

  BOOST_DESCRIBE_CLASS(MissionHubSubheader, (Component), (RefreshMissions, StartMissions), (),
                       (_title, _timeRemaining, _icon, _refreshButton, _refreshButtonPrice,
                        _content, _sectionAnimation))
};
