#pragma once

#include <string>
#include <vector>

#include "engine/scene/Event.h"
#include "engine/ui/touch/Pointer.h"
#include "protocol/board/BoardAnimations.h"
#include "protocol/board/CardAssist.h"
#include "ui/kit/effects/EffectSlot.h"

class CardManager;
class DataSubject;
class Graphic;
class Image;
class Text;
struct HidePercentageOverlayCommand;
struct SetCardSlotsSelectableCommand;
struct ShowPercentageOverlayCommand;

/// Where a slot is, whatever its id.
struct CardSlotIdentifiers {
  CardLocationType location_type = CardLocationType::InDraftPlayer0;
  TrackLevelType location_index = TrackLevelBasement;
  int32_t track_id = 0;

  bool operator==(const CardSlotIdentifiers&) const = default;
};

/// One place where a card can lie: a room of the house, or a place in a hand, a draft or a deck. A
/// room also takes dropped cards and taps, and shows its chance, whose friend lives there, what a
/// dragged card would do to it, and the light of the night.
///
/// All other slots need nothing but a node "ParentForCard": `Match/Board/Slot`.
class CardSlot : public Component, public DropHandler, public HoverHandler, public ClickHandler {
 public:
  /// What a dragged card would aim at, as a set of bits.
  enum eVisualTargetingFlags : uint32_t {
    NoTarget = 0,
    SingularTarget = 2,
    TopLeftValidLocation = 4,
    TopRightValidLocation = 8,
    BottomLeftValidLocation = 16,
    BottomRightValidLocation = 32,
    RowTarget = 64,
    ColTarget = 128,
  };
  enum class eVisualPlayableFlags { None = 0, ValidTarget = 2, InvalidTarget = 4 };

  void Enabled() override;
  void Disabled() override;

  /// The server's word on this slot; it may come again at any time.
  void NetworkInjectData(const CardSlotData& data);
  bool HasData() const { return _hasData; }
  const CardSlotData& GetCardSlotData() const { return _cardSlotData; }
  const CardSlotIdentifiers& GetCardSlotIdentifiers() const { return uniqueIdentifiers; }
  static CardSlotIdentifiers GetUniqueIdentifiersFromCardSlotData(const CardSlotData& data);
  /// In the house, and not on the Business line.
  bool IsRoom() const;
  bool IsAmong(const std::vector<Ref<CardSlot>>& slots) const;
  /// After each `NetworkInjectData`: for what stands in a room and shows its chance.
  Event<const CardSlotData&> injected;

  /// Cards lie in it and fill it.
  Ref<Rect> parentForCard;
  /// Words rise from here, clear of the face of who lives there.
  Ref<Object> statusAnchor = MayBeMissing;
  /// Effects that play behind the room's friend go here.
  Object& LowerEffectRoot() const;

  // The night.

  void PlayCardSlotAnimation(AnimCardSlot animation, Seconds duration);
  void AnimateEnergizeOn(Seconds duration);
  void AnimateEnergizeSuspended(Seconds duration);
  void AnimateEnergizeOff();
  /// The column's roll has landed here, or has missed.
  void AnimateShowRoll(bool energized);
  bool Energized() const;

  // What abilities have done to tonight's roll.

  void AnimateFrozenOn();
  void AnimateFrozenOff();
  void AnimateFinancialTargetOn();
  void AnimateFinancialTargetOff();

  // The owner's colour behind a friend.

  void AnimateCardEntered(Color ownerColor);
  void AnimateCardLeft();

  // The room's chance as a number.

  void ShowFriendProbabilityText();
  void HideProbabilityText();

  // While a card is dragged, as the `CardManager` says.

  void EnterAssistMode();
  void ExitAssistMode();
  void UpdateTargetedAreaVisualEffectFlags(uint32_t flags);
  void UpdatePlayableAreaVisualEffectFlags(eVisualPlayableFlags flags);
  void UpdatePlayableAreaVisuals(CardClass sourceClass = CardClassNil);
  /// Lights what the finger is over already.
  void DoInitialAssistModeVisualUpdate();
  void ClearSlotOverlay();
  void UpdateCardAffectedVisuals(bool positive);
  void ResetCardAffectVisual();

  uint32_t VisualTargetingFlags = NoTarget;
  eVisualPlayableFlags VisualPlayableFlags = eVisualPlayableFlags::None;
  /// What the dragged card would do to other slots from here.
  std::vector<CardSlotEffectInfo> AffectedSlots;
  /// The server has asked for a slot, and this one is among the answers.
  bool Selectable = false;

  void OnDrop(PointerEvent& event) override;
  void OnPointerEnter(PointerEvent& event) override;
  void OnPointerExit(PointerEvent& event) override;
  void OnPointerClick(PointerEvent& event) override;

 private:
  /// A room whose template has all that a room shows.
  bool HasLook() const { return IsRoom() && _select; }
  bool HasChance() const;
  void UpdateUi();
  void OnSetCardSlotSelectableCommand(const SetCardSlotsSelectableCommand& command);
  void OnShowPercentages(const ShowPercentageOverlayCommand&) { ShowFriendProbabilityText(); }
  void OnHidePercentages(const HidePercentageOverlayCommand&) { HideProbabilityText(); }

  void UpdateTargetedAreaVisuals();
  void UpdateSlotBorders();
  void UpdateRowColTargets();
  /// The slots of the row or column through this one that the dragged card aims at.
  std::vector<CardSlot*> TargetedLine() const;
  /// So many slots wide and high, from this one's lower left.
  void ShowBorder(Vec2 span = {1, 1});
  void HideAllBorders();

  Image& ShowOutline(float alpha);
  void SetEnergized(bool energized);

  // Set in the template. What a room shows only at times is switched off there.
  CardSlotIdentifiers uniqueIdentifiers;  // the house's slots have theirs from the start
  Ref<Image> _imageEnergizedOutline = MayBeMissing;
  Ref<Graphic> _imageEnergizedOutlineAndInterior = MayBeMissing;
  Ref<Text> _textProbabilityFriend = MayBeMissing;
  Ref<Graphic> _probabilityBacking = MayBeMissing;
  Color _probabilityBackingColor;
  Color _probabilityBackingEnergizingColor;
  Ref<Graphic> probabilityOverlay = MayBeMissing;
  Ref<Graphic> _imageOwnerBackground = MayBeMissing;
  Ref<Object> _lowerEffects = MayBeMissing;
  Ref<Object> _upperEffects = MayBeMissing;
  Ref<Object> _buffed = MayBeMissing;
  Ref<Object> _hit = MayBeMissing;
  Ref<Rect> _select = MayBeMissing;
  Vec2 _lineSpan{4.1f, 4.3f};  // of a row in slots' widths, of a column in their heights
  Ref<Graphic> slotHoverArea = MayBeMissing;
  Ref<Object> darkenLayer = MayBeMissing;
  Ref<Object> _shade = MayBeMissing;  // the dark of that layer
  Ref<Object> lightenLayer = MayBeMissing;
  Ref<DataSubject> dataSubject = MayBeMissing;

  Ref<CardManager> _cards;
  CardSlotData _cardSlotData;
  bool _hasData = false;
  bool pointerHasEntered = false;
  EffectSlot _frozen;
  EffectSlot _financialTarget;
  EffectSlot _moveHighlight;

  BOOST_DESCRIBE_CLASS(CardSlot, (Component), (parentForCard, statusAnchor), (),
                       (uniqueIdentifiers, _imageEnergizedOutline,
                        _imageEnergizedOutlineAndInterior, _textProbabilityFriend,
                        _probabilityBacking, _probabilityBackingColor,
                        _probabilityBackingEnergizingColor, probabilityOverlay,
                        _imageOwnerBackground, _lowerEffects, _upperEffects, _buffed, _hit, _select,
                        _lineSpan, slotHoverArea, darkenLayer, _shade, lightenLayer, dataSubject))
};
