/*
 * Brings a player who was kept earlier up to today's data, by comparing his stored answers with
 * those of somebody new. `TakeOver` runs one function for each kind of answer; `Mend` gives it
 * copies of both, `own` and `today`, and stores `own` afterwards. Most of these functions start
 * from today's answer and carry over what the player has achieved, found by matching ids. Repairs
 * for older versions come first, because the later steps build on what they leave.
 */
#include "server/OldPlayers.h"

#include <algorithm>
#include <boost/json.hpp>

#include "engine/Log.h"
#include "protocol/collection/CardCommands.h"
#include "protocol/collection/CosmeticCommands.h"
#include "protocol/collection/DeckCommands.h"
#include "protocol/collection/ProfessionalCommands.h"
#include "protocol/menu/Articles.h"
#include "protocol/modes/ArcadeCommands.h"
#include "protocol/modes/CentralCircuit.h"
#include "protocol/modes/PvpChallenge.h"
#include "protocol/players/LeaderboardCommands.h"
#include "protocol/progression/Journey.h"
#include "protocol/progression/Milestone.h"
#include "protocol/progression/MissionCommands.h"
#include "protocol/shop/CurrencyExchange.h"
#include "protocol/shop/EmoteCommands.h"
#include "protocol/shop/ShopCommands.h"
#include "server/People.h"
#include "server/Player.h"

namespace json = boost::json;

namespace server {
namespace {
// Lets `ForSame` match the entries of a map by their keys.
constexpr auto kKey = [](const auto& entry) { return entry.first; };

/// For each of these that is among the others, too.
template <class List, class Id, class F>
void ForSame(List& these, List& others, Id id, F take) {
  // `id` may be a function, a lambda or a pointer to a member, hence `std::invoke`. Entries
  // without a counterpart are left as they are, and `take` may change the ones in `these`.
  for (auto& each : these) {
    const auto other = std::ranges::find(others, std::invoke(id, each), id);
    if (other != others.end()) take(each, *other);
  }
}

// Each of these leaves in `own` what the player has from now on.

void KeepCards(GetClientCardsResponse& own, GetClientCardsResponse& today) {
  // `merge` adds the cards that he lacks and leaves his own alone: if he has card 1 and today's
  // answer has 1 and 2, he keeps his 1 and gets the new 2. What isn't carried over here comes from
  // today.
  own.PlayerCards.merge(today.PlayerCards);
  today.PlayerCards = std::move(own.PlayerCards);
  today.CardClassLevels = std::move(own.CardClassLevels);
  own = std::move(today);
}

int32_t SkinId(const CosmeticPlayerInfo& skin) {
  return skin.Record.CosmeticId;
}
void KeepSkins(GetAllCardCosmeticsResponse& own, GetAllCardCosmeticsResponse& today) {
  CardCosmeticDatabase& before = own.Cosmetics.value();
  CardCosmeticDatabase& now = today.Cosmetics.value();
  now.GlobalCardCosmetics = std::move(before.GlobalCardCosmetics);
  for (auto& [card, skins] : now.PlayerCardCosmetics) {
    // For a card that he has no skins of, `[card]` makes an empty list, so today's skins stay as
    // somebody new has them.
    ForSame(skins, before.PlayerCardCosmetics[card], SkinId, [](auto& skin, const auto& had) {
      skin.IsUnlocked = had.IsUnlocked;
      // The number of pieces that a skin takes may have changed. If it was 10 and is 20 now, an
      // unlocked skin gets 20, while a locked one with 4 keeps its 4.
      skin.NumFragments = had.IsUnlocked ? skin.Record.MaxFragments : had.NumFragments;
    });
  }
  own = std::move(today);
}
/// Packs once gave pieces of skins, which were never shown.
void UnlockPieces(GetAllCardCosmeticsResponse& own, GetAllCardCosmeticsResponse& today) {
  for (auto& [card, skins] : own.Cosmetics.value().PlayerCardCosmetics) {
    ForSame(skins, today.Cosmetics.value().PlayerCardCosmetics[card], SkinId,
            [](auto& skin, const auto& fresh) {
              // More pieces than somebody new has must have come from packs: 3 against 0 unlocks
              // the skin. `|=` never locks one again. `KeepSkins` then carries the mark over and
              // fills up the pieces.
              skin.IsUnlocked |= skin.NumFragments > fresh.NumFragments;
            });
  }
}

void KeepPros(GetProfessionalDatabaseResponse& own, GetProfessionalDatabaseResponse& today) {
  for (auto& [pro, levels] : today.ProfessionalLevels) {
    ForSame(levels, own.ProfessionalLevels[pro], &ProfessionalLevel::Id,
            [](auto& level, const auto& had) {
              // Entries and rewards are paired by their place in the list, so only the places that
              // both lists have are compared.
              const size_t count = std::min(level.RewardEntries.size(), had.RewardEntries.size());
              for (size_t i = 0; i < count; ++i) {
                // He can still get what it now gives instead of something else.
                const RewardEntry& entry = had.RewardEntries[i];
                // If he was granted reward 5 at this place and the level now gives reward 8, the
                // test fails and the fresh entry stays. An entry that wasn't granted is always
                // taken over.
                const bool isSame = i >= level.Rewards.size() || !entry.Granted() ||
                                    entry.RewardId == level.Rewards[i].Id;
                if (isSame) level.RewardEntries[i] = entry;
              }
            });
  }
  own.ProfessionalDb = std::move(today.ProfessionalDb);
  own.ProfessionalLevels = std::move(today.ProfessionalLevels);
  // Here his own unlocks win, and those that he lacks are added.
  own.ProfessionalUnlocks.merge(today.ProfessionalUnlocks);
}

void KeepEmotes(GetEmotesResponse& own, GetEmotesResponse& today) {
  // An emote that is new today stays owned or not as somebody new has it; one that today's data
  // lack is gone.
  ForSame(today.Emotes, own.Emotes, kKey,
          [](auto& emote, const auto& had) { emote.second.Owned = had.second.Owned; });
  today.EmoteSlots = std::move(own.EmoteSlots);
  own = std::move(today);
}

/// The ready-made ones are the city's, except for their skins and stars.
void KeepDecks(GetPlayerDecksResponse& own, GetPlayerDecksResponse& today) {
  std::vector<DeckModel>& decks = own.Decks.value();
  for (DeckModel& deck : today.Decks.value()) {
    // Decks of this type are taken from nobody else: his own stay untouched.
    if (deck.DeckType == DeckType::Default) continue;
    const auto had =
        std::ranges::find_if(decks, [&](const DeckModel& each) { return each.Equals(deck); });
    if (had != decks.end()) {
      // What is his goes into the new deck first, since the whole of it then replaces the old one.
      // Decks that today's data lack stay in his list.
      deck.Metadata = had->Metadata;
      deck.Unlocked = had->Unlocked;
      *had = deck;
    } else {
      decks.push_back(deck);
    }
    // The selected deck is a copy of its own and would otherwise keep the old cards.
    if (own.SelectedDeck.Equals(deck)) own.SelectedDeck = deck;
  }
}

void KeepRoad(CheckPlayerMilestonesResponse& own, CheckPlayerMilestonesResponse& today) {
  // Stops that are new on the road come as somebody new has them, and the other fields of `own`
  // aren't touched.
  ForSame(today.AllMilestones, own.AllMilestones, &PlayerMilestone::Id,
          [](auto& stop, const auto& had) { stop.Achieved = had.Achieved; });
  own.AllMilestones = std::move(today.AllMilestones);
}

/// What lies there stays until its time is over, sold out or not.
template <class Offer>
void KeepShelf(std::vector<Offer>& own, std::vector<Offer>& today) {
  // An offer on both shelves stays whole, with its old price. One that is only on his goes, and
  // one that is only on today's comes.
  ForSame(today, own, &ShopProduct::Id, [](Offer& offer, const Offer& had) { offer = had; });
  own = std::move(today);
}
void KeepCardShop(GetShopInventoryCardsResponse& own, GetShopInventoryCardsResponse& today) {
  KeepShelf(own.FeaturedCardsLevelUp, today.FeaturedCardsLevelUp);
  KeepShelf(own.FeaturedCardsActivate, today.FeaturedCardsActivate);
  own.CardPacks = std::move(today.CardPacks);
}
void KeepEmoteShop(GetShopInventoryEmotesResponse& own, GetShopInventoryEmotesResponse& today) {
  // `KeepShelf` would keep the old prices along with the offers, so they are brought up to date
  // before it runs.
  ForSame(own.Emotes, today.Emotes, &ShopProduct::Id, [](auto& offer, const auto& fresh) {
    offer.Cost = fresh.Cost;
    offer.OriginalCost = fresh.OriginalCost;
    offer.Currency = fresh.Currency;
  });
  KeepShelf(own.Emotes, today.Emotes);
}
void KeepResourceOffers(GetResourceOffersResponse& own, GetResourceOffersResponse& today) {
  const auto id = [](const ResourceOffer& offer) {
    return offer.CurrencyExchangeProduct.ProductId;
  };
  ForSame(today.Offers, own.Offers, id,
          [](auto& offer, const auto& had) { offer.Claimed = had.Claimed; });
  own = std::move(today);
}

/// What is sold out stays so until the machine is filled anew.
template <class Machine>
void KeepPrizes(Machine& machine, const Machine& had) {
  // Tracks and prizes have no ids here and are paired by place. If a track had 3 prizes and has 4
  // now, the fourth stays fresh.
  for (size_t i = 0; i < std::min(machine.Tracks.size(), had.Tracks.size()); ++i) {
    std::vector<ArcadeMachineReward>& prizes = machine.Tracks[i].Rewards;
    const std::vector<ArcadeMachineReward>& before = had.Tracks[i].Rewards;
    for (size_t j = 0; j < std::min(prizes.size(), before.size()); ++j) {
      prizes[j].SoldOut = before[j].SoldOut;
      // An identifier is carried over only between prizes of the same type, while the sold-out
      // mark goes with the place.
      if (prizes[j].Type == before[j].Type) prizes[j].Identifier = before[j].Identifier;
    }
  }
}
void KeepMachines(GetArcadeMachinesResponse& own, GetArcadeMachinesResponse& today) {
  ForEachKind(today, [&](auto& machines) {
    using Machine = std::decay_t<decltype(machines)>::value_type;
    // `ListOf` picks the list of `own` that holds the same type of machine as the one being
    // visited.
    ForSame(machines, ListOf<Machine>(own), &Machine::Id, [](Machine& machine, Machine& had) {
      KeepPrizes(machine, had);
      machine.Expiration = had.Expiration;
    });
  });
  // Those that the road has given him.
  for (const VendingMachineInstance& machine : own.VendingMachines) {
    // `own` is replaced as a whole below, so a machine that today's answer lacks would be lost
    // without this.
    if (std::ranges::count(today.VendingMachines, machine.Id, &VendingMachineInstance::Id) == 0) {
      today.VendingMachines.push_back(machine);
    }
  }
  own = std::move(today);
}

void KeepJourney(GetJourneyDataResponse& own, GetJourneyDataResponse& today) {
  today.PlayerNodes = std::move(own.PlayerNodes);
  own = std::move(today);
}
void KeepRun(CentralCircuitStatusResponseV3& own, CentralCircuitStatusResponseV3& today) {
  // A run that he has entered stays exactly as it is, even if today's would be different;
  // otherwise there is nothing to lose.
  if (!own.Status.Entered) own = std::move(today);
}
void KeepChallenges(GetActivePvpChallengesResponse& own, GetActivePvpChallengesResponse& today) {
  ForSame(today.Challenges, own.Challenges, &PvpChallenge::Id,
          [](auto& challenge, const auto& had) {
            challenge.End = had.End;
            challenge.Status = had.Status;
          });
  own = std::move(today);
}
void KeepEventMissions(GetActiveEventMissionsResponse& own, GetActiveEventMissionsResponse& today) {
  // Times, progress and the claim are his; what the mission asks for and gives comes from today.
  ForSame(today.EventMissions, own.EventMissions, &EventMission::GameDataId,
          [](auto& mission, const auto& had) {
            mission.Start = had.Start;
            mission.End = had.End;
            mission.Progress = had.Progress;
            mission.Claimed = had.Claimed;
          });
  own = std::move(today);
}

/// They have played on, too. He may still know some whom the data no longer have.
void KeepPeople(OtherPlayers& own, OtherPlayers& today) {
  // This goes the other way round from most: his list stays, and the people in it are freshened.
  // Fields that aren't named here remain as he knows them.
  ForSame(own.People, today.People, kKey, [](auto& person, const auto& fresh) {
    person.second.NameAndHash = fresh.second.NameAndHash;
    person.second.Details.CustomProfile = fresh.second.Details.CustomProfile;
    person.second.Presence = fresh.second.Presence;
  });
  own.People.merge(today.People);
}
void KeepLeaderboards(GetLeaderboardsResponse& own, GetLeaderboardsResponse& today) {
  // The boards are today's, but they still expire when he was told that they would.
  ForSame(today.Leaderboards.value(), own.Leaderboards.value(), kKey,
          [](auto& board, const auto& had) {
            board.second.UnixExpireTime = had.second.UnixExpireTime;
          });
  own = std::move(today);
}

/// What he has read is marked.
template <class Answer>
void KeepNews(Answer& own, Answer& today) {
  const auto mark = [](auto& articles, auto& known) {
    ForSame(articles, known, kKey, [](auto& article, const auto& had) {
      article.second.HasBeenRead = had.second.HasBeenRead;
    });
  };
  // The order matters: the first answer gets the marks and the second is where they are read from.
  ForEachKindOfArticle(mark, today, own);
  own = std::move(today);
}
/// Announcements that he had read were once dropped.
void MarkDropped(GetDashboardArticlesResponse& own, GetDashboardArticlesResponse& today) {
  const auto mark = [](auto& known, auto& articles) {
    // Articles that he lacks are taken for dropped ones and join his as read; those that he still
    // has keep their own mark. After `KeepNews` it would be too late, as the missing articles
    // would already have come in unread.
    for (auto& [id, article] : articles) article.HasBeenRead = true;
    known.merge(articles);
  };
  ForEachKindOfArticle(mark, own, today);
}

/// Codes that he has used up have nothing more to give.
void KeepUsedCodes(Player& player, const Player& somebodyNew) {
  constexpr std::string_view kCodes = "SubmitCreatorCodeResponse";
  // Starts from the codes of somebody new and puts the used-up ones over them. A code with claims
  // left is therefore as it is today, or gone if today has none of that name.
  json::object codes = somebodyNew.Find(kCodes)->as_object();
  for (const auto& [code, answer] : player.Kept().at(kCodes).as_object()) {
    if (answer.at("RewardClaims").as_array().empty()) codes[code] = answer;
  }
  player.Set(kCodes, codes);
}

// An answer that was never stored for him is skipped. One that throws while it is mended doesn't
// stop the others.
template <class F>
void Mend(const Player& player, std::string_view answer, F mend) {
  if (!player.Kept().contains(answer)) return;
  try {
    mend();
  } catch (const std::exception& error) {
    LogError("server: {} stays as it was: {}", answer, error.what());
  }
}
// The type of the answer follows from the signature of `keep`. Both answers are copies and `Set`
// comes last, so an exception on the way leaves the stored one whole.
template <class Answer>
void Mend(Player& player, const Player& somebodyNew, void (*keep)(Answer& own, Answer& today)) {
  Mend(player, FindType(typeid(Answer))->name, [&] {
    auto own = player.Get<Answer>();
    auto today = somebodyNew.Get<Answer>();
    keep(own, today);
    player.Set(own);
  });
}
}  // namespace

// With `version` 0 both repairs run, with 1 only the second, and from 2 on neither; the rest runs
// every time. The fold calls the functions from left to right, in the order in which they are
// listed.
void TakeOver(Player& player, const Player& somebodyNew, int version) {
  const auto mend = [&](auto... answers) { (Mend(player, somebodyNew, answers), ...); };
  if (version < 1) mend(UnlockPieces);
  if (version < 2) mend(MarkDropped);
  mend(KeepCards, KeepSkins, KeepPros, KeepEmotes, KeepDecks, KeepRoad, KeepCardShop, KeepEmoteShop,
       KeepResourceOffers, KeepMachines, KeepJourney, KeepRun, KeepChallenges, KeepEventMissions,
       KeepPeople, KeepLeaderboards, KeepNews<GetFeedArticlesResponse>,
       KeepNews<GetDashboardArticlesResponse>);
  // The codes are mended as plain JSON instead of a typed answer, so they take the other `Mend`.
  Mend(player, "SubmitCreatorCodeResponse", [&] { KeepUsedCodes(player, somebodyNew); });
}

}  // namespace server
