#pragma once

#include <string>
#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/ui/controls/Control.h"

class Image;
class ScrollView;
class Text;

/// One row of a dropdown's list.
class DropdownItem : public Component {
 public:
  Ref<Text> text = MayBeMissing;
  Ref<Image> picture = MayBeMissing;
  Ref<Button> button;
  /// Seen on the row that is chosen.
  Ref<Object> mark = MayBeMissing;

 private:
  BOOST_DESCRIBE_CLASS(DropdownItem, (Component), (text, picture, button, mark), (), ())
};

/// On a dropdown's list that folds up: `closed` begins that, and `Dropdown.RemoveList` ends it.
class DropdownList : public Component {
 public:
  Event<> closed;

 private:
  BOOST_DESCRIBE_CLASS(DropdownList, (Component), (closed), (), ())
};

/// Shows one of several options, and all of them in a list when it is tapped. The list is a copy of
/// a part that the template keeps switched off: it exists only while it is open, in front of
/// its whole screen but behind later ones, and a touch beside it closes it. It opens where there is
/// room for it; one that is longer than that scrolls, if it has a `ScrollView`.
class Dropdown : public Control, public ClickHandler {
 public:
  struct Option {
    std::string text;
    Sprite picture;
  };

  const std::vector<Option>& Options() const { return _options; }
  /// Tells nobody; the value stays as long as there is such an option.
  void SetOptions(std::vector<Option> options);
  void SetOptions(const std::vector<std::string>& texts);

  /// The index of the chosen option.
  int Value() const { return _value; }
  /// What is too small or too large is the first or the last one. Tells nobody when it is so
  /// already.
  void SetValue(int value);
  void SetValueSilently(int value);
  Event<int> changed;

  bool IsOpen() const { return bool(_open); }
  void Open();
  void Close();
  /// Takes away what `Close` has left to fold up.
  void RemoveList();

  void OnPointerClick(PointerEvent& event) override;
  void Enabled() override;
  void Disabled() override;

 private:
  void ShowValue();
  void KeepOnScreen(Rect& list, ScrollView* rows) const;

  std::vector<Option> _options;
  int _value = 0;
  Ref<Text> _caption = MayBeMissing;
  Ref<Image> _captionPicture = MayBeMissing;
  /// With one `DropdownItem` in it.
  Ref<Object> _list;

  Ref<Object> _open;
  Ref<Object> _closing;

  BOOST_DESCRIBE_CLASS(Dropdown, (Control), (changed, SetValue, Open, Close, RemoveList), (),
                       (_options, _value, _caption, _captionPicture, _list))
};
