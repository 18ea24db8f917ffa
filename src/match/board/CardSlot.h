#pragma once

#include <string>
#include <vector>

#include "engine/scene/Event.h"
#include "engine/ui/touch/Pointer.h"
#include "protocol/board/BoardAnimations.h"
#include "protocol/board/CardAssist.h"

class CardManager;
class CardSlot;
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

/// The slot has got its first card, which may still be on its way there, or has lost its last.
struct CardSlotTaken {
  CardSlot& Slot;
  bool Taken;
};

/// One place where a card can lie: in a hand, a draft, a deck or the house. It needs nothing but a
/// node "ParentForCard" and shows nothing itself: `Match/Board/Slot`. A room of the house is a
/// `RoomSlot`, which draws all that is said here of light, chances and dragged cards.
class CardSlot : public Component, public DropHandler, public ClickHandler {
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

  /// `CardMatchController` says when one more card belongs here (1), or one fewer (-1).
  void CountCard(int change);
  /// Cards lie in it and fill it.
  Ref<Rect> parentForCard;
  /// The server has asked for a slot, and this one is among the answers.
  bool Selectable = false;

  void OnDrop(PointerEvent& event) override;
  void OnPointerClick(PointerEvent& event) override;

  /// Words rise from here, clear of the face of whoever lives there.
  virtual Object& StatusAnchor() const { return GetObject(); }
  /// Effects that play behind the room's friend go here.
  virtual Object& LowerEffectRoot() const { return GetObject(); }

  // The night.

  void PlayCardSlotAnimation(AnimCardSlot animation, Seconds duration);
  virtual void AnimateEnergizeOn(Seconds) {}
  virtual void AnimateEnergizeSuspended(Seconds) {}
  virtual void AnimateEnergizeOff() {}
  /// The column's roll has landed here, or has missed.
  virtual void AnimateShowRoll(bool) {}
  virtual bool Energized() const { return false; }

  // What abilities have done to tonight's roll.

  virtual void AnimateFrozenOn() {}
  virtual void AnimateFrozenOff() {}
  virtual void AnimateFinancialTargetOn() {}
  virtual void AnimateFinancialTargetOff() {}

  // The owner's colour behind a friend.

  virtual void AnimateCardEntered(Color) {}
  virtual void AnimateCardLeft() {}

  // The room's chance as a number.

  virtual void ShowFriendProbabilityText() {}
  virtual void HideProbabilityText() {}

  // While a card is dragged, as the `CardManager` says.

  void EnterAssistMode();
  void ExitAssistMode();
  void UpdateTargetedAreaVisualEffectFlags(uint32_t flags);
  void UpdatePlayableAreaVisualEffectFlags(eVisualPlayableFlags flags);
  virtual void UpdatePlayableAreaVisuals(CardClass = CardClassNil) {}
  /// Lights what the finger is over already.
  virtual void DoInitialAssistModeVisualUpdate() {}
  virtual void HideAllBorders() {}
  virtual void ClearSlotOverlay() {}
  virtual void UpdateCardAffectedVisuals(bool) {}
  virtual void ResetCardAffectVisual() {}

  uint32_t VisualTargetingFlags = NoTarget;
  eVisualPlayableFlags VisualPlayableFlags = eVisualPlayableFlags::None;
  /// What the dragged card would do to other slots from here.
  std::vector<CardSlotEffectInfo> AffectedSlots;

 protected:
  /// Shows what the server has just said.
  virtual void UpdateUi() {}

  Ref<CardManager> _cards;

 private:
  void OnSetCardSlotSelectableCommand(const SetCardSlotsSelectableCommand& command);
  void OnShowPercentages(const ShowPercentageOverlayCommand&) { ShowFriendProbabilityText(); }
  void OnHidePercentages(const HidePercentageOverlayCommand&) { HideProbabilityText(); }

  // Set in the template.
  CardSlotIdentifiers uniqueIdentifiers;  // the house's slots have theirs from the start

  CardSlotData _cardSlotData;
  bool _hasData = false;
  int _cardCount = 0;

  BOOST_DESCRIBE_CLASS(CardSlot, (Component), (parentForCard), (), (uniqueIdentifiers))
};
