#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "engine/scene/Template.h"

class Slider;
class Text;
class WidgetNewProfessional;
class WidgetRanking;
class WidgetRating;

/// Shows some of the game's views alone, as soon as the game's data are there.
class Workbench : public Component {
 public:
  void Started() override { Run(Start()); }

 protected:
  virtual void OnReady() = 0;

  Ref<Object> _rootForScreens;

 private:
  Task Start();

  BOOST_DESCRIBE_CLASS(Workbench, (Component), (), (_rootForScreens), ())
};

/// A slider moves the badge through all ranks; a rating that is typed is presented as after a
/// match, from the one typed before. The space key punches the bar.
class RankBadgesWorkbench : public Workbench {
 public:
  void EachFrame() override;
  void OnPlayerRatingChange(float value);
  void OnPlayerRatingUpdated(const std::string& text);

 private:
  void OnReady() override;
  Task Present();

  // Set in the template.
  Ref<WidgetRanking> _rankBadge;
  Ref<WidgetRating> _ratingDisplay;
  Ref<Slider> _slider;
  Ref<Text> _ratingTXT;
  float _punchOffset = 12, _duration = 0.3f, _elasticity = 1, _vibrato = 5;

  int32_t _cachedRatingInput = 0;
  TaskHandle _presentation;

  BOOST_DESCRIBE_CLASS(RankBadgesWorkbench, (Workbench),
                       (OnPlayerRatingChange, OnPlayerRatingUpdated), (),
                       (_rankBadge, _ratingDisplay, _slider, _ratingTXT, _punchOffset, _duration,
                        _elasticity, _vibrato))
};

/// The reveal of a newly unlocked pro.
class UIWorkbench : public Workbench {
 public:
  enum class Pro { Flora = 2, Max, Aster, Jack, Ironborg, DrDuvo, Zirorav, Sydney };
  /// By his place in `Pro`.
  void Choose(int position);

 private:
  void OnReady() override;

  Template<WidgetNewProfessional> _proScreen;
  Pro _professional = Pro::Flora;

  BOOST_DESCRIBE_NESTED_ENUM(Pro, Flora, Max, Aster, Jack, Ironborg, DrDuvo, Zirorav, Sydney)
  BOOST_DESCRIBE_CLASS(UIWorkbench, (Workbench), (Choose), (), (_proScreen, _professional))
};
