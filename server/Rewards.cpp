/*
 * Gives a player what a reward promises: Give looks up the reward's type in `kEffects` and calls
 * the effect found there. Most effects read an answer from the Player, change their copy and store
 * it with Set; without that last step the change is lost. The claim begins with its result equal
 * to the offer, and an effect alters the result where it gives something else or has to name what
 * was drawn. Rewards that are no use to him end in GiveInstead, which pays a currency.
 */
#include "server/Rewards.h"

#include <boost/json/value.hpp>

#include "engine/Log.h"
#include "engine/reflect/EnumName.h"
#include "protocol/collection/CosmeticCommands.h"
#include "protocol/collection/DeckCommands.h"
#include "protocol/collection/ProfessionalCommands.h"
#include "protocol/lobby/GameModes.h"
#include "protocol/modes/PvpChallenge.h"
#include "protocol/players/FeatureCommands.h"
#include "protocol/players/ProfileCommands.h"
#include "protocol/shop/EmoteCommands.h"
#include "server/Balances.h"
#include "server/Player.h"
#include "server/services/Cards.h"

namespace json = boost::json;

namespace server {
namespace {
/// Changes a part of an answer without reading all of it.
template <class F>
void Change(Player& player, std::string_view answer, F change) {
  // If the answer is missing or isn't an object, `change` is never called, so whatever it would
  // have set for its caller keeps its first value, such as `isNew` in DiscoverCard.
  const json::value* known = player.Find(answer);
  if (!known || !known->is_object()) return;
  json::object fields = known->get_object();
  change(fields);
  player.Set(answer, fields);
}

// The reference points into `cards` and holds only until another card is entered. A card he has
// never met is entered first, neither researched nor activated, so the fields that callers read
// are there. PlayerCards itself must already be an object, or as_object throws.
json::object& CardOf(json::object& cards, uint32_t cardId) {
  json::value& card = cards["PlayerCards"].as_object()[std::to_string(cardId)];
  if (!card.is_object()) {
    card = {{"CardId", cardId}, {"Researched", false}, {"Activated", false},
            {"Bytes", 0},       {"Level", 0},          {"Unlocks", json::object()}};
  }
  return card.get_object();
}

/// Pros bring theirs ready to play.
bool IsSuperpower(const json::object& cards, uint32_t cardId) {
  return std::ranges::any_of(cards.at("Cards").as_array(), [&](const json::value& card) {
    return card.at("card_template_id").to_number<uint32_t>() == cardId &&
           card.at("card_type").to_number<int>() == int(CardType::Superpower);
  });
}
}  // namespace

void GiveBytes(Player& player, uint32_t cardId, int32_t amount) {
  Change(player, "GetClientCardsResponse", [&](json::object& cards) {
    // This works for a card he hasn't discovered as well: CardOf enters it, and the bytes wait
    // there.
    json::value& bytes = CardOf(cards, cardId)["Bytes"];
    bytes = bytes.to_number<int64_t>() + amount;
  });
}

bool DiscoverCard(Player& player, uint32_t cardId) {
  bool isNew = false;
  Change(player, "GetClientCardsResponse", [&](json::object& cards) {
    json::object& card = CardOf(cards, cardId);
    // Read before the flag is set. Because the rest depends on it, discovering a superpower again
    // can't put it back to level 1.
    isNew = !card["Researched"].as_bool();
    card["Researched"] = true;
    if (isNew && IsSuperpower(cards, cardId)) {
      card["Activated"] = true;
      card["Level"] = 1;
    }
  });
  // The list isn't searched for the card, so this return is what keeps a second discovery from
  // adding it twice.
  if (!isNew) return false;
  Change(player, "PlayerCardListResponse",
         [&](json::object& lists) { lists["Discovered"].as_array().emplace_back(cardId); });
  return true;
}

void GiveResearchPoints(Player& player, int32_t amount) {
  // Only the points change; which milestones they reach isn't worked out here.
  Change(player, "CheckPlayerMilestonesResponse", [&](json::object& road) {
    json::value& points = road["CurrentResearchPoints"];
    points = points.to_number<int64_t>() + amount;
  });
}

namespace {
/// Does what the offered reward says. The claim's result is the same, unless something else is
/// given.
using Effect = void (*)(Player& player, RewardClaim& claim, const ClaimInfo& info);

/// The card, pro or thing that it names.
int32_t FirstId(const RewardClaim& claim) {
  // 0 means that the reward names nothing, and CardOf relies on that.
  return claim.Reward.Data.Ids.empty() ? 0 : claim.Reward.Data.Ids[0];
}
// The reward's own card goes before the one it was claimed on: with ids {7} and CardId 12 it is 7,
// without ids it is 12.
uint32_t CardOf(const RewardClaim& claim, const ClaimInfo& info) {
  const int32_t own = FirstId(claim);
  return own != 0 ? uint32_t(own) : info.CardId;
}

void AddToBalance(Player& player, RewardClaim& claim, const ClaimInfo&) {
  Earn(player, RewardType::ToCurrency(claim.Reward.Type), claim.Reward.Amount);
}
/// For somebody who has it already, or can't use it any more.
void GiveInstead(Player& player, RewardClaim& claim, Currency currency = Currency::Premium,
                 int32_t amount = 50,
                 const char* why = "Something in here was yours already, so you get its worth.") {
  const std::string kind = RewardType::FromCurrency(currency);
  // The result is replaced whole, so no id list or picture of the offered thing is left in it.
  // `claim.Reward` still says what was offered.
  claim.RewardResult = {
      .Id = claim.Reward.Id,
      .Type = kind,
      .Amount = amount,
      .Metadata = {.Description = currency == Currency::WildByte ? "Omnibytes" : kind,
                   .SubDescription = why}};
  Earn(player, currency, amount);
}

void AddBytes(Player& player, RewardClaim& claim, const ClaimInfo& info) {
  const uint32_t card = CardOf(claim, info);
  // Where NextLevel gives nothing, bytes for the card turn into Omnibytes one for one: an offer of
  // 40 pays 40.
  if (!NextLevel(player.Get<GetClientCardsResponse>(), card)) {
    return GiveInstead(player, claim, Currency::WildByte, claim.Reward.Amount,
                       "This card is at its highest level. These are good on any other.");
  }
  GiveBytes(player, card, claim.Reward.Amount);
  // Views look for the card in either place.
  claim.RewardResult.Id = card;
  claim.RewardResult.Data.Ids = {int32_t(card)};
}
void AddResearchPoints(Player& player, RewardClaim& claim, const ClaimInfo&) {
  GiveResearchPoints(player, claim.Reward.Amount);
}
void AddCard(Player& player, RewardClaim& claim, const ClaimInfo&) {
  constexpr int32_t kTokensForCard = 30;
  // When ActivateCard says false, he gets 30 tokens, not the 50 of Premium that GiveInstead pays
  // unless told otherwise.
  if (!ActivateCard(player, uint32_t(FirstId(claim)))) {
    GiveInstead(player, claim, Currency::Token, kTokensForCard);
  }
}

/// One that he doesn't have yet, for a friend of his if there is one: of those named or, for a
/// surprise, of all that are for sale. A card's level gives its golden one.
void UnlockSkin(Player& player, RewardClaim& claim, const ClaimInfo& info) {
  std::vector<int32_t> ids = claim.Reward.Data.Ids;
  // The golden skin's id comes from the card's: card 123 gives 1231. Ids in the reward itself are
  // overruled.
  if (claim.Reward.Type == RewardType::CardLevelCardCosmetic) ids = {int32_t(info.CardId) * 10 + 1};
  auto wardrobe = player.Get<GetAllCardCosmeticsResponse>();
  const auto friends = player.Get<GetClientCardsResponse>().PlayerCards;
  // These point into `wardrobe`, so unlocking the drawn skin changes the very copy that is stored
  // at the end. Adding to its lists in between could leave them dangling.
  std::vector<CosmeticPlayerInfo*> forFriends, forOthers;
  for (auto& [card, skins] : wardrobe.Cosmetics->PlayerCardCosmetics) {
    const auto wearer = friends.find(uint32_t(card));
    // A card counts as his only once it is activated; one that is merely researched, or has some
    // bytes, doesn't.
    const bool isHis = wearer != friends.end() && wearer->second.Activated;
    for (CosmeticPlayerInfo& skin : skins) {
      const bool isMeant = ids.empty() ? skin.Record.CanBePurchasedDirectly
                                       : std::ranges::count(ids, skin.Record.CosmeticId) != 0;
      if (isMeant && !skin.IsUnlocked) (isHis ? forFriends : forOthers).push_back(&skin);
    }
  }
  // The others get a chance only when nothing is left for his own cards: with 2 skins for his and
  // 5 for others, the draw is among the 2.
  const auto& choice = forFriends.empty() ? forOthers : forFriends;
  // This has to come before the draw, which needs at least one skin. It also catches ids that
  // aren't in the wardrobe.
  if (choice.empty()) return GiveInstead(player, claim);
  CosmeticPlayerInfo& drawn = *choice[size_t(player.luck.Int(0, int(choice.size())))];
  drawn.IsUnlocked = true;
  // An unlocked skin has all its fragments, however many he had gathered before.
  drawn.NumFragments = drawn.Record.MaxFragments;
  // A surprise names no skin in the offer, so the claim has to carry the drawn one, both here and
  // in the result's ids.
  claim.ItemId = drawn.Record.CosmeticId;
  Reward& result = claim.RewardResult;
  result.Data.Ids = {claim.ItemId};
  result.Metadata.AlternativeText = drawn.Record.Name;
  result.Metadata.AssetKeyArt = drawn.Record.GetSpriteAssetPath();
  result.Metadata.IsGrandPrize = false;  // those are shown without a name
  player.Set(wardrobe);
}

void UnlockEmote(Player& player, RewardClaim& claim, const ClaimInfo&) {
  auto emotes = player.Get<GetEmotesResponse>();
  const auto emote = emotes.Emotes.find(uint32_t(FirstId(claim)));
  // The exchange marks the emote as owned and tells whether it was so already. The end must be
  // ruled out first, because it can't be dereferenced. On this way out the copy isn't stored.
  if (emote == emotes.Emotes.end() || std::exchange(emote->second.Owned, true)) {
    return GiveInstead(player, claim);
  }
  player.Set(emotes);
}

void UnlockTheme(Player& player, RewardClaim& claim, const ClaimInfo&) {
  const std::vector<PlayerThemeRecord> all = player.Get<GetActiveThemesResponse>().Themes;
  auto own = player.Get<GetPlayerThemesResponse>();
  const auto theme = std::ranges::find(all, uint32_t(FirstId(claim)), &PlayerThemeRecord::ID);
  // A theme missing from the active ones can't be given, since its record is copied from there; he
  // is paid for it as for one he has.
  if (theme == all.end() ||
      std::ranges::count(own.Themes, theme->ID, &PlayerThemeRecord::ID) != 0) {
    return GiveInstead(player, claim);
  }
  own.Themes.push_back(*theme);
  player.Set(own);
}
/// It reads as the reward is described.
void UnlockTitle(Player& player, RewardClaim& claim, const ClaimInfo&) {
  // No list of all titles is asked: the id and the description make up the record.
  const PlayerTitleRecord title{uint32_t(FirstId(claim)), claim.Reward.Metadata.Description};
  auto own = player.Get<GetPlayerTitlesResponse>();
  // Only the id is compared, so a title with the same id and another text counts as his already.
  if (std::ranges::count(own.Titles, title.title_id, &PlayerTitleRecord::title_id) != 0) {
    return GiveInstead(player, claim);
  }
  own.Titles.push_back(title);
  player.Set(own);
}

/// What a level opens on the card itself.
template <class F>
void UnlockOnCard(Player& player, const ClaimInfo& info, F unlock) {
  auto cards = player.Get<GetClientCardsResponse>();
  // A card without an entry gets one here, so the unlock isn't lost.
  unlock(cards.PlayerCards[info.CardId].Unlocks);
  player.Set(cards);
}
void UnlockShader(Player& player, RewardClaim& claim, const ClaimInfo& info) {
  UnlockOnCard(player, info, [&](CardUnlocks& card) {
    // Levels are added to the list, and those opened earlier stay in it.
    card.ShaderLevels.push_back(claim.Reward.Data.CardLevelShader);
  });
}
void UnlockCardTrick(Player& player, RewardClaim&, const ClaimInfo& info) {
  UnlockOnCard(player, info, [](CardUnlocks& card) { card.TapEmote = true; });
}
void UnlockCardMissions(Player& player, RewardClaim&, const ClaimInfo& info) {
  UnlockOnCard(player, info, [](CardUnlocks& card) { card.Missions = true; });
  // UnlockOnCard has stored the card by now, so GiveCardMissions finds its missions open.
  GiveCardMissions(player, info.CardId);
}
/// Clients show it from the level that names it.
void ComesWithTheLevel(Player&, RewardClaim&, const ClaimInfo&) {}

template <class F>
void UnlockOnPro(Player& player, const ClaimInfo& info, F unlock) {
  auto pros = player.Get<GetProfessionalDatabaseResponse>();
  const auto unlocks = pros.ProfessionalUnlocks.find(int32_t(info.ProfessionalId));
  // Unlike UnlockOnCard, this adds no entry: for a pro without one, nothing is changed or stored.
  if (unlocks == pros.ProfessionalUnlocks.end()) return;
  unlock(unlocks->second);
  player.Set(pros);
}
void UnlockProNote(Player& player, RewardClaim& claim, const ClaimInfo& info) {
  // 1 opens the first note, and any other number the second.
  UnlockOnPro(player, info, [&](ProfessionalUnlocks& pro) {
    (claim.Reward.Data.FlavorTexts == 1 ? pro.FlavorText1 : pro.FlavorText2) = true;
  });
}
void UnlockProTrick(Player& player, RewardClaim&, const ClaimInfo& info) {
  UnlockOnPro(player, info, [](ProfessionalUnlocks& pro) { pro.TapEmote = true; });
}

/// He brings superpowers that can be played at once.
void AddPro(Player& player, RewardClaim& claim, const ClaimInfo&) {
  const int32_t id = FirstId(claim);
  auto pros = player.Get<GetProfessionalDatabaseResponse>();
  // Each list is checked by itself, so a pro whom he had discovered but not bought is added to
  // Purchased alone. Nothing is paid for one who is in both.
  for (std::vector<int32_t>* list : {&pros.Discovered, &pros.Purchased}) {
    if (std::ranges::count(*list, id) == 0) list->push_back(id);
  }
  player.Set(pros);
  for (const ProfessionalDbRecord& pro : *pros.ProfessionalDb.professionals) {
    if (pro.id != id) continue;
    // DiscoverCard activates a superpower at level 1 when it is new, and leaves one that he knows
    // at the level it has.
    for (int32_t power : pro.DefaultSuperpowers) DiscoverCard(player, uint32_t(power));
  }
}
void UnlockProDeck(Player& player, RewardClaim& claim, const ClaimInfo&) {
  auto decks = player.Get<GetPlayerDecksResponse>();
  for (DeckModel& deck : *decks.Decks) {
    // The type is compared too, because the id alone could also fit a deck that isn't a pro's.
    if (deck.DeckType == DeckType::Pro && int32_t(deck.Id) == FirstId(claim)) deck.Unlocked = true;
  }
  player.Set(decks);
}
/// Modes of play go by the names of their types.
void OpenMode(Player& player, RewardClaim& claim, const ClaimInfo&) {
  auto open = player.Get<GetFeatureUnlocksResponse>();
  const std::string mode = EnumName(GameType(FirstId(claim)));
  // The name is entered once, however often the mode is given.
  if (std::ranges::count(open.Features, mode) == 0) open.Features.push_back(mode);
  player.Set(open);
}
void AddPlace(Player& player, RewardClaim& claim, const ClaimInfo&) {
  OpenPlace(player, FirstId(claim));
}
void OpenPvpChallenge(Player& player, RewardClaim& claim, const ClaimInfo&) {
  auto known = player.Get<GetActivePvpChallengesResponse>();
  for (PvpChallenge& each : known.Challenges) {
    // An id that no challenge has changes nothing.
    if (int32_t(each.Id) == FirstId(claim)) each.Status.Unlocked = true;
  }
  player.Set(known);
}
void AddOwnMachine(Player& player, RewardClaim& claim, const ClaimInfo&) {
  // The machine is taken from the reward's metadata, not from its ids.
  AddMachine(player, claim.Reward.Metadata);
}

// A type without a line here is only logged by Give. An effect can serve several types and then
// goes by `Reward.Type`: AddToBalance turns it into one of five currencies, and UnlockSkin uses it
// to tell a golden skin from the rest. The keys are views, so the text behind them must outlive
// the map.
const std::map<std::string_view, Effect> kEffects = {
    {RewardType::Credits, AddToBalance},
    {RewardType::Tavos, AddToBalance},
    {RewardType::Activation, AddToBalance},
    {RewardType::Tokens, AddToBalance},
    {RewardType::WildBytes, AddToBalance},
    {RewardType::CardBytes, AddBytes},
    {RewardType::Xp, AddResearchPoints},
    {RewardType::Card, AddCard},
    {RewardType::CardCosmetic, UnlockSkin},
    {RewardType::Emote, UnlockEmote},
    {RewardType::ProfileTheme, UnlockTheme},
    {RewardType::Title, UnlockTitle},
    {RewardType::CardLevelCardCosmetic, UnlockSkin},
    {RewardType::CardLevelShader, UnlockShader},
    {RewardType::CardLevelTapEmote, UnlockCardTrick},
    {RewardType::CardLevelMissions, UnlockCardMissions},
    {RewardType::CardLevelFlavorText, ComesWithTheLevel},
    {RewardType::ProLevelFlavorText, UnlockProNote},
    {RewardType::ProLevelTapEmote, UnlockProTrick},
    {RoadReward::Pro, AddPro},
    {RoadReward::ProDeck, UnlockProDeck},
    {RoadReward::GameType, OpenMode},
    {RoadReward::Place, AddPlace},
    {RoadReward::PvpChallenge, OpenPvpChallenge},
    {RoadReward::Machine, AddOwnMachine},
};
}  // namespace

RewardClaim Give(Player& player, const Reward& reward, const ClaimInfo& info) {
  RewardClaim claim{.Reward = reward, .RewardResult = reward};
  const auto effect = kEffects.find(reward.Type);
  if (effect == kEffects.end()) {
    LogError("server: reward {} does nothing: nobody knows the type \"{}\"", reward.Id,
             reward.Type);
    // The result is emptied so that the claim doesn't show the offer as given. `claim.Reward`
    // still has it, and the caller gets a claim, not an exception.
    claim.RewardResult = {};
  } else {
    effect->second(player, claim, info);
  }
  return claim;
}

}  // namespace server
