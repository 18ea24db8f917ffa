#pragma once

#include "engine/ui/touch/Pointer.h"

class Text;

/// A tap on a link in the text opens it in the browser.
class OpenHyperlinks : public Component, public ClickHandler {
 public:
  void OnPointerClick(PointerEvent& event) override;

 private:
  Ref<Text> textMesh;

  BOOST_DESCRIBE_CLASS(OpenHyperlinks, (Component), (), (), (textMesh))
};
