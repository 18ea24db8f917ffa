#pragma once

#include <memory>

#include "match/board/CardSlot.h"
#include "ui/kit/effects/EffectSlot.h"

class DataSubject;
class Graphic;
class Image;
class Text;

/// A room of the house: a slot that shows its chance, whose friend lives there, what a dragged card
/// would do to it, and the light of the night.
class RoomSlot : public CardSlot, public HoverHandler {
 public:
  Object& StatusAnchor() const override { return *_statusAnchor; }
  Object& LowerEffectRoot() const override { return *_lowerEffects; }

  void AnimateEnergizeOn(Seconds duration) override;
  void AnimateEnergizeSuspended(Seconds duration) override;
  void AnimateEnergizeOff() override;
  void AnimateShowRoll(bool energized) override;
  bool Energized() const override;

  void AnimateFrozenOn() override;
  void AnimateFrozenOff() override;
  void AnimateFinancialTargetOn() override;
  void AnimateFinancialTargetOff() override;

  void AnimateCardEntered(Color ownerColor) override;
  void AnimateCardLeft() override;

  void ShowFriendProbabilityText() override;
  void HideProbabilityText() override;

  void UpdatePlayableAreaVisuals(CardClass sourceClass = CardClassNil) override;
  void DoInitialAssistModeVisualUpdate() override;
  void HideAllBorders() override;
  void ClearSlotOverlay() override;
  void UpdateCardAffectedVisuals(bool positive) override;
  void ResetCardAffectVisual() override;

  void OnPointerEnter(PointerEvent& event) override;
  void OnPointerExit(PointerEvent& event) override;

 private:
  void UpdateUi() override;
  bool HasChance() const;

  /// While a finger carries a card, others may rest here and mean nothing.
  bool IsAimedAtBy(const PointerEvent& finger) const;
  /// What the dragged card would do from here.
  void ShowAim();
  void UpdateTargetedAreaVisuals();
  void UpdateSlotBorders();
  void UpdateRowColTargets();
  /// The rooms of the row or column through this one that the dragged card aims at.
  std::vector<RoomSlot*> TargetedLine() const;
  /// This many rooms wide and high, from this one's lower left.
  void ShowBorder(Vec2 span = {1, 1});

  Image& ShowOutline(float alpha);
  void SetEnergized(bool energized);

  // Set in the template. What a room shows only at times is switched off there.
  Ref<Object> _statusAnchor;
  Ref<Image> _imageEnergizedOutline;
  Ref<Graphic> _imageEnergizedOutlineAndInterior;
  Ref<Text> _textProbabilityFriend;
  Ref<Graphic> _probabilityBacking = MayBeMissing;
  Color _probabilityBackingColor;
  Color _probabilityBackingEnergizingColor;
  Ref<Graphic> probabilityOverlay;
  Ref<Graphic> _imageOwnerBackground;
  Ref<Object> _lowerEffects;
  Ref<Object> _upperEffects;
  Ref<Object> _buffed;
  Ref<Object> _hit;
  Ref<Rect> _select;
  Vec2 _lineSpan{4.1f, 4.3f};  // of a row in rooms' widths, of a column in their heights
  Ref<Graphic> slotHoverArea;
  Ref<Object> darkenLayer;
  Ref<Object> _shade;  // the dark of that layer
  Ref<Object> lightenLayer;
  Ref<DataSubject> dataSubject;

  std::shared_ptr<PointerEvent> _finger;  // that aims at it
  EffectSlot _frozen;
  EffectSlot _financialTarget;
  EffectSlot _moveHighlight;

  BOOST_DESCRIBE_CLASS(RoomSlot, (CardSlot), (), (),
                       (_statusAnchor, _imageEnergizedOutline, _imageEnergizedOutlineAndInterior,
                        _textProbabilityFriend, _probabilityBacking, _probabilityBackingColor,
                        _probabilityBackingEnergizingColor, probabilityOverlay,
                        _imageOwnerBackground, _lowerEffects, _upperEffects, _buffed, _hit, _select,
                        _lineSpan, slotHoverArea, darkenLayer, _shade, lightenLayer, dataSubject))
};
