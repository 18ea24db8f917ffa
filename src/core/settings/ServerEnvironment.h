#pragma once

#include <memory>
#include <optional>
#include <string>

#include "core/settings/ServerLocation.h"
#include "engine/Future.h"

class CrashReports;

/// Which environment this device belongs to by its build. Found out once.
class ServerLocationInitializer {
 public:
  static eServerLocation DefaultDeviceServerLocation();
  /// What the application's identifier and the branch that it was built from say.
  static eServerLocation LocationFrom(const std::string& identifier, const std::string& branch);
};

/// Where the connection finds its game server: what the configuration service answers, else the
/// environment that a developer has chosen, else the device's own.
class ServerEnvironment {
 public:
  /// Where the device keeps the address that a developer has typed, for all its players.
  static constexpr std::string_view kPlayerPrefKeyCustomServerAddress = "CustomServerUrl";

  static eServerLocation GetDefaultServerLocation();
  static std::string GetServerUrlFromLocation(eServerLocation location);
  static std::string GetCustomServerAddress();
  static void SetCustomServerAddress(const std::string& address);
  static bool IsServerRemoteProd();
  static bool IsServerRemoteDev();
  static std::string GetPlatformString() { return "android"; }

  /// Without the "/connect" that the connection appends, and without a slash before it.
  std::string GetServerUrl() const;
  /// Asks the configuration service, unless it has answered with an address, or failed, before.
  /// Ends well in any case.
  Future<void> RequestRemoteServerUrl();

  /// Whether a server named from outside may be connected to: encrypted ones, and this machine's
  /// own.
  static bool IsTrustworthy(const std::string& url);
  /// The address from the settings, or none: whoever answered in the place of an unencrypted one
  /// would get the player's token. The log says so.
  static std::string OnlyTrustworthy(const std::string& url);

 private:
  /// None until the service has been asked, and after an answer that names no server: then it is
  /// asked again. Empty when there was no good answer. An answer may come after the connection is
  /// gone.
  std::shared_ptr<std::optional<std::string>> _remoteSuppliedServerUrl =
      std::make_shared<std::optional<std::string>>();
};

/// The place of the remote content.
namespace CDN {
struct Variables {
  /// What the configuration service has answered; empty: nothing.
  static inline std::string SessionSuppliedRemoteLoadPath;

  static std::string RemoteLoadPath();
  static eServerLocation GetServerLocation();
  static std::string GetEnvironment();
  static std::string GetBucket();
  static std::string GetBadge();
  static std::string GetFallbackRemoteLoadPath();
  static std::string GetBuildTarget();
};
}  // namespace CDN

class CrashReportOptionsConfiguration {
 public:
  static void Configure(CrashReports& options);
  static std::string GetPlatformDSN();
};
