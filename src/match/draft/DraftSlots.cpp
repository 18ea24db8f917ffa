/*
 * Tells whether an announced slot belongs to a view's side, and gives it a parent. Callers first
 * ask one of the IsInOwn checks, then look for a parent with FirstWithRoom or RowFor, and hand
 * both to Take, which marks the offer as consumed. Nothing is remembered here between calls.
 */
#include "match/draft/DraftSlots.h"

#include "core/ServiceLocator.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "net/playback/Player.h"
#include "ui/widgets/PlayerOwner.h"

namespace DraftSlots {
namespace {
// A view whose id is neither P0 nor P1 owns nothing, so the answer is false. For a view of P1, a
// slot at `ofP0` is false as well.
bool IsOwn(const Component& view, const CardSlotData& slot, CardLocationType ofP0,
           CardLocationType ofP1) {
  const PlayerId id = PlayerOwner::IdOf(view);
  return (id == PlayerId::P0 && slot.location_type == ofP0) ||
         (id == PlayerId::P1 && slot.location_type == ofP1);
}
}  // namespace

bool IsInOwnDraft(const Component& view, const CardSlotData& slot) {
  return IsOwn(view, slot, CardLocationType::InDraftPlayer0, CardLocationType::InDraftPlayer1);
}

bool IsInOwnDeck(const Component& view, const CardSlotData& slot) {
  return IsOwn(view, slot, CardLocationType::InDeckDisplayPlayer0,
               CardLocationType::InDeckDisplayPlayer1);
}

bool IsInOwnHand(const Component& view, const CardSlotData& slot) {
  return IsOwn(view, slot, CardLocationType::InInventoryPlayer0,
               CardLocationType::InInventoryPlayer1);
}

bool MayBeSeen(const Component& view) {
  return PlayerOwner::SideOf(view) != PlayerSide::Opponent ||
         view.GetService<Player>()->currentId == PlayerId::Spectator;
}

void Take(const Offer& offer, const Template<CardSlot>& source, Object& place) {
  const CardSlotData& data = offer.TCommand.card_slot_data;
  CardSlot* slot = place.GetRect().GetService<CardManager>()->GetMatchingCardSlot(data);
  // `place` matters just for a new slot; one that the board already has isn't moved here.
  if (!slot) {
    slot = &Instantiate(source, place);
    slot->GetRect().FillParent();
  }
  slot->NetworkInjectData(data);
  offer.Consumed = true;
}

Object* FirstWithRoom(const std::vector<Ref<Object>>& places, int room) {
  const auto found =
      std::ranges::find_if(places, [=](const auto& place) { return place->ChildCount() < room; });
  return found == places.end() ? nullptr : found->Get();
}

Object& RowFor(const Component& view, const std::vector<Ref<Object>>& rows, int room) {
  if (Object* row = FirstWithRoom(rows, room)) return *row;
  // Must come before min, which needs at least one element.
  if (rows.empty()) return view.GetObject();
  // With room 2 and rows of 3, 2 and 2 children, this gives the second row: min takes the first of
  // equals.
  return *std::ranges::min(rows, {}, [](const auto& row) { return row->ChildCount(); });
}
}  // namespace DraftSlots
