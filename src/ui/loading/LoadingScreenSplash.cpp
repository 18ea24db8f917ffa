/*
 * Fades a group of elements in and out as the loading screen, and runs the load actions once it is
 * opaque. Each frame it decides whether to show the notes about a missing network or a silent
 * server, while progress events drive the bar, the excuse and the version line. Whether the group
 * blocks touches doubles as the mark that it is fading out.
 */
#include "ui/loading/LoadingScreenSplash.h"

#include "core/settings/ServerEnvironment.h"
#include "engine/device/Device.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "net/NetworkedConnection.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(LoadingScreenSplash);

namespace {
constexpr Seconds kFade = 0.25;
constexpr Seconds kUntilExcuse = 3;
constexpr Seconds kUntilUnheard = 5;
}  // namespace

void LoadingScreenSplash::Created() {
  Listen(&LoadingScreenSplash::OnProgress);
  _progressBar->SetActive(false);
  _excuse->SetActive(false);
  // The base class listens for show and hide and switches the object off, so this call can't be
  // left out.
  LoadingScreen::Created();
}

void LoadingScreenSplash::Enabled() {
  // Otherwise the time spent hidden would count as silence.
  _waitsSince = GetWorld().Time().realNow;
}

void LoadingScreenSplash::EachFrame() {
  // The base class drops requests here whose context is gone.
  LoadingScreen::EachFrame();
  const bool isOffline = Device::Current().GetReachability() == Reachability::None;
  _offline->SetActive(isOffline);
  // As the game starts there is no connection yet, and this isn't the place to make it.
  NetworkedConnection* connection = nullptr;
  const Seconds now = GetWorld().Time().realNow;
  // Without a connection service the server counts as heard, so the wait begins only once there is
  // one. Last heard at 10 s, the note appears after 15 s.
  const bool isHeard = !ServiceLocator::I()->TryGet(this, connection) ||
                       connection->IsConnected() || connection->Arriving() > 0;
  if (isHeard) _waitsSince = now;
  _unheard->SetActive(!isOffline && !_excuse->IsActive() && now - _waitsSince > kUntilUnheard);
}

void LoadingScreenSplash::ShowLoadingScreen() {
  _fading.Stop();
  // Has to come before touches are blocked again, since IsFading reads just that. A fade-out cut
  // short at 0.4 jumps back to 1, and the load actions run at once.
  if (IsFading() && _loginGroup->Alpha() > 0) _loginGroup->SetAlpha(1);
  _loginGroup->SetBlocksTouches(true);
  // As the game starts it is there already: nothing else has been seen yet.
  if (_loginGroup->Alpha() >= 1) return RunLoadActions();
  _fading =
      FadeTo(*_loginGroup, 1, kFade).Unscaled().OnComplete(this, [this] { RunLoadActions(); });
}

bool LoadingScreenSplash::IsFading() const {
  return !_loginGroup->BlocksTouches();
}

void LoadingScreenSplash::HideLoadingScreen() {
  _loginGroup->SetBlocksTouches(false);
  _fading = FadeTo(*_loginGroup, 0, kFade).Unscaled().OnComplete(this, [this] { Vanish(); });
  _assetProgress->Set(ProgressDataElement(0, 1));
  _progressBar->SetActive(false);
  _excuse->SetActive(false);
}

void LoadingScreenSplash::OnProgress(const AssetLoader::AssetLoadingProgressed& progress) {
  if (!progress.Synchronous) return;
  const Seconds now = GetWorld().Time().realNow;
  // The clock restarts when the bar first appears or the byte count changes. Stuck at 400 of 1000
  // bytes since 10 s, an event at 13.5 s brings up the excuse; one at 12 s doesn't.
  if (!_progressBar->IsActive() || progress.DownloadedBytes != _downloaded) _lastProgress = now;
  _downloaded = progress.DownloadedBytes;
  const bool isUnderWay = progress.DownloadedBytes < progress.TotalBytes;
  _progressBar->SetActive(isUnderWay);
  _excuse->SetActive(isUnderWay && now - _lastProgress > kUntilExcuse && !_offline->IsActive());
  _versionText->SetText(VersionLine(progress.Label));
  _assetProgress->Set(ProgressDataElement(progress.DownloadedBytes, progress.TotalBytes));
}

std::string LoadingScreenSplash::VersionLine(const std::string& label) const {
  const std::string& version = Device::Current().application.version;
  const eServerLocation location = ServerLocationInitializer::DefaultDeviceServerLocation();
  if (location == eServerLocation::RemoteProd) return "Version " + version;
  return fmt::format("{}_{}_{}_v{}", EnumName(location), ServerEnvironment::GetPlatformString(),
                     label, version);
}
