/*
 * Keeps the card slots of a side's hand and lays them out. The shared base finds or makes the slot
 * that a command describes and dims the background by phase, leaving to each kind of hand where a
 * new slot goes. In the playing hand a slot starts in a pool, moves to a group when it is taken
 * and returns when it is given up; both moves even out the groups, pick the cell size and let the
 * other cards glide to their new places. The inventory puts its slots straight into rows, and a
 * separate component writes the number of cards held.
 */
#include "match/hud/player/PlayerHand.h"

#include "core/GameEventDispatcher.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "match/board/CardManager.h"
#include "match/board/CardSlot.h"
#include "match/draft/DraftSlots.h"
#include "net/playback/ScheduledCommand.h"
#include "protocol/board/BoardCards.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/match/ProsAndColors.h"
#include "protocol/match/Turns.h"
#include "ui/kit/layout/GridLayoutFlexSizing.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(PlayerHand);
REGISTER_COMPONENT(PlayerInventory);
REGISTER_COMPONENT(PlayerCardsInHand);
BOOST_DESCRIBE_STRUCT(PlayerHand::Sizing, (), (fromCards, cellSize, groupSpacing, regionSpacing))
REGISTER_RECORD(PlayerHand::Sizing);

namespace {
constexpr Seconds kDimTime = 0.5;
constexpr int kCardsForThirdGroup = 7;
const std::vector<PlayerHand::Sizing> kSizingsOfTwo = {
    {0, {75, 50}, {10, 10}, -3}, {7, {68, 45.3f}, {6, 6}, -4}, {9, {54, 38}, {3, 2}, -5}};
const std::vector<PlayerHand::Sizing> kSizingsOfThree = {{0, {75, 50}, {5, 10}, -3},
                                                         {7, {45, 35}, {3, 2}, -4}};

int CardsIn(const Ref<Grid>& group) {
  return group->GetObject().ChildCount();
}

// The source group must not be empty, or the index would be -1. Balance calls this only while the
// source holds more than its share.
void MoveLastCard(const Ref<Grid>& from, const Ref<Grid>& to) {
  from->GetObject().Child(CardsIn(from) - 1)->SetParent(&to->GetObject());
}
}  // namespace

void HandView::Enabled() {
  Listen(&HandView::OnPopulateOrInstantiateCardSlotCommand);
  Listen(&HandView::OnProsAndColors);
  Listen(&HandView::OnSetMatchPhaseCommand);
}

// The place is tested first because GetPlayerIdFromSlotLocation also names an owner for draft
// places, which are not part of the hand.
bool HandView::Owns(const CardSlotData& slot) const {
  return PlayerHand::GetLocationTypeIsInventory(slot.location_type) &&
         PlayerHand::GetPlayerIdFromSlotLocation(slot.location_type) == PlayerOwner::IdOf(*this);
}

// An offer for another place or side is left unconsumed. A slot that CardManager already knows is
// filled with the new data, so a repeated command does not make a second one.
void HandView::OnPopulateOrInstantiateCardSlotCommand(
    const ConsumableCommand<PopulateOrInstantiateCardSlotCommand>& offer) {
  const CardSlotData& data = offer.TCommand.card_slot_data;
  if (!Owns(data)) return;
  CardSlot* known = GetService<CardManager>()->GetMatchingCardSlot(data);
  (known ? *known : MakeSlot(_cardSlotTemplate)).NetworkInjectData(data);
  offer.Consumed = true;
}

void HandView::OnProsAndColors(const SetPlayerProfessionalsAndColor& pros) {
  _imageBackground->SetColor(PlayerOwner::ProColorOf(*this, pros));
}

// Energize counts as waiting for both sides, Turn only for the side that is not playing. In other
// phases the ground is fully opaque.
void HandView::OnSetMatchPhaseCommand(const SetMatchPhaseCommand& command) {
  const bool theirs =
      command.Phase == "Turn" && command.CurrentPlayerId != PlayerOwner::IdOf(*this);
  const bool waits = theirs || command.Phase == "Energize";
  StopTweens(*_imageBackground);
  FadeTo(*_imageBackground, waits ? 0.5f : 1, kDimTime);
  OnTurnChanged(waits);
}

bool PlayerHand::GetLocationTypeIsInventory(CardLocationType location) {
  return location == CardLocationType::InInventoryPlayer0 ||
         location == CardLocationType::InInventoryPlayer1;
}

PlayerId PlayerHand::GetPlayerIdFromSlotLocation(CardLocationType location) {
  switch (location) {
    case CardLocationType::InDraftPlayer0:
    case CardLocationType::InInventoryPlayer0:
      return PlayerId::P0;
    case CardLocationType::InDraftPlayer1:
    case CardLocationType::InInventoryPlayer1:
      return PlayerId::P1;
    default:
      return PlayerId::Null;
  }
}

// The base call is needed: it registers the listeners that make the slots and colour the ground.
void PlayerHand::Enabled() {
  HandView::Enabled();
  Listen(&PlayerHand::OnSlotTaken);
}

// New slots go to the pool and reach a group only through MoveCardSlotToHand, once they are taken.
// The rotation is the opposite of the region's, to cancel its tilt.
CardSlot& PlayerHand::MakeSlot(const Template<CardSlot>& source) {
  CardSlot& slot = Instantiate(source, _slotPool);
  slot.GetRect().SetRotation(-_fittingRegion->Rotation());
  return slot;
}

void PlayerHand::OnSlotTaken(const CardSlotTaken& event) {
  if (!Owns(event.Slot.GetCardSlotData())) return;
  event.Taken ? MoveCardSlotToHand(event.Slot) : OnCardRemovedFromSlot(event.Slot);
}

void PlayerHand::MoveCardSlotToHand(CardSlot& slot) {
  slot.GetRect().SetRotation(-_fittingRegion->Rotation());
  Rearrange(slot, GetLeastFullLayoutGroup().GetObject(), Keep::Local);
}

void PlayerHand::OnCardRemovedFromSlot(CardSlot& slot) {
  Rearrange(slot, *_slotPool, Keep::World);
}

// Changes the layout at once and only then animates. The world positions of the other cards are
// noted before the slot moves; afterwards each card holder is put back where it was seen and
// glides to the zero point of its slot. Noting them any later would lose the starting points. The
// moved slot itself is left out of the glide.
void PlayerHand::Rearrange(CardSlot& slot, Object& parent, Keep keep) {
  std::vector<std::pair<Rect*, Vec3>> seenAt;
  for (CardSlot* each : _fittingRegion->GetObject().FindAll<CardSlot>()) {
    if (each == &slot) continue;
    seenAt.emplace_back(each->parentForCard.Get(), each->parentForCard->WorldPosition());
  }
  slot.GetObject().SetParent(&parent, keep);
  slot.GetObject().SetSiblingIndex(-1);
  if (!_layoutGroups.empty() && CardsIn(_layoutGroups[0]) > 0) OrganizeHand();
  for (const auto& [holder, place] : seenAt) {
    // A glide from an earlier change may still be running and would pull the holder elsewhere.
    StopTweens(*holder);
    holder->SetWorldPosition(place);
    MoveTo(*holder, {}, _glideTime).Ease(Ease::OutCubic);
  }
}

int PlayerHand::CardsInHand() const {
  int cards = 0;
  for (const Ref<Grid>& group : _layoutGroups) cards += CardsIn(group);
  return cards;
}

// On a tie the earlier group wins: with 3, 2 and 2 cards it is the second. Inactive groups are
// passed over, and without an active one the hand's own rect is returned.
Rect& PlayerHand::GetLeastFullLayoutGroup() const {
  Ref<Grid> least;
  for (const Ref<Grid>& group : _layoutGroups) {
    if (group->GetObject().IsActive() && (!least || CardsIn(group) < CardsIn(least))) least = group;
  }
  return least ? least->GetRect() : GetRect();
}

// The third group is shown from seven cards on. Below that its cards go to the second group, as
// they would vanish with it. Balance has to run afterwards, since it counts only groups that are
// showing.
void PlayerHand::OrganizeHand() {
  if (_layoutGroups.size() == 3) {
    Object& third = _layoutGroups[2]->GetObject();
    third.SetActive(CardsInHand() >= kCardsForThirdGroup);
    if (!third.IsActive()) {
      for (Object* slot : third.Children()) slot->SetParent(&_layoutGroups[1]->GetObject());
    }
  }
  Balance();
  if (!Find<GridLayoutFlexSizing>()) Resize();
}

// Two groups end at most one card apart: 5 and 2 become 4 and 3. With three, seven cards as 4, 3,
// 0 give outer = (7 + 1) / 3 = 2 and end as 2, 3, 2, while eight end as 3, 2, 3.
void PlayerHand::Balance() {
  std::vector<Ref<Grid>> shown = _layoutGroups;
  std::erase_if(shown, [](const auto& group) { return !group->GetObject().IsActiveInHierarchy(); });
  if (shown.size() == 2) {
    while (CardsIn(shown[0]) > CardsIn(shown[1]) + 1) MoveLastCard(shown[0], shown[1]);
    while (CardsIn(shown[1]) > CardsIn(shown[0]) + 1) MoveLastCard(shown[1], shown[0]);
  } else if (shown.size() == 3) {
    // The outer groups are alike; the middle one makes up the difference.
    const int outer = (CardsIn(shown[0]) + CardsIn(shown[1]) + CardsIn(shown[2]) + 1) / 3;
    // The surplus goes to the middle first, so that it has enough cards when the second loop fills
    // the outer groups from it.
    for (const auto& group : {shown[0], shown[2]}) {
      while (CardsIn(group) > outer) MoveLastCard(group, shown[1]);
    }
    for (const auto& group : {shown[0], shown[2]}) {
      while (CardsIn(group) < outer) MoveLastCard(shown[1], group);
    }
  }
}

// The last entry whose threshold is reached wins, so the list must run from few cards to many:
// with two groups, eight cards take the entry for 7 and nine the one for 9. The default list
// follows the number of groups configured, not of those showing.
void PlayerHand::Resize() {
  const auto& usual = _layoutGroups.size() >= 3 ? kSizingsOfThree : kSizingsOfTwo;
  const auto& sizings = _sizings.empty() ? usual : _sizings;
  Sizing sizing = sizings.front();
  for (const Sizing& each : sizings) {
    if (CardsInHand() >= each.fromCards) sizing = each;
  }
  for (const Ref<Grid>& group : _layoutGroups) {
    group->SetCellSize(sizing.cellSize);
    group->SetSpacing(sizing.groupSpacing);
  }
  if (auto* line = _fittingRegion->Get<Line>()) line->SetSpacing(sizing.regionSpacing);
}

Rect& PlayerInventory::GetParentForNewCardSlot() const {
  return DraftSlots::RowFor(*this, _rows, _maxSlotsPerRow).GetRect();
}

// No pool here: the slot goes directly into the row that has been chosen for it.
CardSlot& PlayerInventory::MakeSlot(const Template<CardSlot>& source) {
  return Instantiate(source, GetParentForNewCardSlot());
}

// Fades the whole group in addition to the background, which the base class dims by itself.
void PlayerInventory::OnTurnChanged(bool waits) {
  StopTweens(*_groupFader);
  FadeTo(*_groupFader, waits ? 0.75f : 1, kDimTime);
}

void PlayerCardsInHand::Enabled() {
  Listen(&PlayerCardsInHand::OnUpdatePlayerCardsInHandCommand);
}

// One command carries the counts of both sides. If the owner is neither of the two players, the
// text stays as it is.
void PlayerCardsInHand::OnUpdatePlayerCardsInHandCommand(const UpdatePlayerHandCardCount& command) {
  const PlayerId id = PlayerOwner::IdOf(*this);
  if (id != PlayerId::P0 && id != PlayerId::P1) return;
  const int cards = id == PlayerId::P0 ? command.player0CardsInHand : command.player1CardsInHand;
  Find<Text>()->SetText(std::to_string(cards));
}
