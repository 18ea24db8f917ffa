#pragma once

#include <optional>
#include <set>
#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/motion/Tween.h"
#include "net/presence/Place.h"
#include "protocol/players/PlayerInfoAndStats.h"
#include "ui/screens/WidgetOwner.h"

class BusyGroup;
class Graphic;
class GroupFade;
class InputField;
class SmartScrollRect;
class TavoSpinner;
class Text;
class Toggle;
class WidgetContactCard;
struct FriendRequestSent;
struct PlayerVisibilityUpdated;

/// People's cards, one below the other. However many there are, only a screenful is made.
class ContactCardList : public WidgetOwner {
 public:
  using People = std::vector<PlayerInfoAndStats>;

  /// Those who are online first, and then by their names.
  static People Sorted(People people);
  /// `outgoing` follow below a heading of their own. The list stays where it is scrolled to.
  void Show(People people, People outgoing = {});
  /// The same for a player who may be about to tap somebody: those whom he sees keep their places;
  /// any who have gone stay, too, but take no more taps; those who have come follow. `co_await` it:
  /// the player has scrolled.
  Until KeepPlacesUntilScrolled(const People& people, const People& outgoing);

  /// The player whose profile opens, when several are still on their way.
  uint32_t LastTapped = 0;

 private:
  // Set in the template.
  Ref<SmartScrollRect> _scroll;
  Template<WidgetContactCard> _cardTemplate;
  Ref<Rect> _incomingHeading = MayBeMissing;
  Ref<Rect> _outgoingSpacer = MayBeMissing;
  Ref<Object> _nobody;

  People _people, _outgoing;
  std::set<uint32_t> _present;  // whoever else is shown has gone

  BOOST_DESCRIBE_CLASS(ContactCardList, (WidgetOwner), (), (),
                       (_scroll, _cardTemplate, _incomingHeading, _outgoingSpacer, _nobody))
};

enum class ContactsPage : int32_t { Contacts, Pending, Recent };

/// Friends, requests for friendship and the latest opponents, on three tabs. Above them the player
/// copies his own handle, asks somebody else's to be friends, and says whether he wants to be seen.
class ScreenContactsList : public Component,
                           public ICoversMenu,
                           public IHasPages,
                           public IFadesAway {
 public:
  void Open();
  void ClickClose();
  void Close() override { ClickClose(); }
  bool IsClosing() const override { return _isClosing; }

  ContactsPage ActiveTab() const { return _activeTab; }
  int CurrentPage() const override { return int(_activeTab); }
  void SetActiveTab(ContactsPage tab);
  void TabMyContacts(bool) { SetActiveTab(ContactsPage::Contacts); }
  void TabPendingRequests(bool) { SetActiveTab(ContactsPage::Pending); }
  void TabRecentOpponents(bool) { SetActiveTab(ContactsPage::Recent); }

  void ClickAddContact();
  void CopyPlayerIDToClipboard();
  void ToggleOnlineStatus(bool isOnline);

  void Enabled() override;

 private:
  void RequestData();
  void Refresh();
  Task ShowWhenLoaded();
  void HideSpinner();
  bool WantsToBeSeen() const;
  Task RepeatVisibility();
  void ShowVisibility(bool isOnline);
  void OnVisibility(const PlayerVisibilityUpdated& event);
  void OnRequestSent(const FriendRequestSent& event);

  // Set in the template.
  Ref<GroupFade> _group;
  Ref<TavoSpinner> _spinner;
  Ref<Toggle> _defaultTab;
  Ref<Object> _IDCopiedConfirmation;
  Ref<ContactCardList> _myContactsList, _pendingContactsList, _recentOpponentsList;
  Ref<Toggle> _onlineToggle;
  Ref<Graphic> _onlineIndicator, _onlineBackground;
  Ref<Text> _onlineLabel;
  Ref<InputField> _friendSearchInput;
  Ref<BusyGroup> _addContact;
  Seconds _fadeTime = 0.2;

  ContactsPage _activeTab = ContactsPage::Contacts;
  std::optional<Place> _shownAt;
  TaskHandle _refreshing;
  Tween _pulse;  // of the indicator, until the server has answered

  bool _isClosing = false;

  BOOST_DESCRIBE_CLASS(ScreenContactsList, (Component),
                       (ClickClose, TabMyContacts, TabPendingRequests, TabRecentOpponents,
                        ClickAddContact, CopyPlayerIDToClipboard, ToggleOnlineStatus),
                       (),
                       (_group, _spinner, _defaultTab, _IDCopiedConfirmation, _myContactsList,
                        _pendingContactsList, _recentOpponentsList, _onlineToggle, _onlineIndicator,
                        _onlineBackground, _onlineLabel, _friendSearchInput, _addContact,
                        _fadeTime))
};
