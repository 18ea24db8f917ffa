#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "ui/popups/PopUpPayload.h"
#include "ui/screens/WidgetOwner.h"

class Text;

/// A work of others that came with the game. A tap unfolds its licence, another folds it again.
class Licence : public Component {
 public:
  void Show(const std::string& work);
  void OnClick();

 private:
  void ShowTerms(std::string_view text);
  void ScrollIntoView();

  // Set in the template.
  Ref<Text> _name;
  Ref<Rect> _terms;
  Template<Text> _partTemplate;

  BOOST_DESCRIBE_CLASS(Licence, (Component), (OnClick), (), (_name, _terms, _partTemplate))
};

/// All of them, inside a pop-up.
class Licences : public WidgetOwner, public IPopUpInitializer {
 public:
  void Initialize(PopUp& popUp) override;

 private:
  Template<Licence> _licenceTemplate;

  BOOST_DESCRIBE_CLASS(Licences, (WidgetOwner), (), (), (_licenceTemplate))
};
