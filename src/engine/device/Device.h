#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/Future.h"
#include "engine/device/Identity.h"
#include "engine/device/Preferences.h"
#include "engine/device/Reporting.h"
#include "engine/device/SignIn.h"

/// Which application the game runs as. The identifier also decides the server environment.
struct Application {
  /// How it came onto the device.
  enum class InstallMode { Unknown, Store, Developer };

  std::string identifier = "tavodivuda.client";
  std::string version = "1.0.0";
  InstallMode installMode = InstallMode::Developer;
  bool inEditor = false;
};

/// How the internet can be reached.
enum class Reachability { None = 0, CarrierData = 1, LocalNetwork = 2 };

/// What the game wants of the screen. Whoever owns the window follows it.
struct DisplaySettings {
  enum class Orientation { Portrait, Landscape };

  Orientation orientation = Orientation::Portrait;
  int frameRate = 30;
  bool verticalSync = false;

  bool operator==(const DisplaySettings&) const = default;
};

/// The phone or computer that the client runs on, and the services that come with it. Made once, at
/// the very start; what is a service has a small interface, and here an implementation on this
/// machine. A test makes a device of its own in a folder of its own.
class Device {
 public:
  struct Options {
    Application application;
    /// For all that is kept. None: the system's place for this application's data.
    std::filesystem::path folder;
    /// One more phone on this machine, with an account of its own. It is kept inside the first.
    std::string otherPlayer;
  };
  explicit Device(Options options = {});
  ~Device();
  Device(const Device&) = delete;

  /// The latest made, or chosen by a test that plays on several.
  static Device& Current();
  void MakeCurrent();

  const Application application;
  const std::filesystem::path folder;

  std::string Platform() const { return "Linux"; }
  /// "Debian GNU/Linux 12 (bookworm), 6.1.0".
  std::string OperatingSystem() const;
  std::string Model() const;
  /// The same at every start, another for each application.
  std::string UniqueId() const;
  /// The player's, such as "de".
  std::string Language() const;

  /// Looked up once a second at most.
  Reachability GetReachability();
  /// Holds instead, for tests and for a client whose game server runs on this machine.
  std::optional<Reachability> assumedReachability;

  std::string GetClipboard() const;
  void SetClipboard(const std::string& text);

  /// Opens a web page in the browser. False, with a line in the log, for anything but http and
  /// https.
  bool OpenLink(const std::string& address);
  /// What `OpenLink` hands checked addresses to.
  std::function<bool(const std::string& address)> browser;

  /// What the build says about itself, as a JSON object of texts. None in builds without it.
  std::optional<std::string> BuildManifest() const;

  /// Services that the platform itself brings along; there are none on this one.
  Future<void> StartCloudServices();

  DisplaySettings display;
  Preferences preferences;
  std::unique_ptr<Identity> identity;
  std::unique_ptr<GoogleSignIn> google;
  std::unique_ptr<AppleSignIn> apple;
  std::unique_ptr<AppAnalytics> appAnalytics;
  std::unique_ptr<ProductAnalytics> productAnalytics;
  std::unique_ptr<Attribution> attribution;
  std::unique_ptr<CrashReports> crashReports;

 private:
  Reachability _reachability = Reachability::None;
  double _lookedUp = -1;
  std::string _clipboard;
};
