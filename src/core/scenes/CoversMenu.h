#pragma once

/// A screen that lies over the menu's pages. Whoever leads the player to a page needn't know which
/// are open: the menu has them all close.
class ICoversMenu {
 public:
  virtual ~ICoversMenu() = default;
  /// As if the player closed it.
  virtual void Close() = 0;
};

/// Shows one of several pages, among which the player turns.
class IHasPages {
 public:
  virtual ~IHasPages() = default;
  virtual int CurrentPage() const = 0;
};

/// The menu itself: it stays beneath the other screens, even when it is asked for.
class IMenuPages : public IHasPages {
 public:
  /// On the page where the player begins.
  virtual bool IsHome() const = 0;
};

/// Opens by itself, and the player goes on from there as from a page. The screens below wait as he
/// left them: whoever asks for one of those gets another one, above.
class ISetsScreensAside {
 public:
  virtual ~ISetsScreensAside() = default;
};

/// A whole screen that takes a moment to cover everything.
class IOpensOverAll {
 public:
  virtual ~IOpensOverAll() = default;
  virtual bool IsOpening() const = 0;
};

/// A screen that is still seen for a moment after it is closed. By then it already counts as gone.
class IFadesAway {
 public:
  virtual ~IFadesAway() = default;
  virtual bool IsClosing() const = 0;
};
