/*
 * Works out which server, content store and crash report destination this client uses. The
 * starting point is a location derived from the application's identifier and the built branch; a
 * value in AppState can override it for the server and the content, and addresses then come from
 * the settings by location. RequestRemoteServerUrl may fetch a server address that goes before all
 * of this, so it has to have ended before GetServerUrl can take that address into account.
 * Unencrypted addresses on other machines are refused, except one entered as the custom server.
 */
#include "core/settings/ServerEnvironment.h"

#include <algorithm>

#include "core/settings/Settings.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "engine/Letters.h"
#include "engine/Log.h"
#include "engine/device/Device.h"
#include "engine/net/Http.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "engine/scene/World.h"

namespace {
constexpr std::string_view kLocalServerUrl = "ws://localhost:9001";

/// The setting for a location. Production and staging have entries of their own; every other
/// location uses the entry of `RemoteDev`.
std::string ForLocation(const std::map<eServerLocation, std::string>& settings,
                        eServerLocation location) {
  const bool own =
      location == eServerLocation::RemoteProd || location == eServerLocation::RemoteStaging;
  auto found = settings.find(own ? location : eServerLocation::RemoteDev);
  // A location without an entry gives an empty string, not an error.
  return found == settings.end() ? "" : found->second;
}

/// The name of the branch that this client was built from, as the build manifest has it. Empty
/// without a manifest, as in a build on a developer's machine.
std::string BuiltBranch() {
  LogInfo("ServerLocationInitializer looking for the build manifest");
  const std::optional<std::string> manifest = Device::Current().BuildManifest();
  if (!manifest) return {};
  std::map<std::string, std::string> entries;
  FromJson(*manifest, entries);
  auto branch = entries.find("scmBranch");
  if (branch == entries.end()) {
    LogWarning("ServerLocationInitializer manifest did not find scmBranch key");
    return {};
  }
  LogInfo("ServerLocationInitializer scmBranch:{}", branch->second);
  return branch->second;
}
}  // namespace

struct RemoteUrlData {
  std::string Platform;
  std::string Version;
  std::string Environment;
};
struct RemoteDataFromWebRequest {
  std::string Error;
  std::optional<std::string> RemoteServerUrl;
};
BOOST_DESCRIBE_STRUCT(RemoteUrlData, (), (Platform, Version, Environment))
BOOST_DESCRIBE_STRUCT(RemoteDataFromWebRequest, (), (Error, RemoteServerUrl))
REGISTER_RECORD(RemoteUrlData);
REGISTER_RECORD(RemoteDataFromWebRequest);

eServerLocation ServerLocationInitializer::DefaultDeviceServerLocation() {
  // Worked out once; tests play several kinds of build in one process.
  static std::map<std::string, eServerLocation> byIdentifier;
  const Application& application = Device::Current().application;
  // A new identifier gets a placeholder entry, which is filled in below; later calls with the same
  // identifier neither read the manifest nor search for words again.
  const auto [known, isNew] = byIdentifier.try_emplace(application.identifier);
  if (isNew) {
    LogInfo("ServerLocationInitializer.defaultDeviceServerLocation == null");
    known->second = application.inEditor ? eServerLocation::RemoteDev
                                         : LocationFrom(application.identifier, BuiltBranch());
  }
  return known->second;
}

eServerLocation ServerLocationInitializer::LocationFrom(const std::string& identifier,
                                                        const std::string& branch) {
  static constexpr std::pair<const char*, eServerLocation> kWords[] = {
      {"prod", eServerLocation::RemoteProd},
      {"staging", eServerLocation::RemoteStaging},
      {"test", eServerLocation::Branch}};
  // The identifier is tried against all words before the branch is looked at, and within one text
  // the order of kWords decides. An identifier with "staging" in it gives RemoteStaging even if
  // the branch is called "prod-fix"; with no word in the identifier, that branch gives RemoteProd.
  // A word counts anywhere in the text, in upper or lower case.
  for (const std::string& candidate : {InLowerCase(identifier), InLowerCase(branch)}) {
    for (const auto& [word, location] : kWords) {
      if (candidate.find(word) == std::string::npos) continue;
      LogInfo("ServerLocationInitializer set default server location to {}", EnumName(location));
      return location;
    }
  }
  return eServerLocation::RemoteDev;
}

eServerLocation ServerEnvironment::GetDefaultServerLocation() {
  return ServerLocationInitializer::DefaultDeviceServerLocation();
}
bool ServerEnvironment::IsServerRemoteProd() {
  return GetDefaultServerLocation() == eServerLocation::RemoteProd;
}
bool ServerEnvironment::IsServerRemoteDev() {
  return GetDefaultServerLocation() == eServerLocation::RemoteDev;
}

std::string ServerEnvironment::GetServerUrlFromLocation(eServerLocation location) {
  const Settings& settings = Settings::Current();
  switch (location) {
    case eServerLocation::RemoteProd:
      return settings.ProdServerUrl;
    case eServerLocation::RemoteStaging:
      return settings.StagingServerUrl;
    case eServerLocation::RemoteDev:
      return settings.DevServerUrl;
    case eServerLocation::Local:
      return std::string(kLocalServerUrl);
    case eServerLocation::Custom:
      return GetCustomServerAddress();
    // A location without a case of its own, such as Branch, gets the warning and the production
    // server.
    default:
      break;
  }
  LogWarning("[NET] Unhandled server location!");
  return settings.ProdServerUrl;
}

std::string ServerEnvironment::GetCustomServerAddress() {
  return Device::Current().preferences.GetString(kPlayerPrefKeyCustomServerAddress,
                                                 "ws://127.0.0.1:9001");
}
void ServerEnvironment::SetCustomServerAddress(const std::string& address) {
  Device::Current().preferences.SetString(std::string(kPlayerPrefKeyCustomServerAddress), address);
}

std::string ServerEnvironment::GetServerUrl() const {
  // Unset and empty mean the same here: the location decides. An address from the endpoint was
  // checked by RequestRemoteServerUrl before it was stored, so it isn't checked again.
  std::string url = _remoteSuppliedServerUrl->value_or("");
  if (url.empty()) {
    const eServerLocation location = CDN::Variables::GetServerLocation();
    url = GetServerUrlFromLocation(location);
    // What a developer types names a machine beside his own, which has no certificate.
    if (location != eServerLocation::Custom) url = OnlyTrustworthy(url);
  }
  while (url.ends_with('/')) url.pop_back();
  return url;
}

std::string ServerEnvironment::OnlyTrustworthy(const std::string& url) {
  // An empty address passes without an error, since it means that none is set; a refused one
  // becomes empty too, which leaves callers one case to handle.
  if (url.empty() || IsTrustworthy(url)) return url;
  LogError("{} is neither encrypted nor on this machine: nothing is sent there", url);
  return {};
}

bool ServerEnvironment::IsTrustworthy(const std::string& url) {
  if (url.starts_with("wss://") || url.starts_with("https://")) return true;
  for (const char* scheme : {"ws://", "http://"}) {
    for (const char* host : {"localhost", "127.0.0.1", "[::1]"}) {
      const std::string own = std::string(scheme) + host;
      if (url.starts_with(own) &&
          (url.size() == own.size() || url[own.size()] == ':' || url[own.size()] == '/')) {
        return true;
      }
    }
  }
  return false;
}

Future<void> ServerEnvironment::RequestRemoteServerUrl() {
  auto promise = std::make_shared<Promise<void>>();
  Future<void> ended = promise->GetFuture();
  // A value that is already held, even an empty one, means that no request is sent. So does an
  // endpoint that is missing or refused; then an empty string is stored, and the future is
  // complete before the caller gets it.
  const std::string endpoint =
      *_remoteSuppliedServerUrl ? "" : OnlyTrustworthy(Settings::Current().ServerUrlEndpoint);
  if (endpoint.empty()) {
    if (!*_remoteSuppliedServerUrl) {
      LogInfo(
          "there is no ServerUrlEndpoint in the settings: the environment's own server is used");
      *_remoteSuppliedServerUrl = "";
    }
    promise->Complete();
    return ended;
  }
  const std::string body =
      ToJson(RemoteUrlData{GetPlatformString(), Device::Current().application.version,
                           EnumName(GetDefaultServerLocation())});
  // The handler captures the pointer to the stored value and the promise, not this, so the answer
  // doesn't reach into the ServerEnvironment that asked for it.
  Http::PostJson(endpoint, body, 10)
      .Then([supplied = _remoteSuppliedServerUrl, promise](const Future<std::string>& answer) {
        RemoteDataFromWebRequest data;
        std::string error = answer.Succeeded() ? "" : answer.Error();
        // The checks run in order and the first error stays: the answer of a failed request isn't
        // parsed, and one that can't be read isn't examined further. An answer without an address
        // is no error.
        if (error.empty() && !FromJson(answer.Value(), data)) error = "the answer can't be read";
        if (error.empty() && !data.RemoteServerUrl.value_or("").empty() &&
            !IsTrustworthy(*data.RemoteServerUrl)) {
          error = "the answer names an unencrypted server";
        }
        if (error.empty()) {
          LogInfo("RemoteServerURL set to {}", answer.Value());
          *supplied = data.RemoteServerUrl;
        } else {
          LogWarning("Error retrieving remote server URL, will use client default={}, error={}",
                     GetServerUrlFromLocation(CDN::Variables::GetServerLocation()), error);
          *supplied = "";
        }
        // Completes after a failure as well, so whoever waits goes on with the client's own
        // server.
        promise->Complete();
      });
  return ended;
}

eServerLocation CDN::Variables::GetServerLocation() {
  const eServerLocation byDevice = ServerEnvironment::GetDefaultServerLocation();
  // As long as there is no AppState, or no value under ServerKey in it, the location worked out
  // for the device holds.
  const AppState* state = World::Current().Find<AppState>();
  const eServerLocation location =
      state ? state->GetStateVariable(StateKeys::ServerKey, byDevice) : byDevice;
  LogInfo("Default server location reported as: {}", EnumName(location));
  return location;
}

std::string CDN::Variables::GetEnvironment() {
  return ForLocation(Settings::Current().ContentHosts, GetServerLocation());
}
std::string CDN::Variables::GetBucket() {
  return ForLocation(Settings::Current().ContentBuckets, GetServerLocation());
}
std::string CDN::Variables::GetBadge() {
  // Only production asks for the content of its own version, with "1.4.2" written as "1_4_2"; all
  // other locations take the latest.
  if (GetServerLocation() != eServerLocation::RemoteProd) return "latest";
  std::string version = Device::Current().application.version;
  std::replace(version.begin(), version.end(), '.', '_');
  return version;
}
std::string CDN::Variables::GetBuildTarget() {
  return Device::Current().Platform();
}

std::string CDN::Variables::GetFallbackRemoteLoadPath() {
  return "https://" + GetEnvironment() + "/client_api/v1/environments/production/buckets/" +
         GetBucket() + "/release_by_badge/" + GetBadge() + "/entry_by_path/content/?path=";
}

std::string CDN::Variables::RemoteLoadPath() {
  LogInfo("Querying RemoteLoadPath...");
  if (!SessionSuppliedRemoteLoadPath.empty()) {
    LogInfo("RemoteLoadPath specified by server: {}", SessionSuppliedRemoteLoadPath);
    return SessionSuppliedRemoteLoadPath;
  }
  const std::string path = GetFallbackRemoteLoadPath();
  LogInfo("RemoteLoadPath unspecified by server, generated value: {}", path);
  return path;
}

std::string CrashReportOptionsConfiguration::GetPlatformDSN() {
  const auto& destinations = Settings::Current().CrashReportDestinations;
  // Goes by the device's location, so a server chosen in AppState doesn't move the reports. Unlike
  // ForLocation it has no fallback to the entry of RemoteDev: without an entry of its own, a
  // location gets an empty destination.
  auto found = destinations.find(ServerEnvironment::GetDefaultServerLocation());
  return found == destinations.end() ? "" : found->second;
}

void CrashReportOptionsConfiguration::Configure(CrashReports& options) {
  options.SetDestination(GetPlatformDSN());
}
