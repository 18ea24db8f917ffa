#pragma once

#include <vector>

#include "engine/scene/Template.h"

/// A screen that a scene always has.
struct ScreenRecord {
  ::Template<> Template;
  Ref<Rect> Parent = MayBeMissing;  ///< which it fills; without one it stands under the list
};

/// Makes a scene's own screens when the scene begins.
class RuntimeInstantiatedScreens : public Component {
 public:
  void Created() override;

 private:
  void Make(const ScreenRecord& record);

  std::vector<ScreenRecord> _templateRecords;

  BOOST_DESCRIBE_CLASS(RuntimeInstantiatedScreens, (Component), (), (), (_templateRecords))
};
