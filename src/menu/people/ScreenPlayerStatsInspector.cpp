/*
 * Opens player profiles from several places and keeps the pop-up in step with friendship. The
 * inspector is filled once by Initialize, and each piece of contact news then starts a fresh check
 * of whether the number behind the name may be seen. InspectPlayer and InspectPlayerStats both
 * open it through ScreenManager, the first with figures, the second, used in a match, without. The
 * observer at the end stands apart and shows a pro's picture for a published id.
 */
#include "menu/people/ScreenPlayerStatsInspector.h"

#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/scenes/ScreenManager.h"
#include "data/game/FeatureService.h"
#include "data/player/PlayerInfoService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "data/social/PlayerContactsService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Control.h"
#include "menu/people/ContactInteractions.h"
#include "menu/people/WidgetPlayerStats.h"
#include "menu/profile/PlayerStatsFullScreen.h"
#include "menu/profile/ProfileChoiceScreens.h"
#include "protocol/match/MatchPlayers.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/TextObservers.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(ScreenPlayerStatsInspector);
REGISTER_COMPONENT(InspectPlayerStats);
REGISTER_COMPONENT(ProFigureObserver);

void ScreenPlayerStatsInspector::Initialize(const PlayerInfoAndStats& playerInfo,
                                            bool showFullProfile, bool showContact) {
  _playerInfo = playerInfo;
  const bool isLocalPlayer =
      playerInfo.PlayerId == GetService<PlayerInfoService>()->LocalPlayerInfo().PlayerId;
  // Where there are whole profiles, the player's own is edited there.
  const bool hasFullProfiles =
      GetService<FeatureService>()->FeatureEnabled(FeatureLevers::FullDetailProfile);
  // With the feature on, the player's own pop-up has the way to the full profile, if asked for,
  // and no edit button; with it off, it has the edit button alone. Somebody else's never has the
  // edit button.
  _fullProfileBtn->SetActive(hasFullProfiles && showFullProfile);
  _editBtn->SetActive(!hasFullProfiles && isLocalPlayer);

  GetObject().SetActive(true);
  _screen->Open();
  // Both widgets take the opposite of the flags here: one asks whether to hide the extra figures,
  // the other whether to protect the card.
  _widgetPlayerStats->Initialize(playerInfo, !showFullProfile);
  _contactInteractions->Initialize(playerInfo, !showContact);
  // Other players start without the number, and it appears only when the contacts confirm the
  // friendship.
  ShowHash(isLocalPlayer);
  FollowFriendship();
}

void ScreenPlayerStatsInspector::Enabled() {
  ListenToAny<PlayerContactsUpdated>(*this, &ScreenPlayerStatsInspector::FollowFriendship);
}

void ScreenPlayerStatsInspector::FollowFriendship() {
  // Ends a check that is still waiting, so that repeated news doesn't pile up several of them.
  StopTasks();
  const uint32_t own = GetService<PlayerInfoService>()->LocalPlayerInfo().PlayerId;
  // The player's own number was already shown by Initialize and doesn't depend on contacts.
  if (_playerInfo.PlayerId != own) Run(RevealHashToFriends());
}

Task ScreenPlayerStatsInspector::RevealHashToFriends() {
  auto* contacts = GetService<PlayerContactsService>();
  // Contacts that nobody has asked for yet would never arrive, and the wait below would not end.
  if (!contacts->IsLoaded()) contacts->Request();
  co_await contacts->WaitForData();
  // This also takes the number away again when a friendship ends while the pop-up is open.
  ShowHash(contacts->IsFriend(_playerInfo.PlayerId));
}

void ScreenPlayerStatsInspector::ShowHash(bool shown) {
  for (PlayerNameDataObserver* name : GetObject().FindAll<PlayerNameDataObserver>()) {
    name->SetShowHash(shown);
    // It takes that over with the next name.
    name->GetDataSubject()->Set(PlayerNameDataElement(_playerInfo));
  }
}

void ScreenPlayerStatsInspector::Close() {
  // The object goes only when the screen has finished closing; sooner would cut that short.
  _screen->Close([this] { GetObject().Destroy(); });
}

void ScreenPlayerStatsInspector::OnClickEdit() {
  OpenProfileChoice<ScreenSelectPlayerCardTheme>(*this);
}

void ScreenPlayerStatsInspector::OnClickFullProfile() {
  OpenFullProfile(*this, _playerInfo);
}

void InspectPlayer(const Component& context, const PlayerInfoAndStats& player,
                   ContactActions actions) {
  context.GetService<ScreenManager>()->Get<ScreenPlayerStatsInspector>(
      [player, actions](ScreenPlayerStatsInspector& inspector) {
        // The figures are always shown this way; only the contact buttons are up to the caller.
        inspector.Initialize(player, true, actions == ContactActions::Shown);
      });
}

void OpenFullProfile(const Component& context, const PlayerInfoAndStats& player) {
  // The player is copied into the callback, which may outlive the caller's reference.
  context.GetService<ScreenManager>()->Get<PlayerStatsFullScreen>(
      [player](PlayerStatsFullScreen& profile) {
        profile.GetObject().SetActive(true);
        profile.Init(player);
        profile.Open();
      });
}

void InspectPlayerStats::Enabled() {
  Button& button = *Get<Button>();
  button.SetInteractable(true);
  button.clicked.Add(this, &InspectPlayerStats::Inspect);
  Listen(&InspectPlayerStats::OnPlayerInfo);
}

void InspectPlayerStats::OnPlayerInfo(const SetPlayerInfoCommand& command) {
  // The command names the player it is about, so each side of the match keeps only its own.
  if (PlayerOwner::IdOf(*this) == command.PlayerId) _playerInfo = command.Info;
}

void InspectPlayerStats::Inspect() {
  // The computer's opponents have no profile.
  if (!_playerInfo.IsValid()) return;
  GetService<ScreenManager>()->Get<ScreenPlayerStatsInspector>(
      [player = _playerInfo](ScreenPlayerStatsInspector& inspector) {
        // Neither the extra figures and the full profile nor the friendship buttons are offered
        // from here.
        inspector.Initialize(player, false, false);
      });
}

void ProFigureObserver::UpdateState() {
  const ProfessionalDbRecord& pro =
      GetService<ProfessionalDatabaseService>()->GetRecord(TypedData()->Value());
  Image& image = Target(_image);
  // A record with id 0 stands for no pro, so the image goes dark and the earlier picture is let
  // go.
  if (pro.id == 0) {
    _picture.Forget();
    return image.SetEnabled(false);
  }
  // The image is on only if the picture could be shown, so a failed load leaves no empty frame.
  _picture.Show(*this, image, AssetLoaderExtensionMethods::GetProfessionalAssetKey(pro.Name, false),
                [&image](bool shown) { image.SetEnabled(shown); });
}
