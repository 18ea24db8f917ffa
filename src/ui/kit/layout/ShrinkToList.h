#pragma once

#include <optional>

#include "engine/scene/Component.h"

class ScrollView;

/// A frame around a list, on a tall screen no higher than what the list shows.
class ShrinkToList : public Component {
 public:
  void AfterFrame() override;

 private:
  Ref<ScrollView> _list;

  std::optional<float> _margins;  // that it has in its parent when it is as high as it may be

  BOOST_DESCRIBE_CLASS(ShrinkToList, (Component), (), (), (_list))
};
