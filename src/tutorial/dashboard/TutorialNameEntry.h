#pragma once

#include <array>

#include "engine/motion/Ease.h"
#include "engine/scene/Component.h"

class Button;
class Graphic;
class GroupFade;
class InputField;
class TavoSpinner;
struct PlayerConvertAnonymousResponse;
struct PopupData;
template <class A>
struct Reply;

/// The panel on which a new player gives his name. An outline pulses around what comes next: the
/// empty field, then the button. Whatever goes wrong, he is told and can try again.
class TutorialNameEntry : public Component {
 public:
  /// Until the server has taken a name, and the panel has faded.
  Task AskForName();
  void OnValueChangedName() { CheckLetsRockInteractable(false); }
  void OnClickLetsRock();

  void Created() override;

 private:
  /// An outline as the template has it.
  struct Outline {
    Ref<Graphic> graphic;
    Vec2 offsetMin, offsetMax;
    Color color;
  };

  void CheckLetsRockInteractable(bool force);
  void TweenOutline(Rect& target, Vec2 offsetMin, Vec2 offsetMax);
  void SetWaiting(bool waits);
  void OnReply(const Reply<PlayerConvertAnonymousResponse>& reply, const std::string& name);
  void TellUnavailable(const std::string& name);
  /// Why he is asked again, as long as he is.
  void Tell(std::string title, PopupData why);

  // Set in the template.
  Ref<GroupFade> _panel;
  Ref<GroupFade> _loginArea;
  Ref<Button> buttonLetsRock;
  Ref<InputField> inputFieldName;
  Ref<Graphic> imageInputFieldNameOutline, imageButtonOutline;
  float outlineTweenScaleFactor = 0;
  Ease outlineEasing = Ease::InOutSine;
  Seconds outlineTweenPeriod = 0.5;
  Ref<TavoSpinner> _spinner;

  std::array<Outline, 2> _outlines;  // the field's, the button's
  bool _isWaiting = false;
  bool _nameEntryAccepted = false;

  BOOST_DESCRIBE_CLASS(TutorialNameEntry, (Component), (OnValueChangedName, OnClickLetsRock), (),
                       (_panel, _loginArea, buttonLetsRock, inputFieldName,
                        imageInputFieldNameOutline, imageButtonOutline, outlineTweenScaleFactor,
                        outlineEasing, outlineTweenPeriod, _spinner))
};
