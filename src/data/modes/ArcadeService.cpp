/*
 * Sends what the player does at the arcade's machines and keeps the lists of machines in step with
 * the answers. The calls for single machines all go through `Operate`, which joins the request
 * with its price, its subject and its failure handling. An answer lands in `OnAnswer`, which puts
 * the machine's new state in place, tells the views, shows prizes that no view took and has the
 * player's belongings read again; a failure lands in `Fail`. Whether the service is loaded is read
 * off the multipliers, so `OnMachines` must leave at least one there and `Unload` must clear them.
 */
#include "data/modes/ArcadeService.h"

#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/missions/EventMissionService.h"
#include "data/missions/MissionsService.h"
#include "data/rewards/RewardService.h"
#include "data/shop/ShopDatabaseService.h"
#include "engine/Log.h"
#include "engine/reflect/Json.h"

REGISTER_DATABASE_SERVICE(ArcadeService);

namespace {
/// Filling a machine anew brings nothing by itself.
template <class Answer>
constexpr bool isPull = requires(Answer answer) {
  // Having a `Rewards` member is what makes an answer a pull. This is settled at compile time, so
  // `OnAnswer` can name `answer.Rewards` in a branch that doesn't exist for other answers.
  answer.Rewards;
};

/// In tokens.
template <class Request>
int64_t PriceOfPull(const ArcadeMachineInstance& machine, const Request& request,
                    const std::vector<int32_t>& multipliers) {
  // The branch is chosen by the request's type, so `request.Boost` is compiled only for requests
  // that have one.
  if constexpr (std::is_same_v<Request, BuyoutSingleRandomMachineRequest>) {
    return machine.BuyoutCost;
  } else if constexpr (requires { request.Boost; }) {
    // A negative boost becomes a huge index here and so counts as out of range too. With a pull
    // cost of 100 and the multipliers {1, 5}, boost 1 costs 500, while boosts 2 and -1 cost the
    // plain 100.
    const auto boost = size_t(request.Boost);
    return int64_t(machine.PullCost) * (boost < multipliers.size() ? multipliers[boost] : 1);
  } else {
    return machine.PullCost;
  }
}

/// How much the player has of all that machines give: by type and, for bytes, by card.
using Holdings = std::map<std::pair<std::string, int32_t>, int64_t>;

// Currencies stand under card id 0 and bytes under their card's id, so two snapshots can be
// compared key by key.
Holdings HoldingsOf(const Component& context) {
  Holdings holdings;
  for (const auto& [currency, balance] : context.GetService<CurrencyService>()->Balances())
    holdings[{RewardType::FromCurrency(currency), 0}] = balance;
  for (const auto& [id, card] : context.GetService<CardDatabaseService>()->PlayerCards())
    holdings[{std::string(RewardType::CardBytes), int32_t(id)}] = card.Bytes;
  return holdings;
}

/// The answer to a pull got lost, but not what it has brought.
void ShowGainsSince(const Component& context, Holdings before) {
  // `before` is a copy because looking up a missing key adds it with 0: a card that the player
  // didn't have then counts with all its bytes.
  std::vector<Reward> gains;
  for (const auto& [what, amount] : HoldingsOf(context)) {
    const int64_t gained = amount - before[what];
    // What has shrunk or stayed the same is no prize. If `before` says 900 tokens and there are
    // 950 now, 50 are shown.
    if (gained > 0)
      gains.push_back(
          {.Type = what.first, .Amount = int32_t(gained), .Data = {.Ids = {what.second}}});
  }
  if (!gains.empty()) context.GetService<RewardService>()->ShowRewardAnimation(std::move(gains));
}
}  // namespace

void ArcadeService::Initialize() {
  Listen(&ArcadeService::OnMachines);
  // Each answer is paired with the event that its machine's view waits for. The list to change
  // isn't named here: `OnAnswer` finds it by the type that `MachineOf` returns.
  Listen(&ArcadeService::OnAnswer<VendingMachineActivated, ActivateVendingMachineResponse>);
  Listen(
      &ArcadeService::OnAnswer<ClassVendingMachineActivated, ActivateClassVendingMachineResponse>);
  Listen(
      &ArcadeService::OnAnswer<SingleRandomMachineActivated, ActivateSingleRandomMachineResponse>);
  Listen(&ArcadeService::OnAnswer<SingleRandomMachineBoughtOut, BuyoutSingleRandomMachineResponse>);
  Listen(&ArcadeService::OnAnswer<BuyoutMachineActivated, ActivateBuyoutMachineResponse>);
  Listen(&ArcadeService::OnAnswer<VisibleRandomMachineActivated,
                                  ActivateVisibleRandomMachineResponse>);
  Listen(
      &ArcadeService::OnAnswer<ClassVendingMachineRefreshed, RefreshClassVendingMachineResponse>);
  Listen(
      &ArcadeService::OnAnswer<VisibleRandomMachineRefreshed, RefreshVisibleRandomMachineResponse>);
}

void ArcadeService::Unload() {
  _machines = {};
  // From here on `IsLoaded` is false, which makes `OnAnswer` and `ShowElsewhere` drop whatever
  // still arrives.
  _activationMultipliers.clear();
  DatabaseService::Unload();
}

void ArcadeService::OnMachines(const GetArcadeMachinesResponse& response) {
  // After an error the machines known so far stay.
  if (!response.Error.empty()) return LogError("{}", response.Error);
  // Emptied first, so that a machine which the response leaves out doesn't remain.
  _machines = {};
  ForEachKind(response, [this]<class M>(const std::vector<M>& machines) {
    Replace(ListOf<M>(_machines), machines, &M::Id);
  });
  _activationMultipliers = response.VendingMultipliers;
  // Without multipliers the service would still count as not loaded; a single 1 leaves the plain
  // price as it is.
  if (_activationMultipliers.empty()) _activationMultipliers = {1};
  ExecuteLoad(VendingMachinesReceived{});
}

std::string ArcadeService::Contents() const {
  // Both members that `OnMachines` fills are in the text, so a change in either of them shows.
  return ToJson(_machines) + ToJson(_activationMultipliers);
}

template <class Event, Command Answer>
void ArcadeService::OnAnswer(const Answer& answer) {
  if (!IsLoaded()) return;  // it was for a player who has gone
  if (!answer.Error.empty()) return LogError("{}", answer.Error);
  using Kind = std::remove_cvref_t<decltype(MachineOf(answer))>;
  // The answer carries the machine as it is after the deed, so it isn't worked out here. This
  // comes before the event, so that a view which reads `Machines()` while handling it finds the
  // new state.
  Replace(ListOf<Kind>(_machines), {MachineOf(answer)}, &Kind::Id);
  const bool isPlayed = DispatchEvent<Event>(answer);
  if constexpr (isPull<Answer>) {
    // A view that took the event shows the prizes itself; showing them here as well would show
    // them twice.
    if (!isPlayed) ShowElsewhere(answer.Rewards);
    AnalyticsWrapper::PublishNextCount(*this, AnalyticsWrapper::ArcadeMachinePull,
                                       StateKeys::kArcadeMachinePulls);
  }
  ExecuteLoad();  // after the event: the machine is busy with it now
  RefreshWhatPlayerHas();
}

// `OnAnswer` comes here too when nobody took its event. Without prizes no animation is started.
void ArcadeService::ShowElsewhere(const std::vector<Reward>& prizes) {
  // After a log-out they are nobody's.
  if (!IsLoaded() || prizes.empty()) return;
  GetService<RewardService>()->ShowRewardAnimation(AddUp(prizes));
}

// Called after a deed that worked and after a refused one, since a refusal may mean that what is
// held here is out of date.
void ArcadeService::RefreshWhatPlayerHas() {
  ReadAgain<CardDatabaseService, CurrencyService, MissionsService, EventMissionService>(*this);
  GetService<ShopDatabaseService>()->RefreshCardLevelShop();
}

// Three ways out. What was never sent has changed nothing and ends silently. An uncertain end only
// sends `ArcadeServiceError`, at once. A refusal has the machines and the player's belongings read
// again and explains itself in a pop-up, with the event following when that is closed.
template <Command Answer>
void ArcadeService::Fail(Ending how) {
  if (how == Ending::NotSent) return;
  LogError("nothing has come of {}", TypeOf<Answer>().name);
  // It may have worked all the same, which the open Byte Zone doesn't know.
  if (how != Ending::Refused) {
    DispatchEvent(ArcadeServiceError{});
    return;
  }
  Request();
  RefreshWhatPlayerHas();
  // A player who has left it has paid nothing, and may stand at another machine by now.
  if (!IsStillThere(*this)) return;
  // The pop-up may outlast the service, so it holds a `Ref` that is tested before use.
  const auto close = [me = Ref<ArcadeService>(*this)] {
    if (me) me->DispatchEvent(ArcadeServiceError{});
  };
  ShowFailure(
      *this, isPull<Answer> ? "Machine Activation Error" : "Machine Refresh Error",
      fmt::format("An error occurred during machine {}. Byte Zone will automatically close.",
                  isPull<Answer> ? "activation" : "refresh"),
      "OK", close);
}

// `Answer` determines the list of machines and whether this is a pull, `Request` the price. The
// machine's kind and id together name what is being asked about, so that machine 7 of one kind
// doesn't block machine 7 of another.
template <Command Answer, Command Request>
Asked<Answer> ArcadeService::Operate(uint32_t machineId, const Request& request) {
  // Each kind of machine counts its ids by itself.
  using Kind = std::remove_cvref_t<decltype(MachineOf(std::declval<const Answer&>()))>;
  const std::string machine = fmt::format("{} {}", typeid(Kind).name(), machineId);
  const std::type_info* underWay = AskingAbout(*this, machine);
  // A different request about the same machine, such as a refresh during a pull, ends here. The
  // same request once more is left to `Ask`.
  if (underWay && *underWay != typeid(Request)) return NotAsked<Answer>();
  const std::vector<Kind>& machines = ListOf<Kind>(_machines);
  const auto known = std::ranges::find(machines, machineId, &Kind::Id);
  // An id that isn't in the list is still asked for; currency and price then come from a default
  // machine.
  const Kind offer = known != machines.end() ? *known : Kind();
  // Pulls are paid in tokens, whereas each machine names the currency of its own refresh.
  const Currency currency = isPull<Answer> ? Currency::Token : offer.RefreshCurrency;
  // Taken before asking, with the price already off, as otherwise the price would hide tokens won.
  // With 1000 tokens, a price of 100 and a prize of 50, the balance ends at 950: compared with 900
  // that is a gain of 50, compared with 1000 it would look like a loss.
  Holdings left = HoldingsOf(*this);
  if constexpr (isPull<Answer>)
    left[{std::string(RewardType::Tokens), 0}] -=
        PriceOfPull(offer, request, _activationMultipliers);
  return Ask<Answer>(
      *this, request,
      {.Pays = GetService<CurrencyService>()->PaysWith(currency),
       .Subject = machine,
       .IsMine =
           [machineId](const Answer& answer) { return IsAbout(MachineOf(answer).Id, machineId); },
       .OnFailure =
           [this, left](const auto& reply) {
             this->Fail<Answer>(reply.How);
             // `Fail` has sent its event by now, so the error reaches the views before the gains
             // are shown.
             if (isPull<Answer> && reply.How == Ending::Unheard) ShowGainsSince(*this, left);
           }});
}

Asked<ActivateVendingMachineResponse> ArcadeService::ActivateVendingMachine(uint32_t machineId,
                                                                            int32_t boost) {
  return Operate<ActivateVendingMachineResponse>(
      machineId, ActivateVendingMachineRequest{.VendingMachineId = machineId, .Boost = boost});
}
Asked<ActivateClassVendingMachineResponse> ArcadeService::ActivateClassVendingMachine(
    uint32_t machineId, int32_t boost) {
  return Operate<ActivateClassVendingMachineResponse>(
      machineId,
      ActivateClassVendingMachineRequest{.ClassVendingMachineId = machineId, .Boost = boost});
}
Asked<ActivateSingleRandomMachineResponse> ArcadeService::ActivateSingleRandomMachine(
    uint32_t machineId) {
  return Operate<ActivateSingleRandomMachineResponse>(
      machineId, ActivateSingleRandomMachineRequest{.MachineId = machineId});
}
Asked<BuyoutSingleRandomMachineResponse> ArcadeService::BuyoutSingleRandomMachine(
    uint32_t machineId) {
  // The request's type makes `PriceOfPull` take the machine's `BuyoutCost` instead of its
  // `PullCost`.
  return Operate<BuyoutSingleRandomMachineResponse>(
      machineId, BuyoutSingleRandomMachineRequest{.MachineId = machineId});
}
Asked<ActivateBuyoutMachineResponse> ArcadeService::ActivateBuyoutMachine(
    uint32_t machineId, int32_t selectedTrackIndex) {
  return Operate<ActivateBuyoutMachineResponse>(
      machineId, ActivateBuyoutMachineRequest{.MachineId = machineId,
                                              .SelectedTrackIndex = selectedTrackIndex});
}
Asked<ActivateVisibleRandomMachineResponse> ArcadeService::ActivateVisibleRandomMachine(
    uint32_t machineId) {
  return Operate<ActivateVisibleRandomMachineResponse>(
      machineId, ActivateVisibleRandomMachineRequest{.MachineId = machineId});
}
Asked<RefreshClassVendingMachineResponse> ArcadeService::RefreshClassVendingMachine(
    uint32_t machineId) {
  return Operate<RefreshClassVendingMachineResponse>(
      machineId, RefreshClassVendingMachineRequest{.MachineId = machineId});
}
Asked<RefreshVisibleRandomMachineResponse> ArcadeService::RefreshVisibleRandomMachine(
    uint32_t machineId) {
  return Operate<RefreshVisibleRandomMachineResponse>(
      machineId, RefreshVisibleRandomMachineRequest{.MachineId = machineId});
}

DateTime ArcadeService::GetLatestExpiration() const {
  // The lowest value loses against any real expiration and is what remains when there are no
  // machines.
  DateTime latest = DateTime::Min();
  ForEachKind(_machines, [&](const auto& machines) {
    for (const auto& machine : machines) latest = std::max(latest, machine.Expiration);
  });
  return latest;
}

std::vector<DateTime> ArcadeService::Ends() const {
  std::vector<DateTime> ends;
  ForEachKind(_machines, [&](const auto& machines) {
    // One entry for each machine, unsorted and with duplicates.
    for (const auto& machine : machines) ends.push_back(machine.Expiration);
  });
  return ends;
}

int ArcadeService::GetMachineCount() const {
  size_t count = 0;
  ForEachKind(_machines, [&](const auto& machines) { count += machines.size(); });
  return int(count);
}
