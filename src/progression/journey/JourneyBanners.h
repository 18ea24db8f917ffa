#pragma once

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

class Animator;
class DataSubject;
class Graphic;
class Image;
class Text;
struct JourneyDistrict;

// What the journey's screens are made of. They are filled again whenever the journey has changed.

/// The head of a screen, in the emblem and the colours of a district. One without a class has the
/// company's.
class JourneyBanner : public Component {
 protected:
  void Dress(const JourneyDistrict& district);

  Ref<Text> _title;

 private:
  Ref<Image> _classIcon;
  std::vector<Ref<Graphic>> _homeColorGraphics, _awayColorGraphics;
  std::string _brandLogo;
  Color _brandPrimary, _brandSecondary;

  BOOST_DESCRIBE_CLASS(JourneyBanner, (Component), (), (_title),
                       (_classIcon, _homeColorGraphics, _awayColorGraphics, _brandLogo,
                        _brandPrimary, _brandSecondary))
};

class JourneyDistrictBanner : public JourneyBanner {
 public:
  void Init(const JourneyDistrict& district);

 private:
  Ref<Image> _districtIcon;

  BOOST_DESCRIBE_CLASS(JourneyDistrictBanner, (JourneyBanner), (), (), (_districtIcon))
};

/// How much of a place is done: a bar, and a percentage that becomes a tick.
class JourneyProgress : public Component {
 public:
  void SetProgressBar(float fraction);

 private:
  Ref<Image> _progressBar, _ring;
  Ref<Text> _percent;
  Ref<Object> _completedBadge, _incompleteBadge;

  BOOST_DESCRIBE_CLASS(JourneyProgress, (Component), (), (),
                       (_progressBar, _ring, _percent, _completedBadge, _incompleteBadge))
};

/// A place's name and progress. The step of a challenge that was just completed is seen to be made.
class JourneyLocationBanner : public JourneyBanner {
 public:
  void Init(int32_t locationId);

 private:
  void UpdateProgressStatus();

  // Set in the template.
  Ref<JourneyProgress> _progress;
  Ref<Animator> _anim;

  int32_t _locationId = 0;
  std::optional<std::pair<int, int>> _cachedStatus;
  Tween _filling;

  BOOST_DESCRIBE_CLASS(JourneyLocationBanner, (JourneyBanner), (), (), (_progress, _anim))
};

/// A place in its district's list; locked, it names the level that opens it.
class JourneyLocationButton : public Component {
 public:
  void Init(int32_t locationId);

  void Created() override;

 private:
  void Refresh();

  // Set in the template.
  Ref<Text> _title, _lockedText;
  Ref<Image> _thumbnail;
  Ref<JourneyProgress> _progress;
  Ref<Object> _notification, _lockedRoot, _unlockedRoot;
  float _lockedHeight = 0, _unlockedHeight = 0;
  Ref<Animator> _anim;

  int32_t _locationId = 0;

  BOOST_DESCRIBE_CLASS(JourneyLocationButton, (Component), (), (),
                       (_title, _lockedText, _thumbnail, _progress, _notification, _lockedRoot,
                        _unlockedRoot, _lockedHeight, _unlockedHeight, _anim))
};

/// A challenge in its place's list. The one that is next is larger, and shows its host.
class JourneyNodeBanner : public Component {
 public:
  /// Challenges without a match have no number: -1.
  void Init(int32_t nodeId, int32_t numberLabel);

  void Created() override;

 private:
  /// Published as "NodeProgressState".
  enum class Progress { Locked, Current, JustCompleted, Complete };

  void UpdateState();
  Task ForgetCompletion();

  // Set in the template.
  Ref<DataSubject> _dataSubject;
  float _regularHeight = 0, _focusedHeight = 0;

  int32_t _nodeId = 0;
  Progress _shown = Progress::Locked;
  TaskHandle _forgetting;

  BOOST_DESCRIBE_CLASS(JourneyNodeBanner, (Component), (), (),
                       (_dataSubject, _regularHeight, _focusedHeight))
};
