/*
 * Shows the chosen option and, when tapped, opens a list of all of them from a template. Open
 * builds a new object with its own root, a button around the list that closes it, and a copy of
 * the template with a row for each option. Close moves that object from _open to _closing, where
 * it may stay for a while until RemoveList discards it; the next Open or Disabled does so at the
 * latest.
 */
#include "engine/ui/controls/Dropdown.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/ui/Camera.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/touch/TouchArea.h"
#include "engine/ui/touch/TouchReceiver.h"

REGISTER_COMPONENT(DropdownItem);
REGISTER_COMPONENT(DropdownList);
REGISTER_COMPONENT(Dropdown);
BOOST_DESCRIBE_STRUCT(Dropdown::Option, (), (text, picture))
REGISTER_RECORD(Dropdown::Option);

namespace {
void ShowOption(const Dropdown::Option& option, const Ref<Text>& text, const Ref<Image>& picture) {
  if (text) text->SetText(option.text);
  if (!picture) return;
  picture->SetSprite(option.picture);
  picture->SetEnabled(bool(option.picture));
}
}  // namespace

void Dropdown::SetOptions(std::vector<Option> options) {
  _options = std::move(options);
  // Brings the value into the new range without raising changed: 5 becomes 2 when there are three
  // options.
  SetValueSilently(_value);
}

void Dropdown::SetOptions(const std::vector<std::string>& texts) {
  std::vector<Option> options;
  for (const std::string& text : texts) options.push_back({text, {}});
  SetOptions(std::move(options));
}

void Dropdown::SetValue(int value) {
  const int before = _value;
  SetValueSilently(value);
  if (_value != before) changed.Raise(_value);
}

void Dropdown::SetValueSilently(int value) {
  // Without options yet, they are still to come.
  _value = std::clamp(value, 0, _options.empty() ? std::max(value, 0) : int(_options.size()) - 1);
  ShowValue();
}

void Dropdown::ShowValue() {
  // False only while there are no options; caption and picture are then emptied.
  const bool there = size_t(_value) < _options.size();
  ShowOption(there ? _options[size_t(_value)] : Option(), _caption, _captionPicture);
}

void Dropdown::OnPointerClick(PointerEvent&) {
  if (!Responds()) return;
  if (_open) {
    Close();
  } else {
    Open();
  }
}

void Dropdown::Enabled() {
  Control::Enabled();
  if (_list) _list->SetActive(false);
  ShowValue();
}

void Dropdown::Disabled() {
  Close();
  // Close may leave the list in _closing to finish its exit, which a disabled dropdown doesn't
  // wait for.
  RemoveList();
  Control::Disabled();
}

void Dropdown::Open() {
  if (_open || !_list || !IsActiveAndEnabled()) return;
  // A list that is still on its way out goes at once, so _closing is empty whenever _open is set.
  RemoveList();
  const UiRoot* around = UiRoot::Of(GetObject());
  Object& front = Object::Create("Open", _list->Parent());
  _open = front;
  front.GetRect().FillParent();
  auto& root = front.Add<UiRoot>();
  if (around) {
    root.SetLayer(around->Layer());
    root.SetOrder(around->Order());
  }
  root.SetOverrideSorting(true);
  front.Add<TouchReceiver>();

  Object& outside = Object::Create("Outside", &front);
  if (around) {
    // Measured by the outermost root, since the list's parent may be much smaller than the screen
    // and taps beside it have to close the list too.
    const Rect& screen = around->Outermost().GetRect();
    outside.GetRect().SetSize(screen.Size());
    outside.GetRect().SetWorldPosition(screen.ToWorld(Vec3(screen.LocalBox().Center())));
  }
  outside.Add<TouchArea>();
  outside.Add<Button>().clicked.Add(this, &Dropdown::Close);

  Object& list = Instantiate(*_list, front);
  // The first row of the copy is the pattern for the others, and is discarded once they are made.
  // Without one the list opens with no rows.
  auto* first = list.Find<DropdownItem>(Search::All);
  for (size_t i = 0; first && i < _options.size(); ++i) {
    DropdownItem& item = Instantiate(*first);
    item.GetObject().SetActive(true);
    ShowOption(_options[i], item.text, item.picture);
    if (item.mark) item.mark->SetActive(int(i) == _value);
    if (!item.button) continue;
    item.button->clicked.Add(this, [this, i] {
      // Closed first, so that whoever hears of the change finds no open list. Tapping the row
      // already chosen just closes it.
      Close();
      SetValue(int(i));
    });
  }
  if (first) first->GetObject().Discard();
  // However many options there are, the list hangs on its upper edge.
  list.GetRect().MovePivot({0.5, 1});
  list.SetActive(true);
  list.GetRect().SetScale(1);  // it may be about to unroll
  auto* rows = list.Find<ScrollView>();
  if (rows) {
    rows->GetObject().GetOrAdd<LayoutElement>().SetPreferredHeight(rows->Content()->Height());
  }
  KeepOnScreen(list.GetRect(), rows);
}

void Dropdown::Close() {
  if (!_open) return;
  // With _open empty, a second Close does nothing and a tap on the dropdown opens a new list, even
  // while this one is leaving.
  _closing = std::exchange(_open, nullptr);
  auto* list = _closing->Find<DropdownList>();
  if (!list) return RemoveList();
  _closing->Add<GroupFade>().SetBlocksTouches(false);
  list->closed.Raise();
}

void Dropdown::RemoveList() {
  if (_closing) std::exchange(_closing, nullptr)->Discard();
}

void Dropdown::KeepOnScreen(Rect& list, ScrollView* rows) const {
  const View view = ViewOf(list);
  const Box free = Screen::Of(GetWorld()).SafeArea();
  const auto ends = [&] {
    const auto corners = list.WorldCorners();
    return std::pair(view.WorldToScreen(corners[0]).y, view.WorldToScreen(corners[1]).y);
  };
  // How many pixels the list sticks out of the safe area at its worse end; zero or less means that
  // it fits. With a free area from 100 to 2000, a list from 40 to 900 gives 60.
  const auto outside = [&] {
    const auto [low, high] = ends();
    return std::max(free.y - low, high - free.Top());
  };
  // Mirrors the list vertically within its parent. One hanging from the lower edge, with anchors
  // at 0, pivot at 1 and place -10, then stands on the upper edge with 1, 0 and 10. Doing it twice
  // restores the first position.
  const auto turnOver = [&] {
    const auto turned = [](Vec2 v) { return Vec2{v.x, 1 - v.y}; };
    const Vec2 min = list.AnchorMin(), max = list.AnchorMax(), place = list.AnchoredPosition();
    list.SetAnchors({min.x, 1 - max.y}, {max.x, 1 - min.y});
    list.SetPivot(turned(list.Pivot()));
    list.SetAnchoredPosition({place.x, -place.y});
  };
  const float below = outside();
  if (below <= 0) return;
  turnOver();
  // If the other side is even tighter, it goes back to the first.
  if (outside() > below) turnOver();
  if (!rows || outside() <= 0) return;
  // More options than there is room for on either side. Half a row shows that there are others, and
  // the chosen one is among those that are seen.
  const auto [low, high] = ends();
  const float pixels = (high - low) / list.Height();
  const float all = rows->Content()->Height(), row = all / float(_options.size());
  // Takes the largest number of rows ending in a half that fits. Of ten rows 100 high, with 260
  // units sticking out, 7.4 would fit, so 6.5 are shown.
  const float seen = std::floor((all - outside() / pixels) / row - 0.5f) + 0.5f;
  rows->Get<LayoutElement>()->SetPreferredHeight(seen * row);
  rows->SetNormalizedPosition({0, 1 - float(_value) / float(_options.size() - 1)});
}
