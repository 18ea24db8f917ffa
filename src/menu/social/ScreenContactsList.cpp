/*
 * Shows three lists of people from PlayerContactsService, and sends friend requests and the choice
 * of being seen. Open, a change of tab and PlayerContactsUpdated lead to Refresh, which starts
 * ShowWhenLoaded; this picks the list by _activeTab and hands it to a ContactCardList. While the
 * player is still looking at what was shown last, the list first keeps everybody in place, and
 * takes its proper order once he scrolls. _shownAt decides between the two ways, and _refreshing
 * holds the one task that may be waiting.
 */
#include "menu/social/ScreenContactsList.h"

#include "core/ListenToAny.h"
#include "core/ShowPopup.h"
#include "core/StringExtensions.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/player/PlayerInfoService.h"
#include "data/social/PlayerContactsService.h"
#include "engine/device/Alphabet.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"
#include "menu/people/ScreenPlayerStatsInspector.h"
#include "menu/people/WidgetPlayerStats.h"
#include "menu/social/WidgetContactCard.h"
#include "net/Ask.h"
#include "net/ConnectionAlerts.h"
#include "net/NetworkedConnection.h"
#include "ui/kit/animation/TavoSpinner.h"
#include "ui/kit/scrolling/SmartScrollRect.h"
#include "ui/ways/Explain.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(ContactCardList);
REGISTER_COMPONENT(ScreenContactsList);

namespace {
ContactCardList::People InContactOrder(const ContactMap& contacts) {
  ContactCardList::People people;
  for (const auto& [id, person] : contacts) people.push_back(person);
  return ContactCardList::Sorted(std::move(people));
}

/// Those who are shown, with what is new about them, and then those who have come.
ContactCardList::People InPlace(ContactCardList::People shown, const ContactCardList::People& now) {
  // With A and B shown and B and C present now, the result is A, the new B, C. A is kept on
  // purpose: taking it out would move B under the player's finger.
  for (const PlayerInfoAndStats& each : now) {
    const auto place = std::ranges::find(shown, each.PlayerId, &PlayerInfoAndStats::PlayerId);
    place == shown.end() ? shown.push_back(each) : void(*place = each);
  }
  return shown;
}
}  // namespace

ContactCardList::People ContactCardList::Sorted(People people) {
  // Sorts by a pair: false comes before true, so those online lead, and the lower-case name
  // decides within each half. The keys are made once a person instead of at each comparison.
  std::map<uint32_t, std::pair<bool, std::string>> order;
  for (const PlayerInfoAndStats& each : people) {
    order[each.PlayerId] = {each.Presence.VisibilityId != PlayerVisibility::PlayerOnline,
                            Alphabet::ToLower(each.NameAndHash.GetDisplayName())};
  }
  std::ranges::stable_sort(
      people,
      {}, [&](const PlayerInfoAndStats& each) -> const auto& { return order.at(each.PlayerId); });
  return people;
}

void ContactCardList::Show(People people, People outgoing) {
  SmartScrollRect::Headers headings;
  // A heading takes a row of its own, so its row is the number of people above plus the headings
  // already placed. With 3 people and both headings, the first is at row 0 and the spacer at 3 + 1
  // = 4. The incoming heading must therefore be handled first.
  const auto head = [&](const Ref<Rect>& heading, size_t peopleAbove, bool isNeeded) {
    if (!heading) return;
    heading->GetObject().SetActive(isNeeded);
    if (isNeeded) headings.emplace(int(peopleAbove + headings.size()), heading);
  };
  // Both sizes have to be read before the lists are moved from, further down.
  head(_incomingHeading, 0, !people.empty());
  head(_outgoingSpacer, people.size(), !outgoing.empty());
  _people = std::move(people);
  _outgoing = std::move(outgoing);
  const size_t count = _people.size() + _outgoing.size();
  _nobody->SetActive(count == 0);

  // The index counts people without headings and runs on from _people into _outgoing: with 3
  // people, index 4 is _outgoing[1]. Cells are filled from the members, so these must be set
  // before the scroll shows anything.
  _scroll->RepositionAction = [this](int index, Rect& cell) {
    const size_t place = size_t(index), above = _people.size();
    cell.Get<WidgetContactCard>()->Initialize(place < above ? _people[place]
                                                            : _outgoing[place - above]);
  };
  _scroll->InPlace([&] {
    _scroll->Show(
        int(count), [this](Rect& cells) -> Component& { return Spawn(_cardTemplate, cells); },
        headings);
  });
}

Until ContactCardList::KeepPlacesUntilScrolled(const People& people, const People& outgoing) {
  // The conditions given to the cards read this set whenever they are checked, also those from
  // earlier calls. Somebody who comes back thus frees their card.
  _present.clear();
  for (const People* each : {&people, &outgoing}) {
    for (const PlayerInfoAndStats& person : *each) _present.insert(person.PlayerId);
  }
  Show(InPlace(_people, people), InPlace(_outgoing, outgoing));
  for (WidgetContactCard* card : GetWidgets<WidgetContactCard>()) {
    // The card may be another's by then.
    const auto isPresent = [=, this, gone = card->PlayerId()] {
      return card->PlayerId() != gone || _present.contains(gone);
    };
    if (!isPresent()) card->Get<BusyGroup>()->BusyUntil(isPresent);
  }
  const auto place = [this] { return _scroll->Content()->AnchoredPosition(); };
  // The position is noted after Show, so a shift made within Show does not count as scrolling.
  return Until([=, shown = place()] { return place() != shown; });
}

void ScreenContactsList::Enabled() {
  ListenToAny<PlayerContactsUpdated>(*this, &ScreenContactsList::Refresh);
  ListenToAny<NetworkReachabilityPopUpClosed>(*this, &ScreenContactsList::HideSpinner);
  Listen(&ScreenContactsList::OnVisibility);
  Listen(&ScreenContactsList::OnRequestSent);
}

void ScreenContactsList::Open() {
  if (!GetObject().IsActive()) {
    GetObject().SetActive(true);
    _group->SetAlpha(0);
  }
  // Open starts on the default tab; _activeTab has Contacts as its first value to go with it.
  _defaultTab->SetOn(true);
  _spinner->Show();
  FadeTo(*_group, 1, _fadeTime);
  GetService<AudioManagerService>()->PlaySfxUI("Menu Open");
  RequestData();
  // Set silently, because this only displays the choice that is kept; RepeatVisibility sends it to
  // the server.
  _onlineToggle->SetOnSilently(WantsToBeSeen());
  ShowVisibility(WantsToBeSeen());
  Run(RepeatVisibility());
  Refresh();
  Explain(*this, StateKeys::kFtueContacts);
}

void ScreenContactsList::ClickClose() {
  // Only the first call gets through; a second tap during the fade neither restarts it nor
  // destroys the object twice.
  if (std::exchange(_isClosing, true)) return;
  StopTweens(*_group);
  FadeTo(*_group, 0, _fadeTime).OnComplete(this, [this] { GetObject().Destroy(); });
  GetService<AudioManagerService>()->PlaySfxUI("Menu Close");
}

void ScreenContactsList::SetActiveTab(ContactsPage tab) {
  if (tab == _activeTab) return;
  // Must be set before RequestData and Refresh, which both read it to choose their list.
  _activeTab = tab;
  GetService<AudioManagerService>()->PlaySfxUI("Menu Swipe");
  _spinner->Show();
  _myContactsList->GetObject().SetActive(tab == ContactsPage::Contacts);
  _pendingContactsList->GetObject().SetActive(tab == ContactsPage::Pending);
  _recentOpponentsList->GetObject().SetActive(tab == ContactsPage::Recent);
  RequestData();
  Refresh();
}

void ScreenContactsList::RequestData() {
  auto* contacts = GetService<PlayerContactsService>();
  // No tab is shown before all lists have come once.
  if (!contacts->IsLoaded()) return contacts->Request();
  // Once everything has come, only the list in view is asked for again.
  switch (_activeTab) {
    case ContactsPage::Contacts:
      return contacts->RequestFriends();
    case ContactsPage::Pending:
      return contacts->RequestPending();
    case ContactsPage::Recent:
      return contacts->RequestRecent();
  }
}

void ScreenContactsList::Refresh() {
  // There he looks for whoever he accepted just before he turned to his friends.
  if (!IsStillThere(*this)) _shownAt.reset();
  // The earlier task may still be waiting for a scroll with lists that are now out of date. Left
  // running, it would later show them over the newer ones.
  _refreshing.Stop();
  _refreshing = Run(ShowWhenLoaded());
}

Task ScreenContactsList::ShowWhenLoaded() {
  const auto* contacts = GetService<PlayerContactsService>();
  co_await contacts->WaitForData();
  HideSpinner();
  ContactCardList* list = _myContactsList.Get();
  ContactCardList::People people, outgoing;
  if (_activeTab == ContactsPage::Contacts) {
    people = InContactOrder(contacts->Friends());
  } else if (_activeTab == ContactsPage::Pending) {
    list = _pendingContactsList.Get();
    people = InContactOrder(contacts->PendingReceived());
    outgoing = InContactOrder(contacts->PendingSent());
  } else {
    list = _recentOpponentsList.Get();
    people = contacts->RecentOpponents();
    // The opponents keep the order the service has them in, unlike the other two lists. Friends
    // are left out, since they have a tab of their own.
    std::erase_if(people, [&](const auto& each) { return contacts->IsFriend(each.PlayerId); });
  }
  // _shownAt is empty at the first showing and after a reset, and then the sorted list goes up at
  // once. Otherwise newcomers are added at the end, and the task waits here until the player
  // scrolls.
  if (_shownAt && _shownAt->IsHere()) co_await list->KeepPlacesUntilScrolled(people, outgoing);
  _shownAt.emplace(*this);
  list->Show(std::move(people), std::move(outgoing));
}

void ScreenContactsList::HideSpinner() {
  _spinner->Hide();
}

void ScreenContactsList::ClickAddContact() {
  const auto refuse = [this](const char* why) {
    ShowPopup(*this, "Error", {.BodyText = why, .CloseButton = true});
  };
  // Phones' keyboards add a blank after each word, even before the number.
  auto typed = PlayerNameAndHash::Parse(String_Extensions::Trim(_friendSearchInput->GetText()));
  if (!typed) return refuse("Could not complete request. Username must be in the format NAME#XXXX");
  typed->Name = String_Extensions::Trim(typed->Name);
  const PlayerNameAndHash& own = GetService<PlayerInfoService>()->LocalPlayerInfo().NameAndHash;
  // Name and number must both match: somebody else may have the same name with another number.
  if (typed->Name == own.Name && typed->HashId == own.HashId)
    return refuse("You cannot add yourself as a contact");
  // The text stays in the field until FriendRequestSent arrives, so that a handle which was
  // refused can be corrected.
  _addContact->While(GetService<PlayerContactsService>()->AddContact(*typed));
}

void ScreenContactsList::OnRequestSent(const FriendRequestSent& event) {
  _friendSearchInput->SetText("");
  // Makes Refresh sort the list at once; otherwise the new request would be added at the end until
  // the next scroll.
  _shownAt.reset();
  Refresh();
  if (IsStillThere(*this)) InspectPlayer(*this, event.PlayerInfo, ContactActions::Shown);
}

void ScreenContactsList::CopyPlayerIDToClipboard() {
  CopyHandle(GetService<PlayerInfoService>()->LocalPlayerInfo().NameAndHash, _IDCopiedConfirmation);
}

bool ScreenContactsList::WantsToBeSeen() const {
  const PlayerContactPresence& own = GetService<PlayerInfoService>()->LocalPlayerInfo().Presence;
  // The profile's own presence is passed as the default for a choice that was never stored;
  // whatever is not PlayerInvisible counts as wanting to be seen.
  return GetService<AppState>()->GetStateVariable(
      StateKeys::KOnlineToggleState, own.VisibilityId != PlayerVisibility::PlayerInvisible);
}

// The server forgets the choice with the session, so it hears it at every visit. A session that is
// still coming may bring a newer one, from another device.
Task ScreenContactsList::RepeatVisibility() {
  co_await Until([this] { return GetService<NetworkedConnection>()->IsConnected(); });
  // A request already under way is newer than the kept choice, which must not be sent after it.
  if (!IsAsking(*this, typeid(PlayerSetVisibilityRequest))) ToggleOnlineStatus(WantsToBeSeen());
}

void ScreenContactsList::ToggleOnlineStatus(bool isOnline) {
  StopTweens(*_onlineIndicator);
  // Fades out and in, a second each way, until OnVisibility stops it.
  _pulse = FadeTo(*_onlineIndicator, 0, 1).From(1.f).Loops(Forever, Loop::Yoyo);
  GetService<PlayerContactsService>()->SetVisibility(isOnline ? PlayerVisibility::PlayerOnline
                                                              : PlayerVisibility::PlayerInvisible);
}

void ScreenContactsList::OnVisibility(const PlayerVisibilityUpdated& event) {
  // Reads the kept choice instead of the event, so after an error the switch goes back to it.
  const bool isOnline = WantsToBeSeen();
  _pulse.Stop();
  // An answer may come after the time-out. While another is awaited, the switch is ahead of it.
  if (!event.Error.empty() || !IsAsking(*this, typeid(PlayerSetVisibilityRequest))) {
    _onlineToggle->SetOnSilently(isOnline);
  }
  ShowVisibility(isOnline);
}

void ScreenContactsList::ShowVisibility(bool isOnline) {
  const float light = isOnline ? 1 : 0.7f;
  // The full alpha also brings the indicator back from wherever the pulse left it.
  TintTo(*_onlineIndicator, {light, light, light, 1}, 0.1);
  TintTo(*_onlineLabel, {light, light, light, 1}, 0.1);
  _onlineLabel->SetText(isOnline ? "Online" : "Invisible");
  TintTo(*_onlineBackground, {1, 1, 1, isOnline ? 1.f : 0.f}, 0.3).Ease(Ease::OutCirc);
}
