#pragma once

#include "engine/scene/Component.h"

/// Fills the debug panel's bug-report sheet whenever that is shown: which server, which match, who
/// plays, and how long the server takes to answer.
class DebugInfoInjector : public Component {
 public:
  void Created() override;

 private:
  void FillSheet();
};
