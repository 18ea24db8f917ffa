/*
 * Keeps a player's decks and answers the client's messages about them. Handlers take a copy of
 * GetPlayerDecksResponse, change it and store it with Set. The pointers from Find and Add reach
 * into that copy, so a change without Set is lost. SelectedDeck is a copy beside the list, which
 * has to be renewed when its deck in the list changes. Validate writes the verdict of WhyInvalid
 * into a deck when it is added or edited, and again on loading while it is invalid.
 */
#include <set>

#include "protocol/collection/CardCommands.h"
#include "protocol/collection/CosmeticCommands.h"
#include "protocol/collection/DeckCommands.h"
#include "protocol/collection/ProfessionalCommands.h"
#include "server/People.h"
#include "server/Profile.h"
#include "server/Service.h"

namespace server {
namespace {
// The lowest number that Add gives to a deck of the player's own.
constexpr uint32_t kFirstId = 101;
// Ready-made decks don't count towards this.
constexpr size_t kMostDecks = 20;
constexpr int kSuperpowers = 3;
constexpr int kLettersOfName = 32;

/// Empty: it can be played.
std::string WhyInvalid(const Player& player, const DeckModel& deck) {
  // The set drops doubles: twelve cards with one of them twice leave eleven ids, which the
  // comparison of sizes below finds.
  const std::set<int32_t> ids(deck.CardIds.begin(), deck.CardIds.end());
  // The 12 in the message is plain text and doesn't follow MaxCards.
  if (deck.CardIds.size() != DeckModel::MaxCards) {
    return "A deck has 12 cards. This one isn't finished.";
  }
  if (ids.size() != deck.CardIds.size()) return "No card can be in a deck twice.";
  const auto cards = player.Get<GetClientCardsResponse>();
  for (int32_t id : deck.CardIds) {
    const auto card = std::ranges::find(*cards.Cards, id, &CardDbRecord::card_template_id);
    if (card == cards.Cards->end() || card->card_type == CardType::Superpower) {
      return "A deck is made of Friends and Powers.";
    }
    const auto copy = cards.PlayerCards.find(uint32_t(id));
    // Knowing a card isn't enough: it has to be activated.
    if (copy == cards.PlayerCards.end() || !copy->second.Activated) {
      return card->name + " isn't activated yet.";
    }
  }
  const auto pros = player.Get<GetProfessionalDatabaseResponse>();
  if (std::ranges::count(pros.Purchased, deck.ProfessionalId) == 0) return "The deck needs a pro.";
  const auto pro = std::ranges::find(*pros.ProfessionalDb.professionals, deck.ProfessionalId,
                                     &ProfessionalDbRecord::id);
  const std::vector<int32_t>& chosen = deck.ChosenSuperpowers();
  // Doubles are dropped here as well. Of 7, 7 and 8 three are chosen, but only two can be counted
  // as the pro's, so the deck is refused. Four with one double fail by their number.
  const std::set<int32_t> superpowers(chosen.begin(), chosen.end());
  const auto ofThePro = std::ranges::count_if(superpowers, [&](int32_t id) {
    return std::ranges::count(pro->superpower_card_templates, id) != 0;
  });
  return chosen.size() == kSuperpowers && ofThePro == kSuperpowers
             ? ""
             : "The pro needs three superpowers.";
}

void Validate(const Player& player, DeckModel& deck) {
  deck.InvalidReason = WhyInvalid(player, deck);
  deck.IsValid = deck.InvalidReason.empty();
}

// The type belongs to the key, as the number alone doesn't tell an own deck from a ready-made one.
// The pointer is good until the list grows or shrinks.
DeckModel* Find(GetPlayerDecksResponse& decks, DeckType type, uint32_t id) {
  const auto found = std::ranges::find_if(
      *decks.Decks, [&](const DeckModel& deck) { return deck.DeckType == type && deck.Id == id; });
  return found != decks.Decks->end() ? &*found : nullptr;
}

/// A ready-made deck can be looked at before the road has given it, but not played or copied.
bool IsLocked(const DeckModel& deck) {
  return deck.DeckType == DeckType::Pro && !deck.Unlocked;
}

/// The player's own gets the next number. None when he has too many.
DeckModel* Add(const Player& player, GetPlayerDecksResponse& decks, DeckModel deck) {
  uint32_t next = kFirstId;
  size_t count = 0;
  for (const DeckModel& each : *decks.Decks) {
    if (each.DeckType != DeckType::Default) continue;
    // One above the highest in use, so gaps aren't filled: after 101 and 104 comes 105. The first
    // deck gets 101.
    next = std::max(next, each.Id + 1);
    ++count;
  }
  if (count >= kMostDecks) return nullptr;
  deck.Id = next;
  deck.DeckType = DeckType::Default;
  deck.PlayerId = Profile(player).PlayerId;
  deck.Unlocked = true;
  deck.Metadata.IsFavorite = false;
  deck.Timestamp = DateTime::UtcNow();
  Validate(player, deck);
  // The deck is only in the caller's copy so far, and the caller has to store that. Growing the
  // list may move it, so older pointers into it are no longer good.
  return &decks.Decks->emplace_back(std::move(deck));
}

/// The decks that everybody begins with are written for the first player. In another's list they
/// would count as somebody else's, who doesn't wear the skins in this one's wardrobe.
void NameOwner(Player& player, GetPlayerDecksResponse& decks) {
  const uint32_t owner = Profile(player).PlayerId;
  const auto isAnothers = [owner](const DeckModel& deck) {
    return deck.Id != 0 && deck.DeckType == DeckType::Default && deck.PlayerId != owner;
  };
  // Nothing is written when every deck already has the right owner. The selected deck is asked
  // separately, since it is a copy of its own.
  if (std::ranges::none_of(*decks.Decks, isAnothers) && !isAnothers(decks.SelectedDeck)) return;
  for (DeckModel& deck : *decks.Decks) {
    if (isAnothers(deck)) deck.PlayerId = owner;
  }
  if (isAnothers(decks.SelectedDeck)) decks.SelectedDeck.PlayerId = owner;
  player.Set(decks);
}

/// The player may since have won what an unfinished deck lacked.
GetPlayerDecksResponse GetDecks(Player& player, const GetPlayerDecksRequest&) {
  auto decks = player.Get<GetPlayerDecksResponse>();
  NameOwner(player, decks);
  for (DeckModel& deck : *decks.Decks) {
    // Only own decks that were invalid are judged again. A valid one keeps its verdict.
    if (deck.DeckType != DeckType::Default || deck.IsValid) continue;
    Validate(player, deck);
    if (!deck.IsValid) continue;
    // Without this the selected copy would go on being invalid while the deck in the list can be
    // played.
    if (decks.SelectedDeck.Equals(deck)) decks.SelectedDeck = deck;
    player.Set(decks);
  }
  return decks;
}

CreateDeckResponse Create(Player& player, const CreateDeckRequest&) {
  auto decks = player.Get<GetPlayerDecksResponse>();
  const DeckModel* deck = Add(player, decks, {.Name = "New Deck"});
  if (!deck) return {.Error = "You have as many decks as you can carry."};
  player.Set(decks);
  return {.Deck = *deck};
}

DuplicateDeckResponse Duplicate(Player& player, const DuplicateDeckRequest& request) {
  auto decks = player.Get<GetPlayerDecksResponse>();
  const DeckModel* original = Find(decks, request.DeckType, request.DeckId);
  if (!original) return {.Error = "There is no such deck."};
  if (IsLocked(*original)) return {.Error = "That deck isn't unlocked yet."};
  // A copy is needed because Add may move the list that the original is in. Add also makes it the
  // player's own, with a new number, even when the original is ready-made.
  DeckModel copy = *original;
  copy.Name = Shorten(request.NewDeckName, kLettersOfName);
  const DeckModel* deck = Add(player, decks, std::move(copy));
  if (!deck) return {.Error = "You have as many decks as you can carry."};
  player.Set(decks);
  return {.Deck = *deck, .Valid = deck->IsValid};
}

/// He wears what he has unlocked, whatever his client says.
void DropLockedSkins(const Player& player, DeckModel& deck) {
  const auto owned = player.Get<GetAllCardCosmeticsResponse>().Cosmetics->GetOwnedCosmetics();
  std::erase_if(deck.Metadata.DeckCosmetics, [&](const DeckCosmetic& worn) {
    // The skin has to be unlocked for this very card, so both numbers must match. Default looks
    // need no unlocking and stay.
    return !worn.IsDefault() && std::ranges::none_of(owned, [&](const CosmeticPlayerInfo& skin) {
      return skin.Record.CosmeticId == worn.CosmeticId && skin.Record.CardId == worn.CardId;
    });
  });
}

/// A ready-made deck stays as it is, except for the skins of its cards.
UpdateDeckResponse Update(Player& player, const UpdateDeckRequest& request) {
  auto decks = player.Get<GetPlayerDecksResponse>();
  DeckModel* kept = Find(decks, request.Deck.DeckType, request.Deck.Id);
  // The client gets its deck back without SuccessfullyUpdated, and nothing is stored.
  if (!kept || IsLocked(*kept)) return {.Deck = request.Deck};
  if (kept->DeckType == DeckType::Pro) {
    kept->Metadata.DeckCosmetics = request.Deck.Metadata.DeckCosmetics;
  } else {
    // TakeEdited works from what the client sent, so the owner, the unlocking and the time are put
    // back from this copy afterwards.
    const DeckModel before = *kept;
    kept->TakeEdited(request.Deck);
    kept->Name = Shorten(kept->Name, kLettersOfName);
    kept->PlayerId = before.PlayerId;
    kept->Unlocked = before.Unlocked;
    kept->Timestamp = before.Timestamp;  // else it would change its place in the player's list
    Validate(player, *kept);
  }
  // It is done for both kinds of deck, as both have just taken their skins from the client. The
  // verdict above doesn't depend on skins.
  DropLockedSkins(player, *kept);
  // Even when the client asks not to select the deck, an already selected one is renewed, or its
  // copy would keep the old cards.
  if (!request.SkipDeckSelection || decks.SelectedDeck.Equals(*kept)) decks.SelectedDeck = *kept;
  player.Set(decks);
  return {.Deck = *kept,
          .Valid = kept->IsValid,
          .InvalidReason = kept->InvalidReason,
          .SuccessfullyUpdated = true,
          .SelectedDeck = decks.SelectedDeck};
}

SetFavoriteDeckResponse SetFavorite(Player& player, const SetFavoriteDeckRequest& request) {
  auto decks = player.Get<GetPlayerDecksResponse>();
  DeckModel* deck = Find(decks, request.Deck.DeckType, request.Deck.Id);
  if (!deck) return {.Error = "There is no such deck."};
  // Nothing else of the deck that was sent is taken over.
  deck->Metadata.IsFavorite = request.Deck.Metadata.IsFavorite;
  const SetFavoriteDeckResponse answer{.Deck = *deck};
  player.Set(decks);
  return answer;
}

SetSelectedDeckResponse Select(Player& player, const SetSelectedDeckRequest& request) {
  auto decks = player.Get<GetPlayerDecksResponse>();
  const DeckModel* deck = Find(decks, request.DeckType, request.DeckId);
  // A locked deck is answered like an unknown one, without Completed, and the selection stays.
  if (!deck || IsLocked(*deck)) return {};
  decks.SelectedDeck = *deck;
  player.Set(decks);
  return {.Deck = decks.SelectedDeck, .Completed = true};
}

// The deck is judged as it was sent, saved or not, and nothing is stored.
GetDeckValidityResponse GetValidity(Player& player, const GetDeckValidityRequest& request) {
  return {.InvalidReason = WhyInvalid(player, request.Deck), .Deck = request.Deck};
}

/// Another deck takes the place of the selected one, which the client learns at once.
void Delete(Player& player, const DeleteDeckRequest& request) {
  auto decks = player.Get<GetPlayerDecksResponse>();
  // Only the player's own decks are searched, so a ready-made one can't be deleted.
  const DeckModel* deck = Find(decks, DeckType::Default, request.DeckId);
  if (!deck) {
    return player.Send(
        DeleteDeckResponse{.Error = "There is no such deck.", .DeckId = request.DeckId});
  }
  // This has to be asked before the erasure, after which the pointer no longer leads to this deck.
  const bool wasSelected = decks.SelectedDeck.Equals(*deck);
  // The distance from the start of the list is the place of the deck: 2 for the third one.
  decks.Decks->erase(decks.Decks->begin() + (deck - decks.Decks->data()));
  if (wasSelected) {
    // The first in the list that can be played, ready-made ones included. If there is none, an
    // empty deck is selected.
    const auto other = std::ranges::find_if(
        *decks.Decks, [](const DeckModel& each) { return each.IsValid && !IsLocked(each); });
    decks.SelectedDeck = other != decks.Decks->end() ? *other : DeckModel();
  }
  player.Set(decks);
  player.Send(DeleteDeckResponse{.DeckId = request.DeckId});
  if (wasSelected) player.Send(decks);
}

/// For somebody else who plays here it is always the deck that he has chosen by now: his profile
/// may have been read before. The people of the data play the ready-made ones.
GetDeckResponse GetDeck(Player& player, const GetDeckRequest& request) {
  const Player* other = FindAccount(player, request.PlayerId);
  auto decks = (other ? *other : player).Get<GetPlayerDecksResponse>();
  // For another account the type and number in the request are ignored. Everybody else's deck is
  // looked up by them in this player's own list.
  const DeckModel* deck = other ? Find(decks, decks.SelectedDeck.DeckType, decks.SelectedDeck.Id)
                                : Find(decks, request.DeckType, request.DeckId);
  if (!deck) return {};
  const bool isOwn = request.PlayerId == Profile(player).PlayerId;
  // Without an account, and not being the player himself, the asked person can only have a
  // ready-made deck. The player's own decks aren't given out under another's number.
  if (!other && !isOwn && deck->DeckType != DeckType::Pro) return {};
  GetDeckResponse answer{.Deck = *deck};
  // A ready-made deck names nobody, but here it is the one that this player plays.
  answer.Deck.PlayerId = request.PlayerId;
  return answer;
}

const Service decks{DataFile{"decks.json", "GetPlayerDecksResponse"},
                    GetDecks,
                    Create,
                    Duplicate,
                    Update,
                    SetFavorite,
                    Select,
                    GetValidity,
                    Delete,
                    GetDeck};
}  // namespace
}  // namespace server
