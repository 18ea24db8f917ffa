/*
 * Lets developers list, read, save and delete scenarios and play any of them. The handlers that
 * need scenarios read them anew through AllScenarios, and changes go through EditData, so there is
 * no copy here to keep up to date. Ids from kFirstOwnScenarioId on belong to scenarios made here;
 * lower ones can be changed but not deleted. PlayAnyScenario stands in front of the journey's own
 * handler and passes on what belongs to a node.
 */
#include "protocol/devtools/Scenarios.h"

#include <boost/json/parse.hpp>
#include <boost/json/serialize.hpp>

#include "protocol/lobby/MatchRequests.h"
#include "server/Service.h"
#include "server/match/Hall.h"
#include "server/match/Plans.h"

namespace server {
namespace {
// AllScenarios reads the same record by its name without the slash; the two have to agree, or
// saved scenarios wouldn't be found.
const std::string kScenarioPlace = "/GetScenarioDataResponse";
/// The game's own have smaller ones. The carousel and the journey name those, so they must stay.
constexpr int32_t kFirstOwnScenarioId = 9001;

std::map<int32_t, ScenarioData> AllScenarios(const Player& player) {
  std::map<int32_t, ScenarioData> scenarios;
  for (const auto& [id, stored] : player.Find("GetScenarioDataResponse")->as_object()) {
    GetScenarioDataResponse answer;
    FromJson(boost::json::serialize(stored), answer);
    // Entries without an id are left out, since 0 is what SaveScenario takes for a new one. The
    // map is sorted by id, which it uses to find the highest.
    if (answer.ScenarioData.Id != 0) scenarios[answer.ScenarioData.Id] = answer.ScenarioData;
  }
  return scenarios;
}

GetAllScenarioMetadataResponse ListScenarios(Player& player,
                                             const GetAllScenarioMetadataRequest& request) {
  std::vector<ScenarioMetadata> list;
  for (const auto& [id, scenario] : AllScenarios(player)) {
    if (scenario.Active || request.IncludeInactive) {
      list.push_back({id, scenario.Name, scenario.Description});
    }
  }
  return {.AllMetadata = std::move(list)};
}

GetScenarioOptionsResponse ListScenarioOptions(Player& player, const GetScenarioOptionsRequest&) {
  const match::Catalogue& catalogue = player.GetHall().GetCatalogue();
  // 0 leaves a side what it would have anyway.
  GetScenarioOptionsResponse options{.Professionals = {{0, "Their own"}},
                                     .Decks = {{0, "Their own"}}};
  for (const auto& pro : catalogue.pros) options.Professionals.push_back({pro.id, pro.DisplayName});
  for (const auto& deck : catalogue.readyMadeDecks) {
    options.Decks.push_back({int32_t(deck.Id), deck.Name});
  }
  for (const auto& map : catalogue.maps) {
    // A map's id is its place in the catalogue, counted from 1: the size is read before the push,
    // so the first gets 1 and the third 3.
    options.Maps.push_back({int32_t(options.Maps.size() + 1), map.name});
  }
  return options;
}

GetScenarioDataResponse GetScenario(Player& player, const GetScenarioDataRequest& request) {
  // An unknown id gives an empty scenario and no error, because [] adds one to the temporary map.
  return {.ScenarioData = AllScenarios(player)[request.ScenarioID]};
}

SaveScenarioDataResponse SaveScenario(Player& player, const SaveScenarioDataRequest& request) {
  const auto known = AllScenarios(player);
  ScenarioData scenario = request.ScenarioData;
  if (scenario.Name.empty()) return {.Error = "A scenario needs a name."};
  if (scenario.PlayerData.size() != 2) return {.Error = "A scenario has two players."};
  // An id that isn't 0 has to exist already, so a client can't pick the number of a new scenario.
  if (scenario.Id != 0 && !known.contains(scenario.Id))
    return {.Error = "There is no such scenario."};
  if (scenario.Id == 0) {
    // With 120 as the highest known id the new one gets 9001; with 9004 it gets 9005.
    scenario.Id = std::max(kFirstOwnScenarioId, known.empty() ? 0 : known.rbegin()->first + 1);
  }
  // Stored inside a whole response, as that is the form in which AllScenarios reads each entry.
  player.GetHall().EditData().Edit(
      kScenarioPlace, scenario.Id,
      boost::json::parse(ToJson(GetScenarioDataResponse{.ScenarioData = scenario})));
  return {.ScenarioData = scenario};
}

DeleteScenarioResponse DeleteScenario(Player& player, const DeleteScenarioRequest& request) {
  const int32_t id = request.ScenarioID;
  if (!AllScenarios(player).contains(id)) return {.Error = "There is no such scenario."};
  if (id < kFirstOwnScenarioId)
    return {.Error = "The journey or a daily challenge plays this one."};
  player.GetHall().EditData().Edit(kScenarioPlace, id, nullptr);
  return {};
}

/// Without a node of the journey, any scenario is a practice match.
void PlayAnyScenario(Player& player, const MatchPlayJourneyRequest& request) {
  // Looked up by the request's type. That entry has to be another handler than this one, or the
  // call would come back here without end.
  if (request.NodeId != 0) return Service::Handlers().at(typeid(request))(player, request);
  std::optional<match::Plan> plan =
      PlanOfScenario(player, GameType::Practice, request.ScenarioId, match::Difficulty::Normal);
  if (!plan) return match::Refuse(player);
  if (Admit(*plan)) player.GetHall().Begin(std::move(*plan));
}

const Service scenarios{ForDevelopers{}, ListScenarios,  ListScenarioOptions, GetScenario,
                        SaveScenario,    DeleteScenario, PlayAnyScenario};
}  // namespace
}  // namespace server
