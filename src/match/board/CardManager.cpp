/*
 * Keeps two lists, the slots in the order of their registration and the cards by id, and answers
 * every look-up from them. Since the entries can outlive what they point to, each look-up checks
 * them first. Views are made in one function, which picks the template, fills in the data, sets up
 * touches and puts the card into its slot; another enters the result under its id. Wherever one
 * view replaces another, the new one takes over the id before the old one goes, so the id can be
 * found throughout.
 */
#include "match/board/CardManager.h"

#include <algorithm>

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardExpandedView.h"
#include "cards/card/CardTouchController.h"
#include "core/GameEventDispatcher.h"
#include "data/cards/CardDatabaseService.h"
#include "data/emotes/EmoteService.h"
#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "match/board/CardSlot.h"
#include "match/board/cards/CardMatchController.h"
#include "net/NetworkedConnection.h"
#include "net/playback/Player.h"
#include "protocol/match/PlayerActions.h"

REGISTER_COMPONENT(CardManager);

using enum CardLocationType;

void CardManager::Created() {
  Listen(&CardManager::UpdateTargetedCardSlotUIFlags);
  Listen(&CardManager::UpdatePlayableCardSlotUIFlags);
  Listen(&CardManager::UpdateAffectedCardMap);
  Listen(&CardManager::OnClearPlayableCardSlots);
}

void CardManager::Disabled() {
  if (auto* bus = GetService<GameEventDispatcher>()) bus->RemoveListenersWithContext(*this);
  // Without this the locator would go on handing out a manager that is switched off.
  if (auto* locator = ServiceLocator::I()) locator->RemoveService(*this);
}

void CardManager::RegisterCardSlot(CardSlot& slot) {
  // Registering twice leaves one entry, moved to the end, and this also clears out slots that have
  // gone. A slot that is refused below is therefore not in the list, even if it was before.
  UnregisterCardSlot(slot);
  // A slot without data is neither checked nor checked against, as it can't yet be told from
  // others; any number of them may register.
  const bool taken =
      slot.HasData() && std::ranges::any_of(_cardSlots, [&](const auto& other) {
        return other->HasData() && other->GetCardSlotIdentifiers() == slot.GetCardSlotIdentifiers();
      });
  if (taken && !DebugModeForCardViewer) {
    LogError("Tried to register cardSlot with id {} that has already been registered.",
             slot.GetCardSlotData().id);
    return;
  }
  _cardSlots.emplace_back(slot);
}

void CardManager::UnregisterCardSlot(const CardSlot& slot) {
  std::erase_if(_cardSlots, [&](const auto& each) { return !each || each.Get() == &slot; });
}

CardSlot* CardManager::GetMatchingCardSlot(const CardSlotData& data) const {
  // Only the place is compared, not the id. If several slots share one, as the card viewer allows,
  // the one registered first is found.
  const auto place = CardSlot::GetUniqueIdentifiersFromCardSlotData(data);
  for (const auto& slot : _cardSlots) {
    // A new slot without data would pass for the first one of a draft.
    if (!slot || (!slot->HasData() && place.location_type != InTrack)) continue;
    if (slot->GetCardSlotIdentifiers() == place) return slot.Get();
  }
  return nullptr;
}

CardSlot* CardManager::GetCardSlotById(int32_t slotId, Report report) const {
  for (const auto& slot : _cardSlots) {
    // A slot without data has no id from the server, so it must not be compared.
    if (slot && slot->HasData() && slot->GetCardSlotData().id == slotId) return slot.Get();
  }
  if (report == Report::Yes) LogError("Couldn't find slot with id: {}", slotId);
  return nullptr;
}

std::vector<CardSlot*> CardManager::GetSlotsWhere(
    const std::function<bool(const CardSlot&)>& condition) const {
  std::vector<CardSlot*> found;
  for (const auto& slot : _cardSlots) {
    // An empty condition finds nothing; calling it would throw.
    if (condition && slot && slot->HasData() && condition(*slot)) found.push_back(slot.Get());
  }
  return found;
}

std::vector<CardSlot*> CardManager::AllSlots() const {
  return GetSlotsWhere([](const CardSlot&) { return true; });
}

std::vector<CardSlot*> CardManager::TrackSlots() const {
  // The search behind it wants data, so a room is listed only once it has some.
  return GetSlotsWhere(&CardSlot::IsRoom);
}

// What comes back are slots, whether or not a card lies in them.
std::vector<CardSlot*> CardManager::GetCardsInRow(TrackLevelType level, Report report) const {
  auto row = GetSlotsWhere(
      [=](const CardSlot& slot) { return slot.GetCardSlotData().location_index == level; });
  if (row.empty() && report == Report::Yes) {
    LogError("Couldn't find slots in row: {}", EnumName(level));
  }
  return row;
}

std::vector<CardSlot*> CardManager::GetCardsInColumn(int32_t trackId, Report report) const {
  auto column = GetSlotsWhere(
      [=](const CardSlot& slot) { return slot.GetCardSlotData().track_id == trackId; });
  if (column.empty() && report == Report::Yes) LogError("Couldn't find slots in col: {}", trackId);
  return column;
}

bool CardManager::HasCard(int32_t cardId) const {
  const auto found = _cards.find(cardId);
  // The id can still be in the map when its view has been destroyed. Such a card counts as
  // missing, which keeps the look-ups below from returning a dead one.
  return found != _cards.end() && found->second;
}

CardDataSubject* CardManager::GetCardById(int32_t cardId) const {
  if (HasCard(cardId)) return _cards.at(cardId).Get();
  LogError("Cannot find card with ID: {}", cardId);
  return nullptr;
}

CardMatchController* CardManager::GetCardMCById(int32_t cardId) const {
  const CardDataSubject* card = GetCardById(cardId);
  return card ? card->MatchController() : nullptr;
}

CardDataSubject* CardManager::GetCardWhere(const CardCondition& condition) const {
  const auto found = GetCardsWhere(condition);
  // The map is sorted by id, so the lowest one wins: if cards 12 and 7 both fit, this gives 7.
  return found.empty() ? nullptr : found.front();
}

std::vector<CardDataSubject*> CardManager::GetCardsWhere(const CardCondition& condition) const {
  std::vector<CardDataSubject*> found;
  for (const auto& [id, card] : _cards) {
    if (condition && card && condition(*card)) found.push_back(card.Get());
  }
  return found;
}

std::vector<CardDataSubject*> CardManager::GetCardsIn(PlayerId player, CardLocationType ofP0,
                                                      CardLocationType ofP1) const {
  // For a spectator or nobody the search goes to a location that belongs to neither player, so no
  // one's cards are handed out by mistake.
  const CardLocationType location = player == PlayerId::P0   ? ofP0
                                    : player == PlayerId::P1 ? ofP1
                                                             : InGraveyard_Unused;
  return GetCardsWhere(
      [=](const CardDataSubject& card) { return card.GetCardSlotLocationType() == location; });
}

std::vector<CardDataSubject*> CardManager::GetCardsInPlayerInventory(PlayerId player) const {
  return GetCardsIn(player, InInventoryPlayer0, InInventoryPlayer1);
}

std::vector<CardDataSubject*> CardManager::GetCardsInPlayerDeckDisplay(PlayerId player) const {
  return GetCardsIn(player, InDeckDisplayPlayer0, InDeckDisplayPlayer1);
}

std::vector<CardDataSubject*> CardManager::GetFriendCardsInSlotId(int32_t slotId) const {
  return GetCardsWhere([=](const CardDataSubject& card) {
    // Other types of cards that name the same slot are left out.
    return card.GetCardType() == CardType::Friend && card.GetCardSlotData().id == slotId;
  });
}

bool CardManager::CanTapEmote(const CardData& card) const {
  if (!GetObject().IsActive() || card.owner_id != GetService<Player>()->currentId) return false;
  const auto& collection = GetService<CardDatabaseService>()->PlayerCards();
  // The collection goes by template and not by the card's id in this match. A template that isn't
  // in it counts as locked.
  const auto own = collection.find(uint32_t(card.card_db_record.card_template_id));
  return own != collection.end() && own->second.Unlocks.TapEmote;
}

Color CardManager::GetOwnerColor(PlayerId owner, bool primary) const {
  return GetService<Player>()->GetColor(owner, primary);
}

const Template<CardDataSubject>& CardManager::TemplateFor(const CardSlot& slot,
                                                          const CardData& data) const {
  const CardDbRecord& record = data.card_db_record;
  const CardLocationType location = slot.GetCardSlotData().location_type;
  // The order decides. A hidden card has a negative template id and gets the friend's inventory
  // view wherever it lies, even in a draft. Then the place goes before the type: a power in a
  // draft gets the draft view, and only outside drafts and the house does the type matter.
  if (record.card_template_id < 0) return inventoryFriendTemplate;
  if (location == InDraftPlayer0 || location == InDraftPlayer1) return draftCardTemplate;
  if (location == InTrack) return boardFriendTemplate;
  if (record.card_type == CardType::Superpower) return inventorySuperpowerTemplate;
  if (record.card_type == CardType::Power) return inventoryPowerTemplate;
  if (record.card_type == CardType::Friend) return inventoryFriendTemplate;
  // Thrown before anything is made, so neither a half-finished view nor an entry in the map is
  // left behind.
  throw std::out_of_range(fmt::format("card {} has the type {}, which has no view", data.id,
                                      EnumName(record.card_type)));
}

CardDataSubject& CardManager::InstantiateCard(CardSlot& slot, const CardData& data) {
  CardDataSubject& card = Instantiate(TemplateFor(slot, data), slot.parentForCard);
  // The data has to be in before the steps below, which ask the card for its type and show its
  // values.
  card.ParseCardData(data);

  const bool inTrack = slot.GetCardSlotData().location_type == InTrack;
  auto& touches = card.GetObject().GetOrAdd<CardTouchController>();
  // Not that of its root: the tutorial raises cards, and speaks above them.
  touches.SetupDefault(nullptr, CardExpandedView::kSortingLayer);
  CardMatchController& controller = *card.MatchController();
  touches.IsLoose = controller.DragDrop() != nullptr;
  if (inTrack) {
    // Whose friend it is may have changed by then.
    touches.OnShortPress = [this, friendHere = Ref(card)] {
      const CardData now = friendHere->MatchController()->GenerateCardData();
      // A selection goes before an emote: while the server lets this friend be selected, a tap
      // answers that, even if it is the player's own and has its emote unlocked.
      if (now.InteractionState.IsSelectable) {
        GetService<NetworkedConnection>()->SendCommand(SelectCardCommand{{}, now.id});
      } else if (CanTapEmote(now)) {
        GetService<EmoteService>()->SendTapEmote(now.id);
      }
    };
  }

  controller.SetSlotParent(&slot, CardMatchController::Greeting::Yes);
  controller.UpdateUI();
  // Only friends in the house get a board view, which is why callers have to expect null from
  // other cards.
  if (inTrack && card.GetCardType() == CardType::Friend) controller.SetupBoardView();
  if (_hideCoinCosts) controller.HideCosts();
  return card;
}

CardDataSubject& CardManager::AddCard(CardSlot& slot, const CardData& data) {
  CardDataSubject& card = InstantiateCard(slot, data);
  // This replaces an earlier entry without touching its view. Whoever puts a new view in the place
  // of another has to take the old one away, as the functions below do.
  _cards[data.id] = card;
  return card;
}

void CardManager::RemoveCard(int32_t cardId) {
  _cards.erase(cardId);
}

CardDataSubject& CardManager::RecreateCard(CardDataSubject& card, CardSlot& slot) {
  CardMatchController& old = *card.MatchController();
  // The data is generated from the old view while that is still whole, and the new one has the id
  // before the old one starts to go.
  CardDataSubject& made = AddCard(slot, old.GenerateCardData());
  old.DoDestroyAnimation(0);
  return made;
}

CardDataSubject& CardManager::CopyOpponentPlayedCard(CardDataSubject& card,
                                                     const CardData& realData) {
  CardSlot* slot = GetCardSlot(card.GetCardSlotData());
  // Without a slot the hidden card stays as it is and is returned itself, so the caller gets a
  // card in either case.
  if (!slot) return card;
  CardData face = realData;
  // The server goes on speaking of the card by the id it had while hidden. If that was 31 and the
  // real data says 7, the new view is known as 31.
  face.id = card.GetCardId();
  CardDataSubject& made = AddCard(*slot, face);
  card.MatchController()->DoDestroyAnimation(0);
  return made;
}

void CardManager::PlayFriend(CardDataSubject& card, CardSlot& newSlot) {
  // The new view springs up by itself as soon as it has loaded.
  AddCard(newSlot, card.MatchController()->GenerateCardData());
  // Last, because the data for the new view is generated from this card. It goes without the
  // destroy animation that the other replacements call, and the caller must not use it afterwards.
  card.GetObject().Discard();
}

void CardManager::DebugClearCardsAndSlots() {
  // Both lists only forget; the views and slots themselves stay in the scene.
  _cards.clear();
  _cardSlots.clear();
}
