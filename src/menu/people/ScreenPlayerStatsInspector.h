#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "protocol/players/PlayerInfoAndStats.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/PictureLoad.h"
#include "ui/binding/ValueElements.h"

class ContactInteractions;
class Image;
class OverlayScreen;
class WidgetPlayerStats;
struct SetPlayerInfoCommand;

/// A player's profile in a pop-up, over the menu or a match. The number behind the name is only
/// shown to the player and to friends.
class ScreenPlayerStatsInspector : public Component, public ICoversMenu {
 public:
  /// Opens it. `showFullProfile`: with the figures, and the way to all the rest. `showContact`:
  /// with the buttons that make and end a friendship.
  void Initialize(const PlayerInfoAndStats& playerInfo, bool showFullProfile, bool showContact);
  void Close() override;
  void OnClickEdit();
  void OnClickFullProfile();

  void Enabled() override;

 private:
  void FollowFriendship();
  Task RevealHashToFriends();
  void ShowHash(bool shown);

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Ref<WidgetPlayerStats> _widgetPlayerStats;
  Ref<Object> _editBtn;
  Ref<Object> _fullProfileBtn;
  Ref<ContactInteractions> _contactInteractions;

  PlayerInfoAndStats _playerInfo;

  BOOST_DESCRIBE_CLASS(ScreenPlayerStatsInspector, (Component),
                       (Close, OnClickEdit, OnClickFullProfile), (),
                       (_screen, _widgetPlayerStats, _editBtn, _fullProfileBtn,
                        _contactInteractions))
};

enum class ContactActions { Hidden, Shown };
/// Opens the pop-up with all of a player's figures.
void InspectPlayer(const Component& context, const PlayerInfoAndStats& player,
                   ContactActions actions);
/// Opens a player's whole profile.
void OpenFullProfile(const Component& context, const PlayerInfoAndStats& player);

/// Makes the button beside it, on one side of a match, open the profile of whoever plays there.
class InspectPlayerStats : public Component {
 public:
  void Enabled() override;

 private:
  void OnPlayerInfo(const SetPlayerInfoCommand& command);
  void Inspect();

  PlayerInfoAndStats _playerInfo;

  BOOST_DESCRIBE_CLASS(InspectPlayerStats, (Component), (), (), ())
};

/// The whole figure of the pro whose id is published; nothing for none.
class ProFigureObserver : public DataObserver<IntDataElement> {
  void UpdateState() override;

  Ref<Image> _image = MayBeMissing;
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(ProFigureObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _image))
};
