/*
 * Each answer from the server takes one path through here: the milestones are sorted and stored,
 * points and level are worked out from them, the rewards are spread over re-reads, new-content
 * marks and the road's list, and a task waits for a quiet menu to open the road. These steps share
 * `_newRewards`, which is also written to the app state so that it outlives the session. Its
 * `Since` tells that a road is still owed, and arriving in a scene starts the task again from
 * there. The lookups further down only search the sorted list.
 */
#include "data/progression/MilestoneService.h"

#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/SceneContainer.h"
#include "core/scenes/SceneLoader.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "core/state/NewContent.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/game/NewsFeedService.h"
#include "data/modes/ArcadeService.h"
#include "data/modes/PvpChallengeService.h"
#include "data/player/PlayerInfoService.h"
#include "data/progression/DiscoveryRoad.h"
#include "data/progression/JourneyService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "data/rewards/RewardScreens.h"
#include "data/rewards/RewardService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/Log.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "protocol/session/ChangeScene.h"

REGISTER_DATABASE_SERVICE(MilestoneService);
// Reflection knows the members named here and no others, so a field added to the struct has to be
// added here, too.
BOOST_DESCRIBE_STRUCT(RoadRewards, (),
                      (Since, BackgroundRewards, CutsceneRewards, NewPros, NewGameTypes,
                       ActivatedCards, Rebates, CardPacks, ProDeckIds, CurrencyRewards,
                       ResearcherRewards))
REGISTER_RECORD(RoadRewards);

namespace {
/// -1: none.
template <class F>
int LevelOf(const std::vector<PlayerMilestone>& milestones, F isIt) {
  // The position plus one is the level: a match in the first element gives 1, one in the third
  // gives 3.
  const auto found = std::ranges::find_if(milestones, isIt);
  return found == milestones.end() ? -1 : int(found - milestones.begin()) + 1;
}
// The pointer to member picks the list to search. `T` is deduced from the list and from `wanted`,
// so both must have exactly the same type.
template <class T>
int LevelThatGives(const std::vector<PlayerMilestone>& milestones,
                   std::vector<T> MilestoneRewards::*list, T wanted) {
  return LevelOf(milestones, [&](const PlayerMilestone& each) {
    return std::ranges::count(each.Rewards.*list, wanted) > 0;
  });
}

template <class... Services>
bool AreLoaded(const Component& asker) {
  return (asker.GetService<Services>()->IsLoaded() && ...);
}
}  // namespace

void MilestoneService::Initialize() {
  Listen(&MilestoneService::OnCheckPlayerMilestonesResponse);
  Listen(&MilestoneService::OnArrived);
}

// Rewards that were read back from the app state don't open the road by themselves; this does,
// once a scene is reached. A task that already runs waits for the menu on its own and isn't
// started twice.
void MilestoneService::OnArrived(const TransitionSceneEnded&) {
  if (_newRewards.Since && !_openingRoad.Running()) {
    _openingRoad = Run(ShowResearchRoad(*_newRewards.Since));
  }
}

void MilestoneService::Unload() {
  // This makes `IsLoaded` false, so the next answer counts as a first one and reads the kept
  // rewards again.
  _orderedMilestones.reset();
  _locationMilestoneIndices.clear();
  _currentResearchPoints = _currentResearchLevel = 0;
  // `ClearRewards` won't do here, as it would also write the empty record over the kept one.
  _newRewards = {};  // his phone keeps them until he is back
  _openingRoad.Stop();
  DatabaseService::Unload();
}

void MilestoneService::OnCheckPlayerMilestonesResponse(
    const CheckPlayerMilestonesResponse& response) {
  // A failed answer leaves milestones, points and rewards as they were.
  if (response.Result.Result != OperationResultType::OperationResultSuccess) {
    return LogError("OnMilestonesReceived Error received {}", response.Result.Error);
  }
  const uint32_t points = response.CurrentResearchPoints;
  // Has to be read before `SetMilestones`, which makes `IsLoaded` true. A first answer with 500
  // points reports 500 and 500, so no gain; a later one with 620 reports 620 and 500.
  const uint32_t previousPoints = IsLoaded() ? _currentResearchPoints : points;
  if (!IsLoaded()) {
    // Happens before `HandleRewards` appends to the lists, so what was left from last time stays
    // in front of what is new.
    FromJson(GetService<AppState>()->GetStateVariable(StateKeys::kRoadRewards, "{}"), _newRewards);
  }
  SetMilestones(response.AllMilestones);
  _currentResearchPoints = points;
  _currentResearchLevel =
      uint32_t(MilestoneExtensionMethods::GetLevel(*_orderedMilestones, points));
  DispatchEvent(PlayerMilestonesUpdated{.CurrentXp = points, .PreviousXp = previousPoints});

  // Where the answer doesn't say what came of a stop, that gives what the road promises there.
  auto given = response.RewardsByMilestone;
  // An id that is already there is left alone: with results for stop 3, and 3 and 4 achieved, only
  // 4 is filled in from the road.
  for (const PlayerMilestone& stop : response.Achieved) given.try_emplace(stop.Id, stop.Rewards);
  HandleRewards(given);
  if (!response.Achieved.empty()) {
    AnalyticsWrapper::PublishAnalyticsEvent(
        *this, AnalyticsWrapper::ResearchRoadLevelUp + std::to_string(_currentResearchLevel));
    // A road screen that is about to open shows these milestones, too.
    if (!std::ranges::all_of(response.Achieved, &PlayerMilestone::HideRevealSequence) &&
        !_openingRoad.Running()) {
      // An older start wins. If the road is still owed from 500 and the player now comes from 620,
      // it starts at 500 and covers both stretches.
      _newRewards.Since = _newRewards.Since.value_or(previousPoints);
      _openingRoad = Run(ShowResearchRoad(*_newRewards.Since));
    }
    // Comes after `Since` is set, so that the start is stored together with the rewards.
    KeepRewards();
  }
  ExecuteLoad();
}

// Emptying the record also drops `Since`, without which `OnArrived` doesn't open the road again.
void MilestoneService::ClearRewards() {
  _newRewards = {};
  KeepRewards();
}

void MilestoneService::KeepRewards() {
  GetService<AppState>()->SetStateVariable(StateKeys::kRoadRewards, ToJson(_newRewards));
}

void MilestoneService::SetMilestones(std::vector<PlayerMilestone> milestones) {
  // Levels are positions in this order: quotas of 300, 0 and 100 become levels 3, 1 and 2. Being
  // stable, the sort leaves milestones with equal quotas in the server's order.
  std::ranges::stable_sort(milestones, {},
                           [](const PlayerMilestone& each) { return each.Quotas.ResearchPoints; });
  _locationMilestoneIndices.clear();
  // The indices point into the sorted list, so they can only be collected after the sort.
  for (size_t i = 0; i < milestones.size(); ++i) {
    if (milestones[i].HasJourneyLocationRewards()) _locationMilestoneIndices.push_back(int32_t(i));
  }
  _orderedMilestones = std::move(milestones);
}

void MilestoneService::HandleRewards(
    const std::map<uint32_t, MilestoneRewards>& rewardsByMilestone) {
  // Without rewards nothing has changed, and nothing is read again.
  if (rewardsByMilestone.empty()) return;
  // These are read again whatever was given. The requests at the end depend on the kind of reward.
  ReadAgain<CurrencyService, CardDatabaseService, ProfessionalDatabaseService>(*this);
  GetService<ShopDatabaseService>()->RequestCardShop();
  ReadAgain<CosmeticDatabaseService, ArcadeService>(*this);
  GetService<PlayerInfoService>()->RequestLocalPlayerInfo();  // it counts his cards and skins
  // `all` decides what is read again, `shown` what the road gets. A hidden milestone counts only
  // for the first, so its money isn't held back either.
  MilestoneRewards all, shown;
  for (const auto& [id, rewards] : rewardsByMilestone) {
    // Looks in the new list, so `SetMilestones` must have run. An id that isn't on the road gives
    // the empty milestone with its default flags.
    const PlayerMilestone& milestone = GetMilestone(id);
    MarkNewContent(milestone, rewards);
    all.AddRewards(rewards);
    if (!milestone.HideRevealSequence) shown.AddRewards(rewards);
  }
  Gather(shown);
  if (!all.GrantGameTypes.empty()) GetService<PlayerInfoService>()->RequestUnlockedFeatures();
  if (!all.ProDeckIds.empty()) ReadAgain<DeckDatabaseService>(*this);
  if (!all.JourneyLocations.empty()) ReadAgain<JourneyService>(*this);
  if (!all.PvpChallengeIds.empty()) ReadAgain<PvpChallengeService>(*this);
}

void MilestoneService::MarkNewContent(const PlayerMilestone& milestone,
                                      const MilestoneRewards& rewards) {
  auto* markers = GetService<NewContentPlayerPreference>();
  // What a new player begins with isn't news to him.
  if (!milestone.IsFreeMilestone()) {
    for (const ResearchPack& pack : rewards.ResearchPacks) {
      // Id 0 means that no card came out of the pack, so there is none to mark.
      if (pack.Result.CardId == 0) continue;
      markers->AddRecords({eNewContentType::Card, int(pack.Result.CardId)});
    }
  }
  // A place is marked under both types: place 7 gets one record as a place and one for its pack.
  // This applies to free milestones as well.
  for (eNewContentType type :
       {eNewContentType::JourneyLocation, eNewContentType::LocationResearchPack}) {
    std::vector<NewContentRecord> records;
    for (uint32_t location : rewards.JourneyLocations) records.push_back({type, int(location)});
    if (!records.empty()) markers->AddRecords(records);
  }
}

void MilestoneService::Gather(const MilestoneRewards& rewards) {
  // Appending keeps what earlier answers brought and the player hasn't seen yet.
  const auto append = [](auto& to, const auto& from) {
    to.insert(to.end(), from.begin(), from.end());
  };
  append(_newRewards.BackgroundRewards, rewards.BackgroundRewards);
  append(_newRewards.CutsceneRewards, rewards.CutsceneRewards);
  // Pros that the database doesn't know are left out: of 4 and 99, with only 4 known, 4 is added.
  append(_newRewards.NewPros,
         GetService<ProfessionalDatabaseService>()->FilterActive(rewards.GrantPros));
  // What everybody begins with is no news, unless it comes with something that is.
  const auto isEarned = [this](GameType type) { return GetLevelForGameTypeUnlock(type) > 1; };
  // A type at level 1 doesn't count, nor does one that no milestone brings, at -1; one at level 4
  // does. A single such type adds the whole list.
  if (std::ranges::any_of(rewards.GrantGameTypes, isEarned)) {
    append(_newRewards.NewGameTypes, rewards.GrantGameTypes);
  }
  for (const ResearchPack& pack : rewards.ResearchPacks) GatherPack(pack);
  append(_newRewards.ProDeckIds, rewards.ProDeckIds);
  append(_newRewards.ResearcherRewards, rewards.ResearcherRewards);

  std::vector<Reward> money;
  for (const GrantCurrency& grant : rewards.GrantCurrencies) {
    const Currency currency = CurrencyService::ParseCurrency(grant.CurrencyType);
    // A currency that can't be parsed costs only this one grant; the others are still gathered.
    if (currency == Currency::Unknown) {
      LogError(
          "[MilestoneService] error parsing GrantCurrencies for current milestone, currency={}",
          grant.CurrencyType);
      continue;
    }
    money.push_back({.Id = kUnlistedRewardId,
                     .Type = RewardService::CurrencyToRewardType(currency),
                     .Amount = grant.Amount});
  }
  // Card bytes belong to one card, so its id travels along in the data.
  for (const GrantCardByte& grant : rewards.GrantCardBytes) {
    money.push_back({.Id = kUnlistedRewardId,
                     .Type = std::string(RewardType::CardBytes),
                     .Amount = grant.Amount,
                     .Data = {.Ids = {int32_t(grant.CardId)}}});
  }
  // Has to stand before the researchers' gifts join `money`. They have a list of their own and
  // would otherwise be shown a second time as currency.
  append(_newRewards.CurrencyRewards, money);

  // The counters get it when it flies there, at the end of the road.
  for (const ResearcherReward& gift : rewards.ResearcherRewards) money.push_back(gift.GetMoney());
  // `money` holds only what this call brought. Passing `CurrencyRewards` instead would hand over
  // earlier amounts again.
  GetService<CurrencyService>()->HoldBack(money);
}

// Sorts a pack by its outcome. With card 12 as content and result, it goes to `ActivatedCards`
// without a rebate and to `Rebates` with one; with several cards as content it goes to
// `CardPacks`.
void MilestoneService::GatherPack(const ResearchPack& pack) {
  const uint32_t card = pack.Result.CardId;
  if (card == 0 && pack.Result.RebateType.empty()) return;  // nobody has said what was in it
  // Tested before the card's id, so a pack of several cards is kept even when its result names
  // only a rebate.
  if (pack.Contents.CardIds.size() > 1) {
    _newRewards.CardPacks.push_back(pack);
  } else if (card == 0 || pack.Contents.CardIds.empty()) {
    return;  // there is nothing to show
  } else if (pack.Result.RebateType.empty()) {
    _newRewards.ActivatedCards.push_back(card);
  } else {
    const Currency given = CurrencyService::ParseCurrency(pack.Result.RebateType);
    // The reference is good only until `Rebates` grows again, so the details are filled in right
    // away.
    Reward& rebate = _newRewards.Rebates.emplace_back(
        Reward{.Type = RewardType::FromCurrency(given), .Amount = int32_t(pack.RebateAmount)});
    if (given == Currency::CardByte) rebate.Data.Ids = {int32_t(card)};
    if (given == Currency::WildByte) {
      rebate.Metadata.SubDescription =
          "This card is at its highest level. These are good on any other.";
    }
  }
}

// Runs across many frames and may be stopped at any wait. The points are passed by value because
// they must outlast the caller.
Task MilestoneService::ShowResearchRoad(uint32_t previousResearchPoints) {
  co_await Until([this] { return IsTimeForRoad(); });
  // A card's new level, which may have brought the points, is celebrated first, and what was kept
  // for the player's arrival is told. Both are still on the way.
  co_await Pause(0.3);
  // The pause gives other screens time to come up, so what held before it must be tested again.
  co_await Until([this] { return IsTimeForRoad(); });
  auto* screens = GetService<ScreenManager>();
  // Lives on the heap, shared with the callbacks, because a screen may arrive after this task has
  // been stopped and its locals are gone.
  const auto hasCome = std::make_shared<bool>(false);
  // Marks the screen as come even if the menu isn't ready. The task then ends without a road,
  // `Since` stays set, and the next arrival tries again.
  const auto open = [=, this](IDiscoveryRoad& road) {
    *hasCome = true;
    // It may have come late, when he is in a match.
    if (IsMenuReady()) road.Open(previousResearchPoints);
  };
  // An open one comes forward when it is its turn.
  if (screens->TryGet<IDiscoveryRoad>(open)) co_return;
  // A failure sets the flag as well, otherwise the wait below would never end and `IsOpeningRoad`
  // would stay true.
  screens->Get<IDiscoveryRoad>(open, {.OnFailed = [hasCome] { *hasCome = true; }});
  co_await Until([hasCome] { return *hasCome; });
}

bool MilestoneService::IsMenuReady() const {
  const auto* scenes = GetService<SceneLoader>();
  if (scenes->IsLoading() || scenes->CurrentScene() != SceneLoader::kMenuSceneName) {
    return false;
  }
  // The scene can have the right name before its controller is there, so a missing one counts as
  // not ready.
  const auto* menu = GetObject().Root().Find<ISceneController>();
  return menu && menu->IsReady();
}

bool MilestoneService::IsTimeForRoad() const {
  // The rewards are drawn with what was just asked for. Pop-ups would cover them, and a PLAY that
  // still waits leads away. The player first sees what he has been given just now: those screens
  // count as soon as they are loaded, other covers only while they are seen.
  auto* screens = GetService<ScreenManager>();
  // Looked up afresh at each test, so covers that have appeared since the last one are noticed.
  const std::vector<ICoversRoad*> above = GetObject().Root().FindAll<ICoversRoad>();
  return IsMenuReady() && !screens->TryGet<IRewardsCollected>() &&
         !screens->TryGet<IProRewardCollected>() &&
         AreLoaded<CurrencyService, CardDatabaseService, CosmeticDatabaseService, ArcadeService,
                   ProfessionalDatabaseService>(*this) &&
         GetService<ShopDatabaseService>()->HasShelves() &&
         !GetService<NewsFeedService>()->CurrentArticle() &&
         !GetService<DeckDatabaseService>()->IsAboutToPlay() &&
         std::ranges::none_of(above, &ICoversRoad::CoversRoad);
}

const std::vector<PlayerMilestone>& MilestoneService::OrderedMilestones() const {
  // Gives callers something to refer to before the first answer; a local one would be gone on
  // return.
  static const std::vector<PlayerMilestone> none;
  return _orderedMilestones ? *_orderedMilestones : none;
}

int MilestoneService::GetLevelForProUnlock(int32_t proId) const {
  return LevelThatGives(OrderedMilestones(), &MilestoneRewards::GrantPros, proId);
}
int MilestoneService::GetLevelForGameTypeUnlock(GameType gameType) const {
  return LevelThatGives(OrderedMilestones(), &MilestoneRewards::GrantGameTypes, gameType);
}
int MilestoneService::GetLevelForProDeckUnlock(uint32_t deckId) const {
  return LevelThatGives(OrderedMilestones(), &MilestoneRewards::ProDeckIds, deckId);
}
// The journey has signed ids and the rewards unsigned ones, hence the cast.
int MilestoneService::GetLevelForJourneyLocationUnlock(int32_t locationId) const {
  return LevelThatGives(OrderedMilestones(), &MilestoneRewards::JourneyLocations,
                        uint32_t(locationId));
}
// A district opens with its earliest place: levels 7, -1 and 4 give 4. It stays -1 when no
// milestone brings one of its places.
int MilestoneService::GetLevelForJourneyDistrictUnlock(int32_t districtId) const {
  int first = -1;
  for (const JourneyLocation& location :
       GetService<JourneyService>()->GetDistrictLocations(districtId)) {
    const int level = GetLevelForJourneyLocationUnlock(location.Id);
    if (level > 0 && (first < 0 || level < first)) first = level;
  }
  return first;
}

// Compares ids, so a copy of a milestone will do. The -1 for none becomes 0.
int MilestoneService::GetMilestoneLevel(const PlayerMilestone& milestone) const {
  return std::max(0, LevelOf(OrderedMilestones(),
                             [&](const PlayerMilestone& each) { return each.Id == milestone.Id; }));
}

const PlayerMilestone& MilestoneService::GetMilestone(uint32_t milestoneId) const {
  static const PlayerMilestone none;
  const auto found = std::ranges::find(OrderedMilestones(), milestoneId, &PlayerMilestone::Id);
  return found == OrderedMilestones().end() ? none : *found;
}

// Counts milestones that open places, not the places, so two places at one stop share a number.
// With such stops at indices 1, 4 and 6, a place from index 4 is number 2. If none matches, the
// full count comes back.
int MilestoneService::GetLocationNumber(uint32_t locationId) const {
  int number = 0;
  for (int32_t index : _locationMilestoneIndices) {
    ++number;
    const auto& locations = OrderedMilestones()[size_t(index)].Rewards.JourneyLocations;
    if (std::ranges::count(locations, locationId) > 0) break;
  }
  return number;
}

bool MilestoneService::ReachedPackResearchRequirementForCard(int32_t cardId) const {
  // Having exactly the required points is enough.
  return _currentResearchPoints >=
         GetService<CardDatabaseService>()->GetResearchRequirement(cardId);
}

// Returns a copy, which stays good after the next answer. The first milestone on the road with
// this pack wins.
ResearchPack MilestoneService::GetResearchPackFromMilestone(uint32_t researchPackId) const {
  for (const PlayerMilestone& milestone : OrderedMilestones()) {
    const auto& packs = milestone.Rewards.ResearchPacks;
    const auto found = std::ranges::find(packs, researchPackId, &ResearchPack::Id);
    if (found != packs.end()) return *found;
  }
  return {};
}
