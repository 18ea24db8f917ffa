#pragma once

#include <string>
#include <vector>

#include "engine/ui/controls/Control.h"
#include "engine/ui/touch/Pointers.h"

class Text;

/// A field that the player types into. A tap opens it for editing and brings up the phone's
/// keyboard; while it is open a tap places the caret and a drag selects. Editing ends with a touch
/// elsewhere, when the player leaves the app, with Enter, which submits (in fields of one line), or
/// with Escape, which takes back what was typed. A finger that rests on it is offered to paste what
/// was copied.
class InputField : public Control, public ClickHandler, public DragHandler, public KeyHandler {
 public:
  /// What can be typed. In a code wide letters become narrow ones.
  enum class Kind { Any, Code, Integer, Decimal };

  /// What is in it, as it was typed: `<b>` is three characters.
  const std::string& GetText() const { return _text; }
  /// Tells nobody when it is so already. A text from code is only cut to the limit.
  void SetText(std::string_view text);
  void SetTextSilently(std::string_view text);
  void SetKind(Kind kind) { _kind = kind; }
  /// In characters; 0 is none.
  void SetLimit(int characters);

  Event<const std::string&> changed;
  Event<const std::string&> submitted;
  Event<const std::string&> editEnded;
  Event<> editBegan;

  bool IsEditing() const { return _editing; }
  void BeginEditing();
  void EndEditing();

  /// Byte positions in the text; without a selection both are the caret.
  size_t SelectionBegin() const { return std::min(_anchor, _caretAt); }
  size_t SelectionEnd() const { return std::max(_anchor, _caretAt); }
  void Select(size_t from, size_t to);
  void SelectAll() { Select(0, _text.size()); }
  /// What was copied, here or in another app.
  void Paste();

  void OnPointerDown(PointerEvent& event) override;
  void OnPointerUp(PointerEvent& event) override;
  void OnPointerClick(PointerEvent& event) override;
  void OnBeginDrag(PointerEvent& event) override;
  void OnDrag(PointerEvent& event) override;
  void OnText(const std::string& text) override;
  bool OnKey(const KeyPress& key) override;
  void OnFocusLost() override;
  void Enabled() override;
  void Disabled() override;
  void Paused(bool paused) override;
  void RectChanged() override;

 private:
  /// The whole text is seen.
  bool Fits() const;
  size_t PositionAt(const PointerEvent& event) const;
  /// What of a typed text this field takes at the selection.
  std::string Accepted(std::string_view typed) const;
  void Replace(size_t from, size_t to, std::string_view with);
  void Erase(size_t to);
  void MoveCaret(size_t to, bool selects);
  bool OnShortcut(char letter);
  size_t LineAbove(int lines) const;
  void CopySelection() const;
  Task OfferPaste();
  void HidePaste();
  void Show();
  void ShowSelection();
  void KeepCaretInView();
  Task Blink();

  std::string _text;
  Ref<Text> _display;
  // Seen while the field is empty.
  Ref<Object> _placeholder = MayBeMissing;
  Ref<Rect> _caret = MayBeMissing;
  // Behind the selected letters; further lines get copies.
  Ref<Rect> _selection = MayBeMissing;
  // A button that calls `Paste`, seen once a finger has rested on the field.
  Ref<Object> _paste = MayBeMissing;
  Kind _kind = Kind::Any;
  bool _multiLine = false;
  int _limit = 0;

  bool _editing = false;
  std::string _textBefore;
  Seconds _openedAt = 0;
  size_t _anchor = 0;
  size_t _caretAt = 0;
  Vec2 _rest;   // of the display
  Vec2 _shift;  // by which it was moved to show the caret
  std::vector<Ref<Rect>> _selectionLines;
  TaskHandle _blinking;
  TaskHandle _resting;  // of a finger on the field

  BOOST_DESCRIBE_NESTED_ENUM(Kind, Any, Code, Integer, Decimal)
  BOOST_DESCRIBE_CLASS(InputField, (Control),
                       (changed, submitted, editEnded, editBegan, SetText, SetKind, SetLimit,
                        BeginEditing, EndEditing, Paste),
                       (),
                       (_text, _display, _placeholder, _caret, _selection, _paste, _kind,
                        _multiLine, _limit))
};
