#pragma once

#include "engine/scene/Component.h"
#include "protocol/collection/DeckModel.h"

class Animator;
class Filter;
class Text;

/// The star of a deck: full for a favourite.
class FavoriteButton : public Component {
 public:
  void Set(bool state);
  /// The player has tapped it. The deck service counts it at once, and takes it back if it fails.
  void Flip(DeckModel deck);

 private:
  Ref<Object> _imageOn, _imageOff;

  BOOST_DESCRIBE_CLASS(FavoriteButton, (Component), (), (), (_imageOn, _imageOff))
};

/// Narrows the list of decks down to the favourites.
class FavoriteFilterButton : public Component {
 public:
  bool State() const { return _state; }
  void Set(bool state, Filter& filter);

 private:
  // Set in the template.
  std::vector<Ref<Object>> _styleOn, _styleOff;

  bool _state = false;

  BOOST_DESCRIBE_CLASS(FavoriteFilterButton, (Component), (), (), (_styleOn, _styleOff))
};

/// Leads from the list of decks into the builder, and back. For a ready-made deck, or none, it
/// looks as if it were off, yet it can be tapped, to learn why.
class EditDeckButton : public Component {
 public:
  /// With `Edit` the list is shown, with `Preview` the builder.
  enum class State { Edit, Preview };

  void SetState(State state, const DeckModel& deck);
  State ButtonState() const { return _state; }

 private:
  // Set in the template.
  Ref<Animator> _animator;
  Ref<Text> _buttonLabel;

  State _state = State::Edit;

  BOOST_DESCRIBE_CLASS(EditDeckButton, (Component), (), (), (_animator, _buttonLabel))
};
