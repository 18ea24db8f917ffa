/*
 * Shows a player's name, rank and figures, and keeps them current while the widget is enabled.
 * Initialize fills it and decides whether the name can be copied; later news goes through
 * InitStats again, from the friends list for a friend and from PlayerInfoService for the local
 * player. The extended widget adds its own figures on top of that.
 */
#include "menu/people/WidgetPlayerStats.h"

#include "core/ListenToAny.h"
#include "data/player/PlayerInfoService.h"
#include "data/social/PlayerContactsService.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/device/Format.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "menu/profile/PlayerProfileDataSubject.h"
#include "progression/ranks/WidgetRanking.h"

REGISTER_COMPONENT(WidgetPlayerStats);
REGISTER_COMPONENT(WidgetPlayerStatsExtended);

void CopyHandle(const PlayerNameAndHash& player, const Ref<Object>& confirmation) {
  Device::Current().SetClipboard(player.ToString());
  // The handle is copied even where the template has no confirmation to show.
  if (!confirmation) return;
  // From its beginning, even when it is still playing.
  confirmation->SetActive(false);
  confirmation->SetActive(true);
}

void WidgetPlayerStats::Enabled() {
  ListenToAny<PlayerContactsUpdated>(*this, &WidgetPlayerStats::FollowFriend);
  ListenToAny<LocalPlayerInfoUpdated>(*this, &WidgetPlayerStats::FollowLocalPlayer);
}

void WidgetPlayerStats::Initialize(const PlayerInfoAndStats& playerInfoAndStats,
                                   bool hideExtraStats) {
  if (!playerInfoAndStats.IsValid()) {
    Hide(true);
    return LogError("Null/invalid player info supplied to {}", GetObject().Name());
  }
  InitStats(playerInfoAndStats);
  // A run for the earlier player may still be waiting for the contacts; it is stopped so that only
  // the newest one sets the button.
  _offeringCopy.Stop();
  if (_copyIDButton) _offeringCopy = Run(OfferCopying());
  for (const Ref<Object>& figures : {_rankedWinsRoot, _skinsCollectedRoot, _tavosRoot}) {
    if (figures && hideExtraStats) figures->SetActive(false);
  }
  Show(true);
}

// Runs again with each update, not just at the start, so it should hold only what may be repeated.
void WidgetPlayerStats::InitStats(const PlayerInfoAndStats& playerInfo) {
  _playerInfo = playerInfo;
  _playerData->SetPlayerData(playerInfo);
  _rankBadge->ShowRating(playerInfo.Details.Stats.Rating);
}

void WidgetPlayerStats::Fade(bool shows, bool instant) {
  GroupFade& fade = GetObject().GetOrAdd<GroupFade>();
  // A fade still under way would go on changing the alpha against the new one.
  StopTweens(fade);
  // Touches follow at once, not at the end of the fade, so a widget that is fading out can't be
  // pressed any more.
  fade.SetInteractable(shows);
  fade.SetBlocksTouches(shows);
  if (instant) return fade.SetAlpha(shows ? 1 : 0);
  FadeTo(fade, shows ? 1 : 0, _fadeTime);
}

bool WidgetPlayerStats::IsLocalPlayer() const {
  // Without a player this is false, which FollowLocalPlayer relies on.
  return _playerInfo &&
         _playerInfo->PlayerId == GetService<PlayerInfoService>()->LocalPlayerInfo().PlayerId;
}

Task WidgetPlayerStats::OfferCopying() {
  // The local player can copy at once. For others the button stays hidden until the contacts have
  // arrived, and comes back only for a friend.
  _copyIDButton->SetActive(IsLocalPlayer());
  if (IsLocalPlayer()) co_return;
  const auto* contacts = GetService<PlayerContactsService>();
  co_await contacts->WaitForData();
  _copyIDButton->SetActive(contacts->IsFriend(_playerInfo->PlayerId));
}

void WidgetPlayerStats::CopyPlayerIDToClipboard() {
  if (_playerInfo) CopyHandle(_playerInfo->NameAndHash, _IDCopiedConfirmation);
}

void WidgetPlayerStats::FollowFriend() {
  if (!_playerInfo || IsLocalPlayer()) return;
  const ContactMap& friends = GetService<PlayerContactsService>()->Friends();
  const auto found = friends.find(_playerInfo->PlayerId);
  // When the friendship ends the button goes, but the last known figures stay.
  if (_copyIDButton) _copyIDButton->SetActive(found != friends.end());
  if (found != friends.end()) InitStats(found->second);
}

void WidgetPlayerStats::FollowLocalPlayer() {
  if (IsLocalPlayer()) InitStats(GetService<PlayerInfoService>()->LocalPlayerInfo());
}

// An empty value hides the text rather than leaving a blank line, and a text that the template
// lacks is skipped.
void WidgetPlayerStats::SetTextAndActiveState(const Ref<Text>& inText, const std::string& inValue) {
  if (!inText) return;
  inText->GetObject().SetActive(!inValue.empty());
  if (!inValue.empty()) inText->SetText(inValue);
}

void WidgetPlayerStatsExtended::InitStats(const PlayerInfoAndStats& playerInfo) {
  WidgetPlayerStats::InitStats(playerInfo);
  const PlayerDetails& details = playerInfo.Details;
  // A count of 0 becomes "0", which isn't empty, so the figure stays visible. Only the wins are
  // put into this text.
  SetTextAndActiveState(_textWinsAndLosses, std::to_string(details.Stats.Wins));
  SetTextAndActiveState(_textTavos, Format::Number(details.Stats.Tavos, "N0"));
  SetTextAndActiveState(_textTavosToday, std::to_string(details.TavosToday));
  SetTextAndActiveState(_textSkinsCollected, std::to_string(details.SkinsCollected));
}
