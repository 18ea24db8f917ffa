/*
 * Keeps one string and shows it through a text display, a caret and selection boxes. Typed and
 * pasted text is filtered by `Accepted` and put in by `Replace`, which raises `changed`; text from
 * code is only cut. The selection lies between the byte positions `_anchor` and `_caretAt`, and
 * whatever changes one of them has `ShowSelection` rebuild the picture. Focus decides when editing
 * ends: `EndEditing` merely gives it up, and `OnFocusLost` does the closing, so that every way out
 * runs through one place.
 */
#include "engine/ui/controls/InputField.h"

#include "engine/device/Alphabet.h"
#include "engine/device/Device.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Text.h"

REGISTER_DESCRIBED_ENUM(InputField::Kind);
REGISTER_COMPONENT(InputField);

namespace {
constexpr Seconds kBlinkTime = 0.5;
constexpr Seconds kRestTime = 0.5;
constexpr Seconds kDoubleTapTime = 0.5;
// In characters: whoever has copied a whole book doesn't mean it.
constexpr int kLongestPaste = 2000;

/// The first `limit` characters; 0 is all.
std::string_view Cut(std::string_view text, int limit) {
  if (limit <= 0) return text;
  // Goes by characters, not bytes: with a limit of 2 and letters of two bytes each, 4 bytes are
  // kept and no letter is split.
  size_t end = 0;
  for (int i = 0; i < limit && end < text.size(); ++i) end = NextCharacter(text, end);
  return text.substr(0, end);
}
}  // namespace

void InputField::SetText(std::string_view text) {
  // Compared after the cut: with a limit of 3, setting `abcd` over `abc` is no change.
  const std::string before = _text;
  SetTextSilently(text);
  if (_text != before) changed.Raise(std::string(_text));
}

// The caret goes to the end and the selection is dropped, since old byte positions could lie
// beyond the new text or inside one of its characters.
void InputField::SetTextSilently(std::string_view text) {
  _text = std::string(Cut(text, _limit));
  _anchor = _caretAt = _text.size();
  Show();
}

void InputField::SetLimit(int characters) {
  _limit = characters;
}

void InputField::Enabled() {
  Control::Enabled();
  if (_display) {
    _display->SetPlain(true);
    _display->SetWrap(_multiLine);
    // What is left of a shift is taken off: a display at -30 that was shifted by -20 rests at -10.
    _rest = _display->GetRect().AnchoredPosition() - _shift;
  }
  for (const Ref<Rect>& part : {_caret, _selection}) {
    if (part) part->GetObject().SetActive(false);
  }
  HidePaste();
  Show();
}

void InputField::Disabled() {
  EndEditing();
  Control::Disabled();
}

void InputField::Paused(bool paused) {
  // The phone takes the keyboard away, and may end the app.
  if (paused) EndEditing();
}

void InputField::RectChanged() {
  ShowSelection();
}

// Doesn't touch the caret, so callers place it first. `_editing` must be set before
// `ShowSelection`, which draws no caret without it, and `_textBefore` is what Escape brings back.
void InputField::BeginEditing() {
  if (_editing || !Responds()) return;
  _editing = true;
  _textBefore = _text;
  auto& fingers = Pointers::Of(GetWorld());
  _openedAt = fingers.Now();
  fingers.SetFocus(this);
  const View view = ViewOf(GetRect());
  const auto corners = GetRect().WorldCorners();
  const Vec2 low = view.WorldToScreen(corners[0]), high = view.WorldToScreen(corners[2]);
  Screen::Of(GetWorld()).StartTyping({low.x, low.y, high.x - low.x, high.y - low.y});
  ShowSelection();
  editBegan.Raise();
}

void InputField::EndEditing() {
  // Whoever loses the focus hears of it below.
  if (_editing) Pointers::Of(GetWorld()).SetFocus(nullptr);
}

void InputField::OnFocusLost() {
  // Cleared before anything else, so that a second call, even from a listener, does nothing.
  if (!std::exchange(_editing, false)) return;
  Screen::Of(GetWorld()).StopTyping();
  HidePaste();
  _anchor = _caretAt;
  ShowSelection();
  editEnded.Raise(std::string(_text));
}

bool InputField::Fits() const {
  if (!_display || _multiLine) return true;
  const float width = _display->GetRect().Width();
  return _display->PreferredSize(width).x <= width;
}

size_t InputField::PositionAt(const PointerEvent& event) const {
  if (!_display) return _text.size();
  const Rect& rect = _display->GetRect();
  // Held to the length of the text, so that the result can be used as an index into it.
  return std::min(_display->CaretAt(rect.ToWorld(Vec3(ScreenToLocal(rect, event.position)))),
                  _text.size());
}

void InputField::OnPointerDown(PointerEvent& event) {
  Control::OnPointerDown(event);
  // The second half of a double tap leaves what the first has selected.
  const bool isSecondTap = Pointers::Of(GetWorld()).Now() - _openedAt < kDoubleTapTime;
  // `_openedAt` is when editing began, so a selection is spared only at the start: a tap 0.3
  // seconds after opening leaves it, one after 2 seconds places the caret.
  if (_editing && !(isSecondTap && _anchor != _caretAt)) MoveCaret(PositionAt(event), false);
  HidePaste();
  if (_paste) _resting = Run(OfferPaste());
}

void InputField::OnPointerUp(PointerEvent& event) {
  Control::OnPointerUp(event);
  _resting.Stop();
}

Task InputField::OfferPaste() {
  co_await Pause(kRestTime, Pause::Clock::Real);
  if (!Responds() || Device::Current().GetClipboard().empty()) co_return;
  // A field that is still closed opens here, with the caret at the end for the paste. The click
  // that may follow when the finger lifts then finds `_editing` set and leaves the caret alone.
  if (!_editing) MoveCaret(_text.size(), false);
  BeginEditing();
  _paste->SetActive(true);
}

// Stops the waiting too, or the button would come up after it was hidden.
void InputField::HidePaste() {
  _resting.Stop();
  if (_paste) _paste->SetActive(false);
}

// Takes the way of typed text: it replaces the selection, obeys kind and limit, and does nothing
// while the field isn't being edited.
void InputField::Paste() {
  HidePaste();
  OnText(std::string(Cut(Device::Current().GetClipboard(), kLongestPaste)));
}

void InputField::CopySelection() const {
  if (_anchor == _caretAt) return;
  Device::Current().SetClipboard(_text.substr(SelectionBegin(), SelectionEnd() - SelectionBegin()));
}

void InputField::OnPointerClick(PointerEvent& event) {
  if (_editing || !Responds()) return;
  // Of a text that is too long for the field the end is cut off, and that is where most go on.
  MoveCaret(Fits() ? PositionAt(event) : _text.size(), false);
  BeginEditing();
}

void InputField::OnBeginDrag(PointerEvent& event) {
  _resting.Stop();
  // Not open yet: the finger scrolls the list that the field is in.
  if (!_editing) LeaveDrag(*this, event);
}

void InputField::OnDrag(PointerEvent& event) {
  MoveCaret(PositionAt(event), true);
}

// `from` may lie behind `to`, as in a selection made leftwards: the first becomes the anchor, the
// second the caret.
void InputField::Select(size_t from, size_t to) {
  _anchor = std::min(from, _text.size());
  _caretAt = std::min(to, _text.size());
  ShowSelection();
}

void InputField::MoveCaret(size_t to, bool selects) {
  Select(selects ? _anchor : to, to);
}

// Judges the letters by what will remain around them, without the selection, because that is about
// to be replaced. A decimal field with `1.5` refuses another point, but with `.5` selected it
// takes `.2` and becomes `1.2`.
std::string InputField::Accepted(std::string_view typed) const {
  const std::string letters = _kind == Kind::Any ? std::string(typed) : Alphabet::ToNarrow(typed);
  std::string accepted;
  const bool hasPoint = _text.substr(0, SelectionBegin()).find('.') != std::string::npos ||
                        _text.substr(SelectionEnd()).find('.') != std::string::npos;
  // In a number nothing may stand before the minus: with the caret in front of `-5`, every letter
  // is dropped.
  const bool beforeSign = SelectionBegin() == 0 && _text.substr(SelectionEnd()).starts_with('-');
  for (char letter : letters) {
    if (letter == '\r') continue;
    // Without `uint8_t`, the bytes of letters beyond ASCII could be negative, and would be dropped
    // as control characters.
    if (letter == '\n' ? !_multiLine : uint8_t(letter) < ' ' || letter == 127) continue;
    if (_kind == Kind::Integer || _kind == Kind::Decimal) {
      if (beforeSign) continue;
      const bool first = SelectionBegin() == 0 && accepted.empty();
      if (letter == ',') letter = '.';  // what some keyboards have for it
      const bool point = _kind == Kind::Decimal && letter == '.' && !hasPoint &&
                         accepted.find('.') == std::string::npos;
      if (!(letter >= '0' && letter <= '9') && !(letter == '-' && first) && !point) continue;
    }
    accepted += letter;
  }
  if (_limit > 0) {
    // The selection makes room: with a limit of 5, the text `abcd` and `bc` selected, 5 - 4 + 2 =
    // 3 characters may come in.
    const int left = _limit - CountCharacters(_text) +
                     CountCharacters(std::string_view(_text).substr(
                         SelectionBegin(), SelectionEnd() - SelectionBegin()));
    // `Cut` takes 0 for no limit, so a full field has to be caught here or everything would go in.
    accepted = left > 0 ? std::string(Cut(accepted, left)) : std::string();
  }
  return accepted;
}

// Typing, pasting and erasing end here. Nothing replaced by nothing is no change, so cutting
// without a selection raises no event.
void InputField::Replace(size_t from, size_t to, std::string_view with) {
  if (from == to && with.empty()) return;
  HidePaste();
  _text.replace(from, to - from, with);
  _anchor = _caretAt = from + with.size();
  Show();
  changed.Raise(std::string(_text));
}

void InputField::OnText(const std::string& text) {
  if (!_editing || !Responds()) return;
  const std::string accepted = Accepted(text);
  if (!accepted.empty()) Replace(SelectionBegin(), SelectionEnd(), accepted);
}

// Without a selection, what lies between the caret and `to` goes, on whichever side `to` is.
void InputField::Erase(size_t to) {
  if (_anchor != _caretAt) return Replace(SelectionBegin(), SelectionEnd(), {});
  Replace(std::min(to, _caretAt), std::max(to, _caretAt), {});
}

bool InputField::OnKey(const KeyPress& key) {
  using enum KeyPress::Key;
  if (!_editing) return false;
  const bool words = key.command;
  const size_t before = words ? PreviousWord(_text, _caretAt) : PreviousCharacter(_text, _caretAt);
  const size_t after = words ? NextWord(_text, _caretAt) : NextCharacter(_text, _caretAt);
  // An arrow without Shift first leaves the selection at the side it points to: with bytes 2 to 5
  // selected, Left goes to 2 and Right to 5, not a letter further.
  const bool collapses = _anchor != _caretAt && !key.shift && !words;
  switch (key.key) {
    case Backspace:
      Erase(before);
      return true;
    case Delete:
      Erase(after);
      return true;
    case Left:
      MoveCaret(collapses ? SelectionBegin() : before, key.shift);
      return true;
    case Right:
      MoveCaret(collapses ? SelectionEnd() : after, key.shift);
      return true;
    case Up:
      MoveCaret(LineAbove(1), key.shift);
      return true;
    case Down:
      MoveCaret(LineAbove(-1), key.shift);
      return true;
    case Home:
      MoveCaret(0, key.shift);
      return true;
    case End:
      MoveCaret(_text.size(), key.shift);
      return true;
    case Letter:
      // A plain letter counts as handled, though it is `OnText` that puts it in; only an unknown
      // shortcut is passed on.
      return !key.command || OnShortcut(key.character);
    case Enter:
      if (_multiLine) {
        OnText("\n");
      } else {
        submitted.Raise(std::string(_text));
        EndEditing();
      }
      return true;
    case Escape:
      // Before the focus goes, so that `editEnded` already carries the old text.
      SetText(_textBefore);
      EndEditing();
      return true;
    default:
      return false;
  }
}

bool InputField::OnShortcut(char letter) {
  switch (letter) {
    case 'A':
      SelectAll();
      return true;
    case 'C':
      CopySelection();
      return true;
    case 'X':
      CopySelection();
      Replace(SelectionBegin(), SelectionEnd(), {});
      return true;
    case 'V':
      Paste();
      return true;
    default:
      return false;
  }
}

size_t InputField::LineAbove(int lines) const {
  if (!_display) return _caretAt;
  const Box caret = _display->CaretBox(_caretAt);
  // Aims at the middle of the other line, taking it to be as high as this one. For a caret at y 40
  // with a height of 20, the line above is hit at 40 + 20 * 1.5 = 70 and the one below at 40 - 20
  // * 0.5 = 30.
  const float y = caret.y + caret.height * (0.5f + float(lines));
  return std::min(_display->CaretAt(_display->GetRect().ToWorld(Vec3(caret.x, y))), _text.size());
}

void InputField::Show() {
  if (_display) _display->SetText(_text);
  if (_placeholder) _placeholder->SetActive(_text.empty());
  ShowSelection();
}

void InputField::ShowSelection() {
  if (!_display) return;
  if (!_multiLine) {
    // With an ellipsis the caret could stand among letters that aren't shown; while editing, the
    // text runs on and is shifted instead.
    _display->SetOverflow(_editing ? TextOverflow::Show : TextOverflow::Ellipsis);
  }
  _blinking.Stop();
  if (_caret) _caret->GetObject().SetActive(false);
  for (const Ref<Rect>& line : _selectionLines) {
    if (line) line->GetObject().SetActive(false);
  }
  if (!_editing) {
    _display->GetRect().SetAnchoredPosition(_rest);
    _shift = {};
    return;
  }
  // Must come before the boxes are placed: they get world positions, which would be off by any
  // later shift.
  KeepCaretInView();

  const auto place = [&](Rect& part, const Box& box) {
    part.SetSize(Axis::Vertical, box.height);
    part.SetWorldPosition(_display->GetRect().ToWorld(Vec3(box.x, box.y + box.height / 2)));
  };
  if (_anchor == _caretAt) {
    if (_caret) {
      place(*_caret, _display->CaretBox(_caretAt));
      _blinking = Run(Blink());
    }
    return;
  }
  if (!_selection) return;
  size_t lines = 0;
  for (size_t from = SelectionBegin(); from < SelectionEnd();) {
    // To the end of the selection, or to where the next letter stands on another line.
    const Box first = _display->CaretBox(from);
    Box last = first;
    do {
      from = NextCharacter(_text, from);
      const Box next = _display->CaretBox(from);
      // `from` is already the first letter of the next line, where the next round begins; `last`
      // stays on this one.
      if (next.y != first.y) break;
      last = next;
    } while (from < SelectionEnd());
    // Boxes are kept for later selections, so copies are made only when more lines are selected
    // than ever before.
    if (lines == _selectionLines.size()) {
      _selectionLines.push_back(lines == 0 ? _selection
                                           : Instantiate(_selection->GetObject()).GetRect());
    }
    Rect& line = *_selectionLines[lines++];
    line.SetPivot({0, 0.5});
    line.SetSize(Axis::Horizontal, last.x - first.x);
    place(line, first);
    line.GetObject().SetActive(true);
  }
}

void InputField::KeepCaretInView() {
  Rect& text = _display->GetRect();
  Object* window = text.GetObject().Parent();
  if (!window) return;
  const Box view = window->GetRect().LocalBox();
  const Box caret = _display->CaretBox(_caretAt);
  const Vec2 low = text.LocalPosition().Flat() + caret.Position(), high = low + caret.Size();
  // The move that brings a stretch into view: in a view from 0 to 100, a caret from 104 to 106
  // gives -6, one from -8 to -6 gives 8, and one inside gives 0.
  const auto along = [](float low, float high, float viewLow, float viewHigh) {
    return low < viewLow ? viewLow - low : std::min(viewHigh - high, 0.f);
  };
  // Added to the old shift, because the caret was measured with that shift in place.
  _shift.x += along(low.x, high.x, view.x, view.Right());
  if (_multiLine) _shift.y += along(low.y, high.y, view.y, view.Top());
  // A text that has become short enough goes back to its start, even if the caret is in view.
  if (Fits()) _shift.x = 0;
  text.SetAnchoredPosition(_rest + _shift);
}

// Begins with the caret seen, and `ShowSelection` starts it anew, so the caret is visible right
// after each move.
Task InputField::Blink() {
  for (bool seen = true; _caret; seen = !seen) {
    _caret->GetObject().SetActive(seen);
    co_await Pause(kBlinkTime, Pause::Clock::Real);
  }
}
