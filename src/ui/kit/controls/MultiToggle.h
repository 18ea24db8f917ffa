#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"

class Button;
class GroupFade;
class Text;

/// One of the choices of a `MultiToggle`.
class MultiToggleButton : public Component {
 public:
  void Initialize(std::function<void()> onClick);
  /// It grows a little, and its "on" look fades in.
  void SetToggle(bool on);
  bool IsOn() const { return _on; }

 private:
  Ref<Button> _button;
  Ref<Text> _text = MayBeMissing;
  Ref<GroupFade> _onGroup = MayBeMissing;
  // Text styles, for their outline and shadow.
  std::string _onMaterial;
  std::string _offMaterial;
  Color _onColor{1, 1, 1};
  Color _offColor{0, 0, 0};

  bool _on = false;

  BOOST_DESCRIBE_CLASS(MultiToggleButton, (Component), (SetToggle), (),
                       (_button, _text, _onGroup, _onMaterial, _offMaterial, _onColor, _offColor))
};

/// A row of buttons of which the player chooses one:
///
///     _difficulty->Setup(0, [this](int index) { ChooseDifficulty(index); });
class MultiToggle : public Component {
 public:
  void Created() override;

  /// The callback gets the index of each button that is tapped, even when it is on already.
  void Setup(int selectedIndex, std::function<void(int)> onSelected);
  /// Switches one button and leaves the others. The index is remembered whether there is such a
  /// button or not.
  void SetIndex(int index, bool on);
  int SelectedIndex() const { return _selectedIndex; }
  /// Null if there is no such button.
  MultiToggleButton* Selected() const;
  void ButtonClicked(const MultiToggleButton& clickedButton);

 private:
  std::vector<Ref<MultiToggleButton>> _buttons;

  int _selectedIndex = 0;
  std::function<void(int)> _onSelected;

  BOOST_DESCRIBE_CLASS(MultiToggle, (Component), (), (), (_buttons))
};
