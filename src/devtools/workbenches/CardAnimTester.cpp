/*
 * Plays match events on the workbench's friends so that their animations can be watched without a
 * server. Most buttons collect the visible cards and pass a command for each to Tell, which
 * dispatches it plain and as a scheduled command. Spawning calls a supplied action instead, and a
 * tap is a single event. SetSlotList has to come first, since without slots the buttons find no
 * cards. Destroying or removing also starts a delayed rebuild through the action given to
 * SetActions.
 */
#include "devtools/workbenches/CardAnimTester.h"

#include "cards/card/CardDataSubject.h"
#include "data/emotes/EmoteService.h"
#include "engine/reflect/Register.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "net/playback/Player.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/BoardCards.h"
#include "protocol/board/CardAbilityAnimations.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/Scores.h"

REGISTER_COMPONENT(CardAnimTester);

namespace {
constexpr int kTestedAnimationMs = 300;
// Ten times the 300 ms given to a removal, so that time has long passed when the friends are put
// back.
constexpr Seconds kRebuildDelay = 3;
}  // namespace

void CardAnimTester::SetActions(std::function<void(CardDataSubject&)> animateSpawn,
                                std::function<void()> rebuild) {
  _animateSpawnAction = std::move(animateSpawn);
  _rebuildAction = std::move(rebuild);
}

std::vector<Ref<CardDataSubject>> CardAnimTester::VisibleTrackCards() const {
  // The cards are collected before any command goes out, so a handler that changes the board
  // doesn't disturb the loop over them.
  std::vector<Ref<CardDataSubject>> cards;
  for (const Ref<CardSlot>& slot : _slots) {
    // Passes over slots that are gone, inactive or not rooms; below, an empty room or a card with
    // the id 0 is left out as well.
    if (!slot || !slot->GetObject().IsActive() || !slot->IsRoom()) continue;
    auto* card = slot->Find<CardDataSubject>();
    if (card && card->GetCardId() != 0) cards.emplace_back(card);
  }
  return cards;
}

template <class T>
void CardAnimTester::Tell(const T& command, int durationMs) {
  DispatchEvent(command);
  // The duration travels only in this second form; the plain command carries none.
  DispatchEvent(ScheduledCommand<T>(command, durationMs));
}

void CardAnimTester::SendSpawn() {
  for (const auto& card : VisibleTrackCards()) {
    if (_animateSpawnAction) _animateSpawnAction(*card);
  }
}

void CardAnimTester::SendHealthLoss() {
  for (const auto& card : VisibleTrackCards()) {
    // The command carries the resulting health, not the loss: a card at 5 is told 4.
    Tell(AnimateApplyDamageAbilityCommand{.card_id_affected = card->GetCardId(),
                                          .card_affected_new_health = card->GetHealth() - 1});
  }
}

void CardAnimTester::SendHealthGain() {
  for (const auto& card : VisibleTrackCards()) {
    Tell(AnimateAddHealthAbilityCommand{.card_id_affected = card->GetCardId(),
                                        .card_affected_new_health = card->GetHealth() + 1});
  }
}

void CardAnimTester::SendActivate() {
  for (const auto& card : VisibleTrackCards()) {
    Tell(PlayCardActivationAnimationCommandV3{.card_id = card->GetCardId()});
  }
}

void CardAnimTester::SendAbility() {
  for (const auto& card : VisibleTrackCards()) {
    Tell(PlayAbilityAnimationCommand{.CardId = card->GetCardId()});
  }
}

void CardAnimTester::SendBloom() {
  for (const auto& card : VisibleTrackCards()) {
    const int32_t id = card->GetCardId();
    Tell(PlayAbilityAnimationCommand{.CardId = id, .AbilityName = "Bloom"});
    // On the workbench a friend has the id of its room, so one number serves as card and as
    // destination slot, and the effect lands on the friend itself.
    Tell(PlayAbilityVFXCommand{.CardId = id, .DestinationSlotId = id, .AbilityName = "Bloom"});
    card->GetObject().Get<CardMatchController>()->AnimateAddHealth(card->GetHealth(), true, true);
  }
}

void CardAnimTester::SendWin() {
  // One command goes out per visible card. With a friend on each side, both owners are named the
  // winner in turn.
  for (const auto& card : VisibleTrackCards())
    Tell(GameOverCommandV2{.WinnerId = card->GetOwner()});
}

void CardAnimTester::SendLose() {
  for (const auto& card : VisibleTrackCards()) {
    // The winner is the other side, so a card of P0 announces a win for P1.
    Tell(GameOverCommandV2{.WinnerId = GetOpponent(card->GetOwner())});
  }
}

void CardAnimTester::SendTap() {
  for (const auto& card : VisibleTrackCards()) DispatchEvent(PlayTapEmote{card->GetCardId()});
}

void CardAnimTester::SendDestroy() {
  for (const auto& card : VisibleTrackCards()) {
    Tell(DestroyCardCommand{.card_id = card->GetCardId()}, kTestedAnimationMs);
    // Called for each card, but every call restarts the wait, so a single rebuild follows the last
    // one.
    RebuildAfterDelay();
  }
}

void CardAnimTester::SendRemove() {
  for (const auto& card : VisibleTrackCards()) {
    Tell(RemoveCardCommand{.card_id = card->GetCardId()}, kTestedAnimationMs);
    RebuildAfterDelay();
  }
}

void CardAnimTester::Glitch() {
  for (const auto& card : VisibleTrackCards()) {
    // The command states the condition to reach, not a toggle, so the present one is read and
    // reversed. A second press turns it off again once the controller has taken up the first.
    const bool was = card->GetObject().Get<CardMatchController>()->IsGlitched();
    Tell(AnimateGlitchedCommand{.CardIdAffected = card->GetCardId(), .Glitched = !was},
         kTestedAnimationMs);
  }
}

void CardAnimTester::Fracture() {
  for (const auto& card : VisibleTrackCards()) {
    const bool was = card->GetObject().Get<CardMatchController>()->IsFractured();
    Tell(AnimateFracturedCommand{.CardIdAffected = card->GetCardId(), .Fractured = !was},
         kTestedAnimationMs);
  }
}

void CardAnimTester::Hack() {
  for (const auto& card : VisibleTrackCards()) {
    // Both owners are the same, so the command is sent while the card stays on its side.
    Tell(AnimateChangeOwnerOfCardCommand{.card_id_affected = card->GetCardId(),
                                         .prev_owner = card->GetOwner(),
                                         .new_owner = card->GetOwner()},
         kTestedAnimationMs);
  }
}

void CardAnimTester::RebuildAfterDelay() {
  // Without this stop, destroying two friends would leave two waits running and rebuild the bench
  // twice.
  _rebuildWait.Stop();
  _rebuildWait = Run(Rebuild());
}

Task CardAnimTester::Rebuild() {
  co_await Pause(kRebuildDelay);
  if (_rebuildAction) _rebuildAction();
}
