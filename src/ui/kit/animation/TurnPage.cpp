/*
 * Slides a page and a still of it side by side, so that one object seems to be two pages. The
 * still leaves and is destroyed at the end, while the real page comes in behind it; `TurnsPage`
 * picks the side from the tapped tab.
 */
#include "ui/kit/animation/TurnPage.h"

#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Object.h"
#include "engine/ui/Still.h"
#include "engine/ui/controls/Toggle.h"

REGISTER_COMPONENT(TurnsPage);

void TurnPage(Object& page, float side) {
  if (!page.IsActiveInHierarchy()) return;
  Object& before = Still::Of(page).GetObject();
  const float way = side * page.GetRect().Width(), place = page.GetRect().AnchoredPosition().x;
  for (Object* earlier : page.Parent()->Children()) {
    if (earlier == &before || !earlier->Get<Still>()) continue;
    // Still on its way out: it goes along, or the new page comes in its place.
    StopTweens(earlier->GetRect());
    // If a turn to the right is cut short with the page at 300 and its still at -100, a turn to
    // the left finds that still on the side the page comes from and discards it. Another turn to
    // the right takes it along under the new still.
    const bool isInTheWay = (earlier->GetRect().AnchoredPosition().x - place) * side > 0;
    isInTheWay ? earlier->Discard() : earlier->SetParent(&before, Keep::World);
  }
  const auto slide = [](Rect& rect, float from, float to) {
    StopTweens(rect);
    rect.SetAnchoredPosition({from, rect.AnchoredPosition().y});
    return MoveTo(rect, {to, to}, 0.33).Along(Axis::Horizontal).Ease(Ease::OutCubic);
  };
  // Both cover the same distance and stay edge to edge: with place 300, width 400 and side 1, the
  // still goes from 300 to -400 and the page from 700 to 0.
  slide(before.GetRect(), place, -way).OnComplete(&before.GetRect(), [&before] {
    before.Destroy();
  });
  slide(page.GetRect(), place + way, 0);
}

void TurnsPage::Created() {
  if (auto* tabs = Get<ToggleGroup>()) tabs->tapped.Add(this, &TurnsPage::Turn);
}

void TurnsPage::Turn(Toggle& tapped) {
  const Toggle* last = Get<ToggleGroup>()->Active();
  // With no active tab the page turns to the left.
  const bool isRight =
      last && tapped.GetRect().WorldPosition().x > last->GetRect().WorldPosition().x;
  TurnPage(*_page, isRight ? 1 : -1);
}
