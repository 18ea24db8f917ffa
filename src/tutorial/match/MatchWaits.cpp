/*
 * Holds a routine until something in the match has happened. The tooltip waits poll a card's
 * TooltipAnchor, and the energizing wait polls the roll controllers. The waits on playback share
 * AwaitCommand, which hears scheduled commands and asks a function from its caller whether one
 * counts and how long to pause after it.
 */
#include "tutorial/match/MatchWaits.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/TooltipAnchor.h"
#include "core/GameEventDispatcher.h"
#include "engine/Log.h"
#include "match/board/CardManager.h"
#include "match/hud/night/EnergizeColumn.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/match/Scores.h"

CardManager& MatchWaits::CardManager() const {
  return *GetService<::CardManager>();
}

void MatchWaits::SayPersistently(SpeechBubbleCommand* message) {
  if (!message) return;
  message->AutoHide = false;
  // Only the last line stops waiting for input; earlier lines keep their own setting, so the
  // player can still page through them.
  if (!message->Lines.empty()) message->Lines.back().AwaitInput = false;
  Say(*message);
}

bool MatchWaits::HasAnchor(Card card, const char* step) const {
  if (!card) {
    LogError("{} supplied null card", step);
  } else if (!card->GetObject().Find<TooltipAnchor>()) {
    LogError("{} couldn't find TooltipAnchor", step);
  }
  return card && card->GetObject().Find<TooltipAnchor>();
}

Task MatchWaits::AwaitAnchor(Card card, bool isOpen, const char* step) {
  if (!HasAnchor(card, step)) co_return;
  const Ref<TooltipAnchor> anchor = card->GetObject().Find<TooltipAnchor>();
  // A destroyed anchor ends the wait too, whichever state was asked for, so a card that vanishes
  // can't hold the routine forever.
  co_await Until([=] { return !anchor || anchor->IsEnabled() == isOpen; });
}

Task MatchWaits::AwaitTooltip(Card inCard, std::function<void()> inOnOpened, bool inAwaitClosing,
                              SpeechBubbleCommand* inPersistentMessage) {
  // Without an anchor the message isn't said and the callback isn't called.
  if (!HasAnchor(inCard, "AwaitTooltip")) co_return;
  SayPersistently(inPersistentMessage);
  co_await AwaitTooltipOpened(inCard);
  if (inOnOpened) inOnOpened();
  // The card may have gone while its tooltip was open, so it is tested again; a null one would
  // only be logged as an error.
  if (inAwaitClosing && inCard) co_await AwaitTooltipClosed(inCard);
}

template <class Command>
Task MatchWaits::AwaitCommand(
    std::function<std::optional<Seconds>(const Command&, Seconds)> lengthOf) {
  using Scheduled = ScheduledCommand<Command>;
  auto& bus = *GetService<GameEventDispatcher>();
  // Shared with the listener, which keeps its own reference and so doesn't depend on this
  // coroutine's frame.
  const auto length = std::make_shared<std::optional<Seconds>>();
  const auto listener = bus.AddListener<Scheduled>(
      [length, lengthOf](const Scheduled& command) {
        if (const auto found = lengthOf(*command.TCommand(), command.DurationS())) *length = found;
      },
      this);
  co_await Until([length] { return length->has_value(); });
  bus.RemoveListener(listener);
  // Zero or less goes on at once. A length of 1.0 with a delta of -1.5 gives -0.5, hence no pause.
  if (**length > 0) co_await Pause(**length);
}

Task MatchWaits::AwaitBoardAnimation(AnimBoard inState) {
  return AwaitCommand<PlayBoardAnimationCommand>([inState](const auto& command, Seconds length) {
    return command.animation == inState ? std::optional(length) : std::nullopt;
  });
}

Task MatchWaits::AwaitTrackAnimation(int32_t inTrack) {
  return AwaitCommand<PlayProbabilityAnimationCommandV2>([inTrack](const auto& command, Seconds) {
    return command.track_id == inTrack ? std::optional<Seconds>(0) : std::nullopt;
  });
}

Task MatchWaits::AwaitTavoCollection(std::function<bool(const CardDataSubject&)> inFilter,
                                     Seconds inTimeDelta) {
  return AwaitCommand<PlayCardActivationAnimationCommandV3>(
      [=, this](const auto& command, Seconds length) {
        const CardDataSubject* card = CardManager().GetCardById(command.card_id);
        const bool counts = card && (!inFilter || inFilter(*card));
        return counts ? std::optional(length + inTimeDelta) : std::nullopt;
      });
}

Task MatchWaits::AwaitEnergizingComplete() {
  constexpr int kColumns = 4;
  // The list is taken once, inactive controllers included; those created later aren't counted.
  const Elements rolls = All<EnergizeRollController>(Scene(), Search::All);
  const auto isOver = [](const Ref<Component>& roll) {
    return roll && roll->As<EnergizeRollController>()->GetRollCompleted();
  };
  co_await Until([&] { return std::ranges::count_if(rolls, isOver) == kColumns; });
  co_await Pause(0.25);
}
