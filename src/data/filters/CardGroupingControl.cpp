/*
 * Sorts cards into labelled sections by class, cost, level or whatever else the grouping type asks
 * for. `GetCardGroups` makes each card an `Entry` with its sort values, collects the entries under
 * the number from `GroupingFunction`, and orders these groups with `GetValueOrderForGrouping`.
 * Then each group is sorted by itself and joins the section that has its label. Nothing is kept
 * between calls. A new grouping type may need a key, an order, a label and sort values, each in
 * its own function here.
 */
#include "data/filters/CardGroupingControl.h"

#include "data/cards/CardUtilities.h"
#include "data/filters/CardCollection.h"
#include "engine/device/Alphabet.h"

using namespace CardGroupingControl;

namespace {
// The place just before the undiscovered cards, for those without health or without a level.
constexpr int32_t kLastOfTheOwned = KNotOwnedSemaphore - 1;
// Progress sorts upwards, so this large number puts a card behind those with a real ratio.
constexpr float kNoProgress = 2147483648.f;

/// A card with all that its place depends on, asked for once.
struct Entry {
  const CardDbRecord* card;
  // Null when the player has no copy; whoever reads it has to ask first.
  const PlayerCardData* copy;
  bool discovered;
  bool activated;

  // Its place within the section: these in turn. What doesn't count there is the same for all.
  int64_t activatedAt = 0;  ///< the newest first
  float progress = 0;
  // Compared from the left, the first difference decides. Places left at 0 are equal for all and
  // decide nothing.
  std::array<int64_t, 6> order{};
};

struct Group {
  int32_t key;
  std::vector<Entry> entries;
};

// Places count from 0 and levels from 1, so the place equal to a card's level holds the next one:
// for level 3 that is the fourth entry. Null past the highest.
const CardLevelData* LevelAt(const std::vector<CardLevelData>& levels, uint32_t place) {
  return place < levels.size() ? &levels[place] : nullptr;
}

bool CanLevelUp(const Entry& entry, const std::vector<CardLevelData>& levels) {
  if (!entry.copy) return false;
  // A copy at level 0 counts as level 1 here. At the highest level there is no next one, and the
  // bytes are held against `KNotOwnedSemaphore` instead.
  const CardLevelData* next = LevelAt(levels, std::max(entry.copy->Level, 1u));
  return entry.copy->Bytes >= (next ? next->BytesRequired : uint32_t(KNotOwnedSemaphore));
}

/// Whether cards that the player hasn't discovered have a section of their own.
bool KeepsUnownedApart(GroupingType type) {
  switch (type) {
    case GroupingType::Class:
    case GroupingType::Cost:
    case GroupingType::Health:
    case GroupingType::RecentlyUnlocked:
    case GroupingType::CardLevel:
    case GroupingType::Upgradeable:
      return true;
    // Elsewhere, as with `ClassAll`, undiscovered cards share the sections of the others, and
    // `SetOrder` ranks them behind the discovered.
    default:
      return false;
  }
}

/// The number that cards of one group share.
int32_t GroupingFunction(const Entry& entry, GroupingType type, const CardCollection& collection) {
  if (!entry.discovered && KeepsUnownedApart(type)) return KNotOwnedSemaphore;
  const CardDbRecord& card = *entry.card;
  switch (type) {
    case GroupingType::ClassAll:
    case GroupingType::Class:
      return int32_t(card.card_class);
    case GroupingType::CostAll:
    case GroupingType::Cost:
      return card.cost;
    case GroupingType::HealthAll:
    case GroupingType::Health:
      return card.health;
    case GroupingType::FriendPower: {
      // Types 1 to 3 become 0 to 2. Type 0 wraps round to a huge unsigned number and so lands in 3
      // with the rest.
      const uint32_t place = uint32_t(card.card_type) - 1;
      return place < 3 ? int32_t(place) : 3;
    }
    case GroupingType::RecentlyUnlocked:
      return entry.activated ? 0 : 1;
    case GroupingType::CardLevel:
      return entry.copy ? int32_t(entry.copy->Level) : 0;
    case GroupingType::Upgradeable:
      return CanLevelUp(entry, collection.GetCardLevels()) ? 0 : 1;
    default:
      return 0;
  }
}

int32_t GetValueOrderForGrouping(int32_t key, GroupingType type) {
  switch (type) {
    case GroupingType::ClassAll:
    case GroupingType::Class:
      // The key of the unowned is no class and comes back unchanged.
      return DesignedCardClassFunction(key);
    case GroupingType::Health:
    case GroupingType::CardLevel:
      // By their key 0 these would come first; they go behind the other owned cards instead.
      return key == 0 ? kLastOfTheOwned : key;
    default:
      return key;
  }
}

// Groups with the same label end up in one section, so the label decides more than the text.
// `FriendPower` has no case here: its four keys all give the empty label, and its cards form a
// single section that is built up in the order of the keys.
std::string GetStringForGroupKey(int32_t key, GroupingType type) {
  const bool unowned = key == KNotOwnedSemaphore;
  switch (type) {
    case GroupingType::ClassAll:
      return CardUtilities::GetNameFromCardClass(CardClass(key));
    case GroupingType::Class:
      return unowned ? "Unowned" : CardUtilities::GetNameFromCardClass(CardClass(key));
    case GroupingType::Cost:
      // Asked before the limit on costs, so that unowned cards can't get the label of the very
      // expensive ones.
      if (unowned) return "Unowned";
      if (key > KArbitraryCostCatch) return std::string(noCostKey);
      [[fallthrough]];
    case GroupingType::CostAll:
      return fmt::format("<style=CoinIconNoBr>{}</style>", key);
    case GroupingType::Health:
      if (unowned) return "Unowned";
      if (key == 0) return std::string(noHealthKey);
      return fmt::format("<style=Health>{}</style>", key);
    case GroupingType::HealthAll:
      return key <= 0 ? std::string(noHealthKey) : fmt::format("<style=Health>{}</style>", key);
    case GroupingType::RecentlyUnlocked:
      return unowned ? "Unowned" : key == 0 ? "Activated" : "Researched";
    case GroupingType::CardLevel:
      return unowned ? "Unowned" : key == 0 ? "Researched" : std::to_string(key);
    case GroupingType::Upgradeable:
      return unowned ? "Unowned" : key == 0 ? "Upgrade Ready" : "More Bytes Required";
    default:
      return "";
  }
}

/// How many times the bytes that the player has would be needed.
float ProgressOf(const Entry& entry, const std::vector<CardLevelData>& levels) {
  // Having no bytes must be caught here, as they are the divisor below.
  if (!entry.activated || !entry.copy || entry.copy->Bytes == 0) return kNoProgress;
  const CardLevelData* next = LevelAt(levels, entry.copy->Level);
  // With 100 needed, 50 in hand give 2 and 200 give 0.5. At 1 or less there are enough, and the
  // smaller ratio comes first.
  return next ? float(next->BytesRequired) / float(entry.copy->Bytes) : kNoProgress;
}

void SetOrder(Entry& entry, GroupingType type, bool ignoreClass, const CardCollection& collection) {
  const CardDbRecord& card = *entry.card;
  const int64_t classPlace = DesignedCardClassFunction(int32_t(card.card_class));
  const int64_t cardType = int64_t(card.card_type);
  // All sort values stay equal, which leaves the order to the names.
  if (type == GroupingType::Name) return;
  if (type == GroupingType::RecentlyUnlocked) {
    // Cards that aren't activated share one date, so they stay in the order in which they came.
    entry.activatedAt =
        collection.GetPurchasedDateTime(uint32_t(card.card_template_id)).ToUtc().ticks;
  } else if (type == GroupingType::Upgradeable) {
    entry.progress = ProgressOf(entry, collection.GetCardLevels());
    // Among equal ratios the lower level goes first, and a card without a copy is ranked by the
    // semaphore.
    const int64_t level = entry.copy ? int64_t(entry.copy->Level) : KNotOwnedSemaphore;
    entry.order = {level, classPlace, cardType, card.cost, card.health};
  } else {
    // The 1 that is added keeps cards that cost nothing to activate behind the activated ones:
    // these have 0, those have 1.
    entry.order = {!entry.discovered, entry.activated ? 0 : int64_t(card.ActivationCost) + 1,
                   cardType,          card.cost,
                   card.health,       ignoreClass ? 0 : classPlace};
  }
}

// Names only settle what all sort values leave equal. Without `byName` such cards keep the order
// they had, because the sort is stable.
void Sort(std::vector<Entry>& entries, bool byName) {
  std::stable_sort(entries.begin(), entries.end(), [&](const Entry& a, const Entry& b) {
    if (a.activatedAt != b.activatedAt) return a.activatedAt > b.activatedAt;
    if (a.progress != b.progress) return a.progress < b.progress;
    if (a.order != b.order) return a.order < b.order;
    return byName && Alphabet::Compare(a.card->name, b.card->name) < 0;
  });
}
}  // namespace

// Gives the classes their order on screen, with `CardClassNil` ahead of the others listed. A
// number that isn't listed comes back as it is, and the key of the unowned relies on that. A class
// added to the enum needs a case here, or its raw number decides its place.
int32_t CardGroupingControl::DesignedCardClassFunction(int32_t inClass) {
  switch (CardClass(inClass)) {
    case CardClassNil:
      return -1;
    case CardClassEnergy:
      return 0;
    case CardClassDuvo:
      return 1;
    case CardClassFloral:
      return 2;
    case CardClassMoxie:
      return 3;
    case CardClassCosmic:
      return 4;
    case CardClassCyber:
      return 5;
    case CardClassMagic:
      return 6;
    case CardClassDistortion:
      return 7;
  }
  return inClass;
}

std::vector<CardSection> CardGroupingControl::GetCardGroups(const CardCollection& collection,
                                                            GroupingType type,
                                                            const CardList& inCards,
                                                            bool ignoreClass, bool reverse) {
  std::vector<Group> groups;
  // No record may be null. The sections will point to these same records, which therefore have to
  // outlive the result.
  for (const CardDbRecord* card : inCards) {
    const uint32_t id = uint32_t(card->card_template_id);
    Entry entry{card, collection.FindPlayerCard(id), collection.IsCardDiscovered(id),
                collection.IsCardPurchased(id)};
    SetOrder(entry, type, ignoreClass, collection);
    const int32_t key = GroupingFunction(entry, type, collection);
    auto group =
        std::find_if(groups.begin(), groups.end(), [&](const Group& g) { return g.key == key; });
    if (group == groups.end()) group = groups.insert(groups.end(), Group{key, {}});
    group->entries.push_back(entry);
  }
  // Has to be done before the sections are made, since they appear in the order in which their
  // first groups come.
  std::stable_sort(groups.begin(), groups.end(), [&](const Group& a, const Group& b) {
    return GetValueOrderForGrouping(a.key, type) < GetValueOrderForGrouping(b.key, type);
  });

  std::vector<CardSection> sections;
  for (Group& group : groups) {
    // Several groups can share a label, such as all that are very expensive.
    const std::string label = GetStringForGroupKey(group.key, type);
    // Two different costs above `KArbitraryCostCatch` are two groups with one label: the cheaper
    // opens the section, the dearer joins it.
    auto section = std::find_if(sections.begin(), sections.end(),
                                [&](const CardSection& each) { return each.Label == label; });
    if (section == sections.end()) {
      // A section carries its class only when grouped by `Class`; with `ClassAll` it has
      // `CardClassNil`, as do the unowned, whose key must not be turned into a class.
      const bool isClass = type == GroupingType::Class && group.key != KNotOwnedSemaphore;
      section = sections.insert(
          sections.end(), CardSection{label, {}, isClass ? CardClass(group.key) : CardClassNil});
    }
    Sort(group.entries, type != GroupingType::RecentlyUnlocked);
    for (const Entry& entry : group.entries) section->Cards.push_back(entry.card);
    if (reverse) std::reverse(section->Cards.begin(), section->Cards.end());
  }
  return sections;
}
