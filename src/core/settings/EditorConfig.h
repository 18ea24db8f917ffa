#pragma once

#include "core/settings/ServerLocation.h"

/// The switches that a developer's editor can set. A built client has these values and no others.
namespace EditorConfig {
constexpr int Pref_DefaultServer = 0;
constexpr bool Pref_DownloadRemoteAssets = false;
/// The screen is divided into this many upright strips, one for each game.
constexpr int Pref_NumberOfClients = 1;
constexpr bool Pref_EnableAudioSwitching = false;
constexpr bool Pref_AlwaysVisitLoginOnBoot = false;
constexpr bool Pref_AutoSizeGameView_Enabled = false;
/// Whether the connection starts afresh after more than 30 s without focus, or in the background.
constexpr bool Pref_OnFocusReconnect_Enabled = false;
constexpr bool Pref_OnPauseReconnect_Enabled = true;
constexpr bool Pref_SaveCommandSessionsToDisk = false;
constexpr int Pref_AutoSizeGameView_AspectX = 9;
constexpr int Pref_AutoSizeGameView_AspectY = 18;

constexpr eServerLocation TargetedServer = eServerLocation(Pref_DefaultServer);
}  // namespace EditorConfig
