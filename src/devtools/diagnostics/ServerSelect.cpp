/*
 * Lets a tester pick a game server with toggles or type a custom address. Started restores the
 * stored choice into the toggles; after that, each handled toggle goes through Choose, which
 * clears the others, works out the location and stores it in AppState. Typed text takes its own
 * path: CompleteAddress checks and completes it, and just a complete address reaches
 * ServerEnvironment.
 */
#include "devtools/diagnostics/ServerSelect.h"

#include "core/settings/ServerEnvironment.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/device/Device.h"
#include "engine/net/Url.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"

REGISTER_COMPONENT(ServerSelect);

namespace {
constexpr std::string_view WebSocketPrefix = "ws://";
constexpr std::string_view CustomUrlSocketSuffix = ":9001";
}  // namespace

void ServerSelect::Created() {
  // Devices whose default is production or staging don't get this panel at all.
  const eServerLocation location = ServerLocationInitializer::DefaultDeviceServerLocation();
  if (location == eServerLocation::RemoteProd || location == eServerLocation::RemoteStaging) {
    return GetObject().SetActive(false);
  }
  _optionsDialog->SetActive(false);
  _customServerInputField->SetTextSilently(Device::Current().preferences.GetString(
      ServerEnvironment::kPlayerPrefKeyCustomServerAddress, "127.0.0.1"));
}

void ServerSelect::Started() {
  _chosen = GetService<AppState>()->GetStateVariable(
      StateKeys::ServerKey, ServerLocationInitializer::DefaultDeviceServerLocation());
  // Set silently, so that restoring the choice doesn't call the toggle handlers and store it
  // again.
  _devToggle->SetOnSilently(_chosen == eServerLocation::RemoteDev);
  _stagingToggle->SetOnSilently(_chosen == eServerLocation::RemoteStaging);
  _prodToggle->SetOnSilently(_chosen == eServerLocation::RemoteProd);
  _customToggle->SetOnSilently(_chosen == eServerLocation::Custom);
  _customServerInputField->GetObject().SetActive(_chosen == eServerLocation::Custom);
  // The choice is stored for each player, and on the login screen there is none yet.
  Device::Current().identity->stateChanged.Add(this, &ServerSelect::StoreChoice);
}

void ServerSelect::OnOptionsClicked() {
  _optionsDialog->SetActive(!_optionsDialog->IsActive());
  // The urls are looked up at each opening, so the labels don't show what was valid at an earlier
  // one.
  if (_optionsDialog->IsActive()) UpdateLabels();
}

void ServerSelect::UpdateLabels() {
  const auto show = [](Text& label, const char* name, eServerLocation location) {
    label.SetText(
        fmt::format("{}\n{}", name, ServerEnvironment::GetServerUrlFromLocation(location)));
  };
  show(*_devLabel, "DEV", eServerLocation::RemoteDev);
  show(*_stagingLabel, "STG", eServerLocation::RemoteStaging);
  show(*_prodLabel, "PROD", eServerLocation::RemoteProd);
  show(*_customLabel, "CUSTOM", eServerLocation::Custom);
}

// Even when it was switched off: then none may be left, and that is a choice too.
void ServerSelect::Choose(const Ref<Toggle>& chosen) {
  for (const Ref<Toggle>& toggle : {_devToggle, _stagingToggle, _prodToggle, _customToggle}) {
    // Silently, or each toggle switched off here would call its handler and so Choose again, with
    // itself as the chosen one.
    if (toggle != chosen) toggle->SetOnSilently(false);
  }
  _customServerInputField->GetObject().SetActive(chosen == _customToggle);
  UpdateDestinationUrl();
}

void ServerSelect::UpdateDestinationUrl() {
  // Read from the toggles rather than from the one clicked: with none on, the choice is Local.
  _chosen = _devToggle->IsOn()       ? eServerLocation::RemoteDev
            : _stagingToggle->IsOn() ? eServerLocation::RemoteStaging
            : _prodToggle->IsOn()    ? eServerLocation::RemoteProd
            : _customToggle->IsOn()  ? eServerLocation::Custom
            : _branchToggle->IsOn()  ? eServerLocation::Branch
                                     : eServerLocation::Local;
  StoreChoice();
}

void ServerSelect::StoreChoice() {
  GetService<AppState>()->SetStateVariable(StateKeys::ServerKey, _chosen);
}

void ServerSelect::OnValueChanged(const std::string& text) {
  const std::optional<std::string> address = CompleteAddress(text);
  if (!address) return;  // somebody is still typing it
  ServerEnvironment::SetCustomServerAddress(*address);
  UpdateLabels();
}

std::optional<std::string> ServerSelect::CompleteAddress(std::string text) {
  if (text.find("://") == std::string::npos) text = std::string(WebSocketPrefix) + text;
  const std::optional<Url> url = Url::Parse(text);
  if (!url || (url->scheme != "ws" && url->scheme != "wss")) return {};
  const size_t host = text.find("://") + 3;
  // Without a path, find returns npos, and min turns that into the end of the text.
  const size_t hostEnd = std::min(text.find('/', host), text.size());
  const std::string_view authority = std::string_view(text).substr(host, hostEnd - host);
  // Addresses in brackets have colons of their own.
  const size_t colon = authority.rfind(':');
  // A bracket after the last colon means that the colon belongs to the address: "[::1]" has no
  // port, "[::1]:9001" has one.
  const bool hasPort =
      colon != std::string_view::npos && authority.find(']', colon) == std::string_view::npos;
  // "ws://127.0.0.1:900110.0.0.7": the new address stands behind the old one.
  const bool isPort =
      authority.find_first_not_of("0123456789", colon + 1) == std::string_view::npos;
  if (hasPort && !isPort) return {};
  if (!hasPort) text.insert(hostEnd, CustomUrlSocketSuffix);
  while (text.ends_with('/')) text.pop_back();
  return text;
}
