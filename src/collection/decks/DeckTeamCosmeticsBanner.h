#pragma once

#include "engine/ui/LayoutGroup.h"
#include "protocol/collection/DeckModel.h"
#include "ui/binding/PictureLoad.h"
#include "ui/screens/WidgetOwner.h"

class CardViewBoard;
class Image;
struct CardCosmeticDbRecord;
struct WardrobeCosmeticChangedEvent;

/// A deck's team photograph: its pro, and its friends alive in rows, the tallest at the back, each
/// in the skin that it wears in this deck. Those who stay in the deck stay in the picture; those
/// who are new, or have changed, land.
class DeckTeamCosmeticsBanner : public WidgetOwner {
 public:
  /// The row of each of this many friends, counted from the back.
  static std::vector<int> RowsOf(int friends);

  /// The same deck again changes nothing. While it is off, the friends wait until it is on.
  void UpdateDeck(const DeckModel& deck);
  void OnSelectProfessional(int32_t proId);
  /// Grey, with nobody as the pro.
  void Reset();
  /// One of the player's, even a ready-made one.
  bool IsOwnDeck() const;

  void Created() override;
  void Enabled() override;
  void Disabled() override;

 private:
  void UpdateColors(Color materialColor1, Color materialColor2, Color border, Color background,
                    Color shadow);
  void StartRefresh();
  Task Refresh();
  std::vector<Ref<CardViewBoard>> CastFriends();
  void Arrange(std::vector<Ref<CardViewBoard>> friends);
  CardViewBoard* ViewOf(int32_t cardId);
  CardCosmeticDbRecord SkinOf(int32_t cardId) const;
  void OnSkinsChanged();
  void OnWardrobeChanged(const WardrobeCosmeticChangedEvent& event);

  // Set in the template.
  Ref<Image> _professionalImage, _professionalBackground, _professionalBorder;
  std::string _defaultProfessionalSprite = "Static/MissingCharacterSprite";
  Ref<Image> _friendsBG, _friendsGround;
  Template<CardViewBoard> _cardBoardViewTemplate;
  std::vector<Ref<Row>> _friendRows;  // from the back
  Ref<Rect> _boardviewLoadingZone;
  int _centerRowOffsetMultiplier = 1;
  bool _resetProPortraitOnDisable = false;

  DeckModel _cachedDeck;
  std::vector<Padding> _rowPadding;  // as the template has it
  PictureLoad _portrait;
  Color _shadowColor;  // of its friends
  TaskHandle _refresh;
  bool _refreshOnEnable = false;  // the friends aren't those of the deck yet

  BOOST_DESCRIBE_CLASS(DeckTeamCosmeticsBanner, (WidgetOwner), (), (),
                       (_professionalImage, _professionalBackground, _professionalBorder,
                        _defaultProfessionalSprite, _friendsBG, _friendsGround,
                        _cardBoardViewTemplate, _friendRows, _boardviewLoadingZone,
                        _centerRowOffsetMultiplier, _resetProPortraitOnDisable))
};

/// Marks the part of a deck's screen in which a card's skin is chosen.
class StyleSelectSection : public Component {
 public:
  Ref<Image> Separator = MayBeMissing;
  Ref<Rect> Content;

  BOOST_DESCRIBE_CLASS(StyleSelectSection, (Component), (Separator, Content), (), ())
};

/// Puts a skin on a card in this copy of a deck, instead of any other, and reports the choice.
void WearInDeck(const Component& context, DeckModel& deck, const DeckCosmetic& cosmetic);
