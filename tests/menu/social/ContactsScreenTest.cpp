/*
 * Checks the contact list from its sorting rule up to the cards and marks on the phone. The
 * sorting is called directly; the other tests play a game and send answers through the event
 * dispatcher, as if the server had given them. After such an event the list gets a moment of play
 * before its texts are read.
 */
#include <gtest/gtest.h>

#include "core/GameEventDispatcher.h"
#include "data/social/PlayerContactsService.h"
#include "engine/device/Device.h"
#include "menu/social/ScreenContactsList.h"
#include "menu/social/WidgetContactCard.h"
#include "tests/harness/Friends.h"
#include "tests/harness/Game.h"

namespace {
TEST(ContactsScreen, OrdersByPresenceAndThenByTheNameThatIsShown) {
  using enum PlayerVisibility;
  const auto person = [](uint32_t id, PlayerNameAndHash name, PlayerVisibility visibility) {
    return PlayerInfoAndStats{
        .NameAndHash = name, .PlayerId = id, .Presence = {.VisibilityId = visibility}};
  };
  std::vector<uint32_t> order;
  for (const PlayerInfoAndStats& each : ContactCardList::Sorted({
           person(1, {.Name = "Bo"}, PlayerOffline),
           person(2, {.Name = "Zed"}, PlayerOnline),
           person(3, {.Name = "al"}, PlayerInvisible),
           person(4, {.Name = "Abe", .NameOverride = "mia"}, PlayerOnline),
           person(5, {.Name = "Kit"}, PlayerOnline),
       })) {
    order.push_back(each.PlayerId);
  }
  // Online players come first as Kit, mia, Zed. Player 4 is placed by the override, since Abe
  // would stand before Kit, and case is ignored, since a plain comparison would put Zed before
  // mia.
  EXPECT_EQ(order, (std::vector<uint32_t>{5, 4, 2, 3, 1}));
}

TEST(ContactsScreen, ALongListHasAScreenfulOfCardsAndStaysWhereItIsScrolledTo) {
  harness::Game game;
  harness::MakeFriends(game.InHand(), 500);
  harness::Phone& phone = game.Begin();
  phone.Tap("Contacts");
  phone.See("Friend 001");
  // There can't be a card per friend: 500 friends must do with fewer than 20.
  EXPECT_LT(phone.See("MyContactsList").FindAll<WidgetContactCard>(Search::All).size(), 20u);

  phone.Swipe("MyContactsList", {0, -900});
  game.Play(4);
  EXPECT_FALSE(phone.Sees("Friend 001"));
  const std::string seen = phone.TextOf("MyContactsList > Name[3]");
  // News about the contacts must not throw the list back to its top, so the same place shows the
  // same name before and after.
  phone.Container().DispatchEvent(PlayerContactsUpdated{});
  game.Play(0.2);
  EXPECT_EQ(phone.TextOf("MyContactsList > Name[3]"), seen);

  phone.Tap("Own > Copy");
  EXPECT_EQ(phone.GetDevice().GetClipboard(), "Momo#4207");
}

TEST(ContactsScreen, EachMarkComesAndGoesWithItsCauseAndMarkupInANameIsShown) {
  harness::Game game;
  harness::Phone& phone = game.Begin();
  const auto hear = [&](const auto& answer) { phone.Container().DispatchEvent(answer); };
  phone.See("Contacts > Requests");
  // An answer with empty lists takes the mark away.
  hear(GetPendingContactsDataResponseV2{});
  phone.DontSee("Contacts > Requests");
  phone.See("Contacts > FriendsOnline");
  hear(GetContactsDataResponseV2{});
  phone.DontSee("Contacts > FriendsOnline");

  const PlayerInfoAndStats loud{.NameAndHash = {"<size=300>Al", "", 1234}, .PlayerId = 9};
  hear(GetPendingContactsDataResponseV2{.PendingReceived = {{9, loud}}});
  phone.See("Contacts > Requests");
  phone.DontSee("Contacts > FriendsOnline");

  phone.Tap("Contacts");
  game.Play(0.5);
  // Gives the tagged name the id of a card that is already on show.
  PlayerInfoAndStats first = loud;
  first.PlayerId = phone.See("MyContactsList").Find<WidgetContactCard>()->PlayerId();
  hear(GetContactsDataResponseV2{.Friends = {{first.PlayerId, first}}});
  game.Play(0.2);
  EXPECT_EQ(phone.TextOf("MyContactsList > Name"), "<size=300>Al");
}
}  // namespace
