#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

/// Builds what lies around the house when the match scene opens: for somebody who plays, or for
/// somebody who watches.
class PlayerGuiInstantiator : public Component {
 public:
  struct GuiRecord {
    ::Template<> Template;
    Ref<Object> Parent = MayBeMissing;  ///< none: the instantiator's own object
  };

  void Created() override;

 private:
  void LendCamera(Object& gui) const;

  GuiRecord _playerGuiTemplate;
  GuiRecord _spectatorGuiTemplate;

  BOOST_DESCRIBE_CLASS(PlayerGuiInstantiator, (Component), (), (),
                       (_playerGuiTemplate, _spectatorGuiTemplate))
};
