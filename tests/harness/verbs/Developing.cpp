// The debug panel, which has no nodes that other verbs could find.

#include "engine/debug/DebugPanel.h"
#include "engine/ui/Screen.h"
#include "tests/harness/Flow.h"

namespace harness {
namespace {
/// Lets the panel hear the finger: it takes one of its movements in each frame.
void LetPanelCatchUp(Flow& flow) {
  flow.GetGame().Play(4 * Game::kFrame);
}

void OpenPanel(Flow& flow) {
  Phone& phone = flow.GetPhone();
  if (DebugPanel::Of(phone.GetWorld()).IsOpen()) return;
  for (int taps = 0; taps < 3; ++taps) phone.Tap("50,30");
  LetPanelCatchUp(flow);
  // What fills the screen, as a dialogue does, has taken the taps.
  if (!DebugPanel::Of(phone.GetWorld()).IsOpen()) {
    phone.Do(KeyPress{.key = KeyPress::Key::Function, .character = 3});
    LetPanelCatchUp(flow);
  }
  if (!DebugPanel::Of(phone.GetWorld()).IsOpen()) throw Failure("the panel doesn't open");
}

void TapOnPanel(Flow& flow, const std::string& label) {
  Phone& phone = flow.GetPhone();
  const DebugPanel& panel = DebugPanel::Of(phone.GetWorld());
  const Vec2 screen = Screen::Of(phone.GetWorld()).Size();
  const auto placeNow = [&] {
    const std::optional<Vec2> place = panel.PlaceOf(label);
    if (!place) throw Failure("the panel has no \"" + label + "\"");
    return Vec2{place->x, screen.y - place->y};
  };
  // The list is dragged until it stands clear of the tabs and the foot, or moves no more.
  const auto isNear = [&](Vec2 place) { return std::abs(place.y / screen.y - 0.5f) < 0.36f; };
  for (Vec2 before; !isNear(placeNow()) && placeNow() != before;) {
    before = placeNow();
    const Vec2 grip{screen.x / 4, screen.y / 2};
    phone.Press(grip);
    phone.MoveTo(grip + Vec2{0, screen.y * (before.y < grip.y ? 0.3f : -0.3f)});
    phone.Release();
    LetPanelCatchUp(flow);
  }
  phone.Press(placeNow());
  phone.Release();
  LetPanelCatchUp(flow);
}

const Verb panel("panel", "[\"LABEL\"...]",
                 "opens the debug panel in its corner, and taps these tabs, buttons and fields",
                 [](Flow& flow, Step& step) {
                   OpenPanel(flow);
                   while (!step.AtEnd()) {
                     std::string label = step.Word();
                     std::erase(label, '"');
                     TapOnPanel(flow, label);
                   }
                 });
}  // namespace
}  // namespace harness
