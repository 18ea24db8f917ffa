/*
 * Starts movements of UI values: colour, opacity, fill, material settings, preferred size and
 * scroll place. Each function pairs a way to read the value with a way to write it, and hands both
 * to StartMoving with the end and the length. There they become the access of a ValueCore, which
 * is started at once and comes back wrapped in a ValueTween.
 */
#include "engine/draw/Material.h"
#include "engine/motion/TweenCore.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/controls/ScrollView.h"

ValueTween TintTo(Graphic& graphic, Color color, Seconds length) {
  return ValueTween(StartMoving(graphic, &Graphic::GetColor, &Graphic::SetColor, color, length));
}
ValueTween FadeTo(Graphic& graphic, float alpha, Seconds length) {
  return ValueTween(StartMoving(graphic, &Graphic::Alpha, &Graphic::SetAlpha, alpha, length));
}
ValueTween FadeTo(GroupFade& group, float alpha, Seconds length) {
  return ValueTween(StartMoving(group, &GroupFade::Alpha, &GroupFade::SetAlpha, alpha, length));
}
ValueTween TintTo(GroupFade& group, Color tint, Seconds length) {
  return ValueTween(StartMoving(group, &GroupFade::Tint, &GroupFade::SetTint, tint, length));
}
ValueTween FillTo(Image& image, float amount, Seconds length) {
  return ValueTween(StartMoving(image, &Image::FillAmount, &Image::SetFillAmount, amount, length));
}

ValueTween MaterialTo(Graphic& graphic, std::string setting, float value, Seconds length) {
  // Both lambdas hold their own copy of the setting's name, since they are called while the
  // movement runs, after this function has returned. A graphic without a material counts as being
  // at 0.
  return ValueTween(StartMoving(
      graphic,
      [setting](Graphic& g) { return g.GetMaterial() ? g.GetMaterial()->GetFloat(setting) : 0; },
      [setting](Graphic& g, float now) { g.OwnMaterial().SetFloat(setting, now); }, value, length));
}
ValueTween MaterialTo(Graphic& graphic, std::string setting, Color value, Seconds length) {
  return ValueTween(StartMoving(
      graphic,
      [setting](Graphic& g) {
        // Without a material the movement starts from a default Color.
        return g.GetMaterial() ? g.GetMaterial()->GetColor(setting) : Color();
      },
      [setting](Graphic& g, Color now) { g.OwnMaterial().SetColor(setting, now); }, value, length));
}

ValueTween PreferTo(LayoutElement& element, Vec2 size, Seconds length) {
  return ValueTween(StartMoving(
      element,
      [](LayoutElement& e) {
        // Width and height travel as one Vec2, so a single movement with a single ease keeps them
        // in step.
        return Vec2{e.PreferredWidth(), e.PreferredHeight()};
      },
      [](LayoutElement& e, Vec2 now) {
        e.SetPreferredWidth(now.x);
        e.SetPreferredHeight(now.y);
      },
      size, length));
}
ValueTween ScrollTo(ScrollView& view, Vec2 place, Seconds length) {
  return ValueTween(StartMoving(view, &ScrollView::NormalizedPosition,
                                &ScrollView::SetNormalizedPosition, place, length));
}
