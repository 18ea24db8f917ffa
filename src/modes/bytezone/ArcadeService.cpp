/*
 * Holds the machines that the server has named and sends it the pulls and refreshes. `OnMachines`
 * replaces the whole stock, while `OnAnswer` swaps in the one machine that an answer carries and
 * passes the answer on as an event. Requests go through `_busy`, sorted by kind and machine id,
 * and `Fail` runs when nothing has come of one. After an answer or a failure the player's cards
 * and currencies are read again.
 */
#include "modes/bytezone/ArcadeService.h"

#include "core/ShowPopup.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/state/StateKeys.h"
#include "data/RefreshServices.h"
#include "engine/Log.h"
#include "shop/ShopDatabaseService.h"

REGISTER_DATABASE_SERVICE(ArcadeService);

namespace {
/// In the place of the one with the same id, if there is one.
template <class M>
void Store(ArcadeMachines& all, const M& machine) {
  std::vector<M>& machines = ListOf<M>(all);
  const auto known = std::ranges::find(machines, machine.Id, &M::Id);
  if (known != machines.end()) {
    *known = machine;
  } else {
    machines.push_back(machine);
  }
}

/// Filling a machine anew brings nothing by itself.
template <class Answer>
constexpr bool isPull = requires(Answer answer) {
  // Decided by the type alone: an answer whose list is empty still counts as a pull.
  answer.Rewards;
};
}  // namespace

// Ties each answer to the event it is passed on as. An answer that isn't listed here would leave
// `_machines` as it was and raise no event.
void ArcadeService::Initialize() {
  Listen(&ArcadeService::OnMachines);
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
  _activationMultipliers.clear();
  for (auto& [kind, machines] : _busy) machines.Clear();
  DatabaseService::Unload();
}

// An error leaves the old stock in place. `ByteZoneBreadcrumb` reads the machines when it hears
// the event, so that goes out after they are stored. Without multipliers the list becomes {1} and
// is not left empty.
void ArcadeService::OnMachines(const GetArcadeMachinesResponse& response) {
  if (!response.Error.empty()) return LogError("{}", response.Error);
  _machines = {};
  ForEachKind(response, [this](const auto& machines) {
    for (const auto& machine : machines) Store(_machines, machine);
  });
  _activationMultipliers = response.VendingMultipliers;
  if (_activationMultipliers.empty()) _activationMultipliers = {1};
  DispatchEvent(VendingMachinesReceived{});
  ExecuteLoad();
}

// The order counts. The machine is stored before the event, so whoever handles that finds the new
// state. The cards are read again only after it, because `BeginSequence` still has to copy the old
// ones for the reveal.
template <class Event, Command Answer>
void ArcadeService::OnAnswer(const Answer& answer) {
  if (!IsLoaded()) return;  // it was for a player who has gone
  if (!answer.Error.empty()) return LogError("{}", answer.Error);
  BusyLike(answer).End(MachineOf(answer).Id);
  Store(_machines, MachineOf(answer));
  DispatchEvent<Event>(answer);
  if constexpr (isPull<Answer>) {
    AnalyticsWrapper::PublishNextCount(*this, AnalyticsWrapper::ArcadeMachinePull,
                                       StateKeys::kArcadeMachinePulls);
  }
  RefreshWhatPlayerHas();
}

void ArcadeService::RefreshWhatPlayerHas() {
  RefreshServices(*this, {"CardDatabaseService", "CurrencyService"});
  GetService<ShopDatabaseService>()->RefreshCardLevelShop();
}

// The machines are requested anew as well, since the stock held here may be behind the server's.
// `ArcadeServiceError` is left to the action of the popup's button.
template <Command Answer>
void ArcadeService::Fail() {
  LogError("nothing has come of {}", FindType(typeid(Answer))->name);
  Request();
  RefreshWhatPlayerHas();  // it may have been paid all the same
  ShowFailure(*this, isPull<Answer> ? "Machine Activation Error" : "Machine Refresh Error",
              fmt::format("An error occured during machine {}. Byte Zone will automatically close.",
                          isPull<Answer> ? "activation" : "refresh"),
              "OK", [this] { DispatchEvent(ArcadeServiceError{}); });
}

// The key is the type of the machine in the answer, because ids are unique only within a kind:
// vending machine 3 and buyout machine 3 have separate entries. A pull and a refresh of the same
// kind share one.
template <Command Answer>
Unanswered& ArcadeService::BusyLike(const Answer& answer) {
  return _busy[typeid(MachineOf(answer))];
}

// `Answer` can't be deduced, so the caller names it; an empty one is made just to pick the entry
// in `_busy`. The last function tells which machine an answer belongs to.
template <Command Answer, Command Request>
void ArcadeService::Operate(uint32_t machineId, const Request& request) {
  BusyLike(Answer()).template Ask<Answer>(
      *this, machineId, request, [this] { Fail<Answer>(); },
      [](const Answer& answer) { return MachineOf(answer).Id; });
}

void ArcadeService::ActivateVendingMachine(uint32_t machineId, int32_t boost) {
  Operate<ActivateVendingMachineResponse>(
      machineId, ActivateVendingMachineRequest{.VendingMachineId = machineId, .Boost = boost});
}
void ArcadeService::ActivateClassVendingMachine(uint32_t machineId, int32_t boost) {
  Operate<ActivateClassVendingMachineResponse>(
      machineId,
      ActivateClassVendingMachineRequest{.ClassVendingMachineId = machineId, .Boost = boost});
}
void ArcadeService::ActivateSingleRandomMachine(uint32_t machineId) {
  Operate<ActivateSingleRandomMachineResponse>(
      machineId, ActivateSingleRandomMachineRequest{.MachineId = machineId});
}
void ArcadeService::BuyoutSingleRandomMachine(uint32_t machineId) {
  Operate<BuyoutSingleRandomMachineResponse>(
      machineId, BuyoutSingleRandomMachineRequest{.MachineId = machineId});
}
void ArcadeService::ActivateBuyoutMachine(uint32_t machineId, int32_t selectedTrackIndex) {
  Operate<ActivateBuyoutMachineResponse>(
      machineId, ActivateBuyoutMachineRequest{.MachineId = machineId,
                                              .SelectedTrackIndex = selectedTrackIndex});
}
void ArcadeService::ActivateVisibleRandomMachine(uint32_t machineId) {
  Operate<ActivateVisibleRandomMachineResponse>(
      machineId, ActivateVisibleRandomMachineRequest{.MachineId = machineId});
}
// Only the id goes out: the price that the player has confirmed isn't part of the request.
void ArcadeService::RefreshClassVendingMachine(uint32_t machineId) {
  Operate<RefreshClassVendingMachineResponse>(
      machineId, RefreshClassVendingMachineRequest{.MachineId = machineId});
}
void ArcadeService::RefreshVisibleRandomMachine(uint32_t machineId) {
  Operate<RefreshVisibleRandomMachineResponse>(
      machineId, RefreshVisibleRandomMachineRequest{.MachineId = machineId});
}

// Without machines this is `DateTime::Min()`, which is later than no date noted before, so the
// breadcrumb sees nothing new in it.
DateTime ArcadeService::GetLatestExpiration() const {
  DateTime latest = DateTime::Min();
  ForEachKind(_machines, [&](const auto& machines) {
    for (const auto& machine : machines) latest = std::max(latest, machine.Expiration);
  });
  return latest;
}

// Summed over all kinds: two vending machines and one buyout machine give 3.
int ArcadeService::GetMachineCount() const {
  size_t count = 0;
  ForEachKind(_machines, [&](const auto& machines) { count += machines.size(); });
  return int(count);
}
