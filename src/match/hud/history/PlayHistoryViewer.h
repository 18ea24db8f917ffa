#pragma once

#include "engine/motion/Tween.h"
#include "ui/screens/WidgetOwner.h"

class CardDataSubject;
class GroupFade;
class PlayHistoryCardSlot;
class PlayHistoryPassedTurn;
class PlayHistoryRoundFlag;
class ScrollView;
class Text;
struct RecordLastCardPlayedCommand;
struct SetPlayerHasPassedTheirTurnCommand;
struct SetRoundNumCommand;

/// The strip of all that has been played: a tile for each card and each pass, a flag for each
/// round, the newest at the right. The current round's flag stays in sight. A tap on a card shows
/// where it went, a long press what it does.
class PlayHistoryViewer : public WidgetOwner {
 public:
  void Enabled() override;

  /// Shows a flag at the strip's end while the current round's own is scrolled out of sight there.
  void UpdateCurrentRoundFlag();

 private:
  void OnRound(const SetRoundNumCommand& command);
  void OnCardPlayed(const RecordLastCardPlayedCommand& command);
  void OnPassed(const SetPlayerHasPassedTheirTurnCommand& command);
  /// A copy of the model, at the strip's end. It comes into view, unless the player has scrolled
  /// back to read; that lasts until the next round.
  Object& Append(Object& model);
  void ShowNewest();
  /// Out of sight at the strip's end.
  bool IsBeyond(const Rect& entry) const;

  // Models in the strip, switched off.
  Ref<PlayHistoryCardSlot> _cardSlotTemplate;
  Ref<PlayHistoryPassedTurn> _passedTemplate;
  Ref<Object> _flagAnchorTemplate;
  Ref<Object> _flags;  // over the strip
  Ref<Object> _slotHighlightsRect;
  Ref<ScrollView> _scrollRect;
  Template<CardDataSubject> _friendTemplate, _powerTemplate, _superPowerTemplate;
  Ref<Rect> _overflowPoint;
  Ref<GroupFade> _currentRoundGroup;
  Ref<Text> _currentRoundText;

  Ref<Rect> _newest;
  Ref<Rect> _currentFlagAnchor;
  Ref<PlayHistoryRoundFlag> _currentFlag;
  int _currentRound = -1;
  Tween _scrolling;

  BOOST_DESCRIBE_CLASS(PlayHistoryViewer, (WidgetOwner), (UpdateCurrentRoundFlag), (),
                       (_cardSlotTemplate, _passedTemplate, _flagAnchorTemplate, _flags,
                        _slotHighlightsRect, _scrollRect, _friendTemplate, _powerTemplate,
                        _superPowerTemplate, _overflowPoint, _currentRoundGroup, _currentRoundText))
};
