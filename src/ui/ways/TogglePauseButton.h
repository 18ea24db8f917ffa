#pragma once

/// Shows or hides the button that opens the match's menu.
struct TogglePauseButton {
  bool Active = false;
};
