#pragma once

#include "engine/scene/Component.h"

class Toggle;

/// The page is about to show something else: it goes out at one side as it is, and comes in from
/// the other with what it shows from now on. `side`: 1 for the right, -1 for the left.
void TurnPage(Object& page, float side);

/// Beside the `ToggleGroup` of some tabs: whichever is tapped, their page turns to its side. Other
/// controls call `Next` before they change what the page shows.
class TurnsPage : public Component {
 public:
  void Next() { TurnPage(*_page, 1); }

  void Created() override;

 private:
  void Turn(Toggle& tapped);

  Ref<Object> _page;

  BOOST_DESCRIBE_CLASS(TurnsPage, (Component), (Next), (), (_page))
};
