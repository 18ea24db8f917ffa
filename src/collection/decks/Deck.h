#pragma once

#include "protocol/collection/DeckModel.h"
#include "ui/binding/PictureLoad.h"
#include "ui/screens/WidgetOwner.h"

class Button;
class CardDataSubject;
class DeckFunctionsGraph;
class FavoriteButton;
class GroupFade;
class Image;
class InputField;
class Text;
struct ProfessionalDbRecord;

/// The banner of a deck: its pro on the class's colour, the superpowers, the ratings, its name and
/// its star. The selected deck has a rim; a ready-made one has the brand's tag, or a lock with the
/// level that opens it. A template takes the parts that it has room for: `Collection/Decks/Banner`
/// has them all.
class Deck : public WidgetOwner {
 public:
  /// The colour of its class; grey where the deck has no pro yet.
  static Color ColorBehind(const ProfessionalDbRecord& pro);

  /// Replaces the whole look.
  void NetworkInjectData(const DeckModel& deck);
  const DeckModel& GetDeckData() const { return _deckModel; }
  /// As a button it opens the deck's preview.
  void InitializeAsButton(bool isButton, bool showFavoriteButton);

  void OnClick();
  void OnClickFavorite();

  void Enabled() override;

 private:
  bool IsLocked() const { return _deckModel.DeckType == DeckType::Pro && !_deckModel.Unlocked; }
  void ShowName();
  void ShowWhetherCurrent();
  void ToggleCurrentDeck(bool isCurrent);
  void LoadProfessionalImageAsync();
  void SetSuperpowers();
  void ShowKind();

  // Set in the template.
  Ref<InputField> _deckNameInputField = MayBeMissing;
  Ref<Text> _deckNameStatic = MayBeMissing;
  Ref<DeckFunctionsGraph> _functionsGraph;
  Ref<Rect> _superpowerParent;
  Template<CardDataSubject> _superpowerTemplate;
  Ref<FavoriteButton> _favoriteButton;
  Ref<Button> _button = MayBeMissing;
  // The portrait: all of these, or none.
  Ref<Image> _professionalImage = MayBeMissing, _professionalShadow = MayBeMissing,
             _professionalBackground = MayBeMissing, _superpowerBacking = MayBeMissing;
  std::string _defaultProfessionalSprite = "Static/MissingCharacterSprite";
  bool _useLargeProPortrait = false;
  // The selected deck's marks, likewise.
  Ref<Rect> _selectedBacking = MayBeMissing;
  Ref<GroupFade> _selectedTag = MayBeMissing;
  Ref<Image> _selectedFrame = MayBeMissing;
  // What tells the kinds of decks apart, likewise.
  Ref<Object> _deckIncompleteRoot = MayBeMissing, _brandBanner = MayBeMissing,
              _lockedScreen = MayBeMissing;
  Ref<Text> _lockedText = MayBeMissing;
  Ref<Image> _lockedClassPattern = MayBeMissing, _lockedProIcon = MayBeMissing,
             _outline = MayBeMissing;
  Color _lockedOutlineColor;
  /// What it asks for in a column, when it has a `LayoutElement`.
  float _selectedHeight = 125, _defaultHeight = 85;

  DeckModel _deckModel;
  bool _showsFavoriteButton = true;
  std::optional<bool> _isCurrent;  // none: there is nothing to move from
  PictureLoad _portrait, _portraitShadow, _pattern, _proIcon;

  BOOST_DESCRIBE_CLASS(Deck, (WidgetOwner), (OnClick, OnClickFavorite), (),
                       (_deckNameInputField, _deckNameStatic, _functionsGraph, _superpowerParent,
                        _superpowerTemplate, _favoriteButton, _button, _professionalImage,
                        _professionalShadow, _professionalBackground, _superpowerBacking,
                        _defaultProfessionalSprite, _useLargeProPortrait, _selectedBacking,
                        _selectedTag, _selectedFrame, _deckIncompleteRoot, _brandBanner,
                        _lockedScreen, _lockedText, _lockedClassPattern, _lockedProIcon, _outline,
                        _lockedOutlineColor, _selectedHeight, _defaultHeight))
};
