/*
 * Draws the head of a mission section, counts down to its end and handles the purchase of new
 * missions for the daily and weekly groups. Init stores the group id, and RefreshMissions later
 * uses it to look up price and currency afresh through RerollOf. A refresh passes the checks on
 * currency first, and then the state of the missions decides between a warning, a question and
 * buying at once. Both popups carry a test that tells whether what they say still holds.
 */
#include "progression/missions/MissionHubSubheader.h"

#include "cards/missions/MissionWidgets.h"
#include "core/DateTimeExtensions.h"
#include "core/ShowPopup.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/missions/MissionsService.h"
#include "data/shop/PurchaseService.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "shop/currency/RaisedCounters.h"
#include "ui/popups/PopUpScreen.h"
#include "ui/text/TextAutoStyler.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(MissionHubSubheader);

namespace {
/// New missions for one of the two timed lists.
struct Reroll {
  Currency currency;
  uint32_t cost;
  const char* question;
  const char* adjective;
  // Refers to the service it was made from, which must outlive every copy, including the one in
  // the popup's button.
  std::function<void()> buy;

  std::string Price() const { return TextAutoStyler::FormatCost(std::to_string(cost), currency); }
};

// Empty for a group that can't be bought anew, which is also how Init decides whether to show the
// button. Cost and currency are those at the time of the call, so they have to be asked for again
// later.
std::optional<Reroll> RerollOf(std::string_view group, MissionsService& missions) {
  if (group == Mission::GroupDaily) {
    return Reroll{missions.DailyRefreshCurrency(), missions.DailyRefreshCost(), "Refresh Dailies",
                  "daily", [&missions] { missions.RefreshDailyMissions(); }};
  }
  if (group != Mission::GroupWeekly) return {};
  return Reroll{missions.WeeklyRefreshCurrency(), missions.WeeklyRefreshCost(), "Refresh Weeklies",
                "weekly", [&missions] { missions.RefreshWeeklyMissions(); }};
}

// The actions copy what they need from the reroll, because it is a local of RefreshMissions and is
// gone by the time the player presses the button.
PopupData RerollConfirmation(const Reroll& reroll, std::function<bool()> isCurrent) {
  return {
      .BodyText = Texts::Say(
          "Refresh {0} missions for {1} <style={2}></style>.\n\n<b>WARNING!</b> Your missions will "
          "still expire at the designated time and you will lose any uncollected rewards.",
          {Texts::Say(reroll.adjective), reroll.cost,
           CurrencyService::GetIconNameStyleFromCurrency(reroll.currency)}),
      .ButtonTexts = {Texts::Say("REFRESH {0}", {reroll.Price()})},
      .CloseButton = true,
      .ColorScheme = PopupData::ColorSchemeOptions::CurrencyShop,
      .ButtonActions = {[buy = reroll.buy](PopUp&) { buy(); }},
      .InitializeAction =
          [currency = reroll.currency](PopUp& popUp) {
            popUp.GetObject().GetOrAdd<RaisedCounters>().Raise({currency});
          },
      .IsCurrent = std::move(isCurrent)};
}
}  // namespace

void MissionHubSubheader::Init(const std::string& sectionName, DateTime expiration,
                               const std::string& groupId) {
  _groupId = groupId;
  _title->SetText(sectionName);
  // The hub calls Init again on sections it keeps. Without this the old countdown would go on
  // writing its own time into the same text.
  StopTasks();
  // An empty list has no end.
  _timeRemaining->GetObject().SetActive(expiration != DateTime::Max());
  Run(CountDown(expiration));

  // Only Group is filled in, so the card id can come from nothing else. 0 counts as no card, and
  // the icon's path is then built from the group: "Daily" gives "Missions/SectionIcon_Daily".
  const int32_t cardId = Mission{.Group = groupId}.GetCardId();
  AssetLoaderExtensionMethods::ShowWhenLoaded(
      *_icon, cardId != 0
                  ? GetService<CardDatabaseService>()->GetRecord(cardId).GetSpriteAssetPath()
                  : "Missions/SectionIcon_" + groupId);

  const auto reroll = RerollOf(groupId, *GetService<MissionsService>());
  _refreshButton->SetActive(reroll.has_value());
  if (!reroll) return;
  // A cost of 0 reads as FREE, and RefreshMissions then skips its checks on currency.
  _refreshButtonPrice->SetText(reroll->cost == 0 ? "FREE" : reroll->Price());
  _refreshButton->Get<BusyGroup>()->SetPrice(reroll->cost, reroll->currency);
}

// Has no end of its own and runs until its task is stopped. With 5 minutes 42 seconds left it
// waits 43 seconds and wakes at 4:59. Past the expiration the difference is negative, is raised to
// 0, and the text is renewed once a second; the added 1 keeps the pause from ever being 0.
Task MissionHubSubheader::CountDown(DateTime expiration) {
  while (true) {
    _timeRemaining->SetText(DateTimeExtensions::ToTimeRemainingString(expiration, false));
    // Until just after the minute has changed.
    co_await Pause(std::max((expiration - DateTime::UtcNow()).Seconds(), 0) + 1);
  }
}

void MissionHubSubheader::Appear() {
  // A lasting state rather than a trigger, so the hub can call this after each redraw without
  // starting anything over.
  _sectionAnimation->Set("Bool", true);
}

void MissionHubSubheader::PlayIntro() {
  _sectionAnimation->Trigger("Intro");
}

void MissionHubSubheader::StartMissions() {
  for (MissionWidget* row : _content->GetObject().FindAll<MissionWidget>()) row->Start();
}

void MissionHubSubheader::RefreshMissions() {
  auto* service = GetService<MissionsService>();
  // Asked for anew, as the cost may have changed since Init drew the button.
  const auto reroll = RerollOf(_groupId, *service);
  if (!reroll) return;
  if (reroll->cost > 0) {
    // Ends without a message. Too small a balance is a different case, found by Shortfall below.
    if (!CurrencyService::HasBalance(reroll->currency)) return;
    auto* purchases = GetService<PurchaseService>();
    if (const int32_t missing = purchases->Shortfall(reroll->currency, reroll->cost); missing > 0) {
      // The missing amount goes to the exchange, not the full price. The refresh ends here, and
      // nothing in this method takes it up again afterwards.
      return purchases->ShowDivudaExchange({reroll->currency, missing}, UiRoot::Of(GetObject()));
    }
  }

  const std::vector<Mission>& missions = service->MissionsOf(_groupId);
  const auto rewardWaits = [](const Mission& each) { return each.IsFinished() && !each.Claimed; };
  // What is said here isn't about the missions after these, and must not throw those away. Nor is
  // it about another price. It goes with the list: a match may end behind it.
  const auto isCurrent = [list = Ref(this), service, group = _groupId, missions,
                          price = reroll->Price()] {
    // Missions are compared by id alone and in order, so progress on the same missions leaves the
    // popup valid, while a mission added or replaced makes it stale.
    constexpr auto kId = &Mission::PlayerDataId;
    // The list is tested first, so nothing else is asked once it has gone. The reroll can be read
    // unchecked because RerollOf decides by the group alone, and this group had one.
    return list && RerollOf(group, *service)->Price() == price &&
           std::ranges::equal(service->MissionsOf(group), missions, {}, kId, kId);
  };
  // One finished but unclaimed mission is enough to block the purchase. Otherwise a single
  // unfinished one brings up the question. If all are finished and claimed, or there are none,
  // nothing can be lost and the purchase is made at once.
  if (std::ranges::any_of(missions, rewardWaits)) {
    ShowPopup(*this, "Unclaimed Rewards",
              {.BodyText = Texts::Say("You have unclaimed your rewards from your {0} Missions! "
                                      "Claim them before refreshing.",
                                      {Texts::Say(_groupId)}),
               .CloseButton = true,
               .ColorScheme = PopupData::ColorSchemeOptions::Warning,
               .IsCurrent = isCurrent});
  } else if (!std::ranges::all_of(missions, &Mission::IsFinished)) {
    ShowPopup(*this, reroll->question, RerollConfirmation(*reroll, isCurrent));
  } else {
    reroll->buy();
  }
}
