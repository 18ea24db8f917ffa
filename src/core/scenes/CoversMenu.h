#pragma once

/// A screen that lies over the menu's pages. Whoever leads the player to a page needn't know which
/// are open: the menu has them all close.
class ICoversMenu {
 public:
  virtual ~ICoversMenu() = default;
  /// As if the player closed it.
  virtual void Close() = 0;
};
