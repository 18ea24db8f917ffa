#pragma once

#include "core/scenes/CoversMenu.h"
#include "protocol/collection/DeckModel.h"
#include "ui/screens/WidgetOwner.h"

class BusyGroup;
class Button;
class CardDataSubject;
class DeckFunctionsGraph;
class DeckPreviewerWidgetEventManager;
class DeckTeamCosmeticsBanner;
class FavoriteButton;
class Grid;
class Image;
class Text;
struct EquipDeckCosmetic;
struct UnequipDeckCosmetic;

/// One deck at a glance: its team, superpowers, cards and figures, and what the player can do with
/// it. It closes when any deck has been selected or deleted.
class ShowCardsScreen : public WidgetOwner, public ICoversMenu {
 public:
  /// It shows what becomes of the deck. `isPreview`: without the buttons, as on a profile, and with
  /// its player's name.
  void Initialize(const DeckModel& deck, bool isPreview);
  /// "Momo's Deck", for a preview.
  void InitializeDeckName(const std::string& playerName);
  const DeckModel& ShownDeck() const { return _deckModel; }
  /// A skin that the player chooses for one of its cards is the deck's own. In one that he can't
  /// change, such as another player's, it counts everywhere, and this gives none.
  DeckModel DeckToDress() const;

  void OnSelect();
  void OnEdit();
  void OnDuplicate();
  void OnDelete();
  void OnTest();
  void OnClose();
  void Close() override { OnClose(); }
  void OnClickBrandBanner();
  void OnClickFavorite();

  void Created() override;

 private:
  void ShowLatest();
  void ShowDeck();
  void ShowCards();
  void LeaveRoomForLocks();
  void ShowSuperpowers();
  void InitializeButtons();
  bool HasUnactivatedCards() const;
  void OnDeckCosmeticChanged(const EquipDeckCosmetic& event);
  void OnDeckCosmeticRemoved(const UnequipDeckCosmetic& event);

  // Set in the template.
  Ref<BusyGroup> _buttons;
  Ref<Button> _buttonConfirm, _buttonEdit, _buttonDuplicate, _buttonDelete, _buttonTest;
  Ref<Grid> _cardsParent;
  /// Between rows; cards that the player lacks need more, for their lock.
  float _rowGap = 17, _rowGapWithLocks = 25;
  Template<CardDataSubject> _cardTemplate, _superpowerTemplate;
  std::vector<Ref<Rect>> _superpowerRoots;
  Ref<Image> _superpowerBanner;
  Ref<DeckFunctionsGraph> _functionsGraph;
  Ref<DeckPreviewerWidgetEventManager> _eventManager;
  Ref<DeckTeamCosmeticsBanner> _cosmeticBannerView;
  Ref<Text> _deckNameText;
  Ref<Object> _brandBanner;
  Ref<FavoriteButton> _favoriteButton;

  DeckModel _deckModel;
  bool _isPreview = false;

  BOOST_DESCRIBE_CLASS(ShowCardsScreen, (WidgetOwner),
                       (OnSelect, OnEdit, OnDuplicate, OnDelete, OnTest, OnClose,
                        OnClickBrandBanner, OnClickFavorite),
                       (),
                       (_buttons, _buttonConfirm, _buttonEdit, _buttonDuplicate, _buttonDelete,
                        _buttonTest, _cardsParent, _rowGap, _rowGapWithLocks, _cardTemplate,
                        _superpowerTemplate, _superpowerRoots, _superpowerBanner, _functionsGraph,
                        _eventManager, _cosmeticBannerView, _deckNameText, _brandBanner,
                        _favoriteButton))
};
