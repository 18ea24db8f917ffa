#pragma once

#include <functional>
#include <optional>

#include "protocol/board/BoardAnimations.h"
#include "tutorial/routines/PayloadBase.h"

class CardDataSubject;
class CardManager;

/// What a script can wait for in a match, besides its own cues and the turn (`MatchPayload`).
/// Today's lessons need none of it: the server says when each of them is due.
class MatchWaits : public PayloadBase {
 public:
  using Card = Ref<CardDataSubject>;

  /// Until the player holds the card, so that it is shown large.
  Task AwaitTooltip(Card inCard, std::function<void()> inOnOpened, bool inAwaitClosing,
                    SpeechBubbleCommand* inPersistentMessage);
  Task AwaitTooltipOpened(Card inCard) { return AwaitAnchor(inCard, true, "AwaitTooltipOpened"); }
  Task AwaitTooltipClosed(Card inCard) { return AwaitAnchor(inCard, false, "AwaitTooltipClosed"); }
  /// Until it has been shown.
  Task AwaitBoardAnimation(AnimBoard inState);
  /// Until all four columns have rolled.
  Task AwaitEnergizingComplete();
  /// Until this column begins to roll.
  Task AwaitTrackAnimation(int32_t inTrack);
  /// Until a friend has collected, and this much longer. Without a filter, any friend.
  Task AwaitTavoCollection(std::function<bool(const CardDataSubject&)> inFilter,
                           Seconds inTimeDelta);

 protected:
  ::CardManager& CardManager() const;
  /// Until it is hidden. The record is changed for that, and stays so. It may be null.
  void SayPersistently(SpeechBubbleCommand* message);

 private:
  bool HasAnchor(Card card, const char* step) const;
  Task AwaitAnchor(Card card, bool isOpen, const char* step);
  /// Until the playback comes to a command for which `lengthOf` has a time, and then for that long.
  template <class Command>
  Task AwaitCommand(std::function<std::optional<Seconds>(const Command&, Seconds)> lengthOf);

  BOOST_DESCRIBE_CLASS(MatchWaits, (PayloadBase), (), (), ())
};
