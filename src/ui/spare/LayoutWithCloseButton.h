#pragma once

#include "engine/scene/Object.h"

class LayoutElement;

/// A row that ends in a close button. While that is alone it takes no room.
class LayoutWithCloseButton : public Component {
 public:
  void AfterFrame() override;

 private:
  Ref<LayoutElement> _closeBtnLayoutElement = MayBeMissing;

  BOOST_DESCRIBE_CLASS(LayoutWithCloseButton, (Component), (), (), (_closeBtnLayoutElement))
};
