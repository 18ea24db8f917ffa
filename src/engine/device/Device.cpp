/*
 * Ties the client to the Linux machine it runs on: picks and creates the data folder, fills the
 * service slots with implementations on this machine, and answers questions about system, network,
 * clipboard and browser. The folder comes first, as the key, the preferences and the services are
 * built from it. Each device puts itself at the end of one shared list whose last entry is the
 * current one, so a device must exist before `Current` is asked.
 */
#include "engine/device/Device.h"

#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <chrono>

#include "engine/Letters.h"
#include "engine/Log.h"
#include "engine/device/Crypto.h"
#include "engine/device/Files.h"
#include "engine/device/IdentityToken.h"
#include "engine/device/LocalIdentity.h"
#include "engine/device/LocalReports.h"
#include "engine/reflect/Register.h"

REGISTER_ENUM(Reachability, None, CarrierData, LocalNetwork);

namespace fs = std::filesystem;

namespace {
std::vector<Device*> devices;

// A given folder is taken as it is. Otherwise `XDG_DATA_HOME` wins if it isn't empty, then
// `~/.local/share`, then the same below the working directory, with the identifier appended.
fs::path DataFolder(const Device::Options& options) {
  fs::path folder = options.folder;
  if (folder.empty()) {
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    // The same with and without `--dev`: this machine's game server knows one key, and one player.
    folder = (data && *data ? fs::path(data) : fs::path(home ? home : ".") / ".local/share") /
             Application().identifier;
  }
  std::error_code failed;
  fs::create_directories(folder, failed);
  if (failed) LogError("nothing can be kept in {}: {}", folder.string(), failed.message());
  if (options.otherPlayer.empty()) return folder;

  // With the first phone's key, so that this machine's game server believes it too.
  const fs::path own = DataFolder({.folder = folder / "players" / options.otherPlayer});
  std::string error;
  // The inner call named no other player and so ended after one level: with "/data" and "two" it
  // made "/data/players/two", where the key now goes.
  if (!ReplaceFile(own / "identity.key", LocalIdentityKey(folder), error)) {
    LogError("{} can't sign in: {}", options.otherPlayer, error);
  }
  return own;
}

std::string FirstLine(const fs::path& file) {
  std::string text = ReadWholeFile(file).value_or("");
  return text.substr(0, text.find('\n'));
}

/// With IPv6 every interface gives itself an address, which leads no further than its cable.
bool LeadsToNetwork(const sockaddr* address) {
  if (!address) return false;
  if (address->sa_family != AF_INET6) return address->sa_family == AF_INET;
  return !IN6_IS_ADDR_LINKLOCAL(&reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr);
}

Reachability LookUpReachability() {
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return Reachability::None;
  Reachability best = Reachability::None;
  for (const ifaddrs* each = all; each; each = each->ifa_next) {
    bool running = (each->ifa_flags & (IFF_UP | IFF_RUNNING)) == (IFF_UP | IFF_RUNNING);
    if (!running || !LeadsToNetwork(each->ifa_addr) || (each->ifa_flags & IFF_LOOPBACK)) continue;
    std::string_view name = each->ifa_name;
    bool carrier = name.starts_with("wwan") || name.starts_with("ppp") || name.starts_with("rmnet");
    // Relies on the order of the enum's values: with both `wwan0` and `eth0` up, LocalNetwork (2)
    // beats CarrierData (1).
    best = std::max(best, carrier ? Reachability::CarrierData : Reachability::LocalNetwork);
  }
  freeifaddrs(all);
  return best;
}

bool IsWebAddress(std::string_view address) {
  const std::string scheme = InLowerCase(std::string(address.substr(0, address.find("://"))));
  return (scheme == "http" || scheme == "https") && address.size() > scheme.size() + 3 &&
         std::all_of(address.begin(), address.end(), [](uint8_t c) { return c > ' ' && c != 127; });
}
}  // namespace

// Members are built in the order of their declaration, so `folder` is ready when `preferences`
// takes its path from it.
Device::Device(Options options)
    : application(options.application),
      folder(DataFolder(options)),
      browser([](const std::string& address) { return SDL_OpenURL(address.c_str()) == 0; }),
      preferences(folder / "preferences") {
  std::string key = LocalIdentityKey(folder);
  auto reports = std::make_shared<ReportLog>(folder, application.version);
  identity = std::make_unique<LocalIdentity>(folder);
  google = std::make_unique<LocalGoogleSignIn>(key);
  apple = std::make_unique<LocalAppleSignIn>(key);
  appAnalytics = std::make_unique<LocalAppAnalytics>(reports);
  productAnalytics = std::make_unique<LocalProductAnalytics>(reports);
  attribution = std::make_unique<LocalAttribution>(reports);
  crashReports = std::make_unique<LocalCrashReports>(folder, application.version, reports);
  devices.push_back(this);
}

Device::~Device() {
  // If this was the current device, the one before it in the list takes over.
  std::erase(devices, this);
}

Device& Device::Current() {
  if (devices.empty()) throw std::logic_error("there is no device yet: make one at the start");
  return *devices.back();
}

void Device::MakeCurrent() {
  std::erase(devices, this);
  devices.push_back(this);
}

std::string Device::OperatingSystem() const {
  std::string release = ReadWholeFile("/etc/os-release").value_or(""), name = "Linux";
  constexpr std::string_view field = "PRETTY_NAME=\"";
  if (size_t at = release.find(field); at != std::string::npos) {
    // Cuts between the quotes: `PRETTY_NAME="Debian 12"` gives "Debian 12". Without a closing
    // quote the rest of the file is taken.
    at += field.size();
    name = release.substr(at, release.find('"', at) - at);
  }
  utsname kernel{};
  uname(&kernel);
  return fmt::format("{}, {}", name, kernel.release);
}

std::string Device::Model() const {
  std::string model = FirstLine("/sys/devices/virtual/dmi/id/product_name");
  return model.empty() ? "PC" : model;
}

std::string Device::UniqueId() const {
  // The machine's own id is for this machine only: what leaves it is made from it.
  std::string machine = FirstLine(folder / "machine-id");
  // An id kept in the device's own folder wins over the system's, so one that was made up here
  // stays the same at later starts.
  if (machine.empty()) machine = FirstLine("/etc/machine-id");
  if (machine.empty()) {
    std::string error;
    machine = NewGuid();
    if (!ReplaceFile(folder / "machine-id", machine, error)) LogWarning("device: {}", error);
  }
  return Sha256(machine + application.identifier).substr(0, 32);
}

std::string Device::Language() const {
  std::string language = "en";
  // The list is sorted by preference, and the first entry's language is used without its country.
  // It is one allocation, freed as a whole.
  if (SDL_Locale* preferred = SDL_GetPreferredLocales()) {
    if (preferred->language) language = preferred->language;
    SDL_free(preferred);
  }
  return language;
}

Reachability Device::GetReachability() {
  if (assumedReachability) return *assumedReachability;
  double now =
      std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
  // Negative means never looked up. After a lookup at 10.0 seconds, a call at 10.9 gets the kept
  // answer and one at 11.0 looks again.
  if (_lookedUp < 0 || now - _lookedUp >= 1) {
    _reachability = LookUpReachability();
    _lookedUp = now;
  }
  return _reachability;
}

// The system's clipboard is there only with a window.
std::string Device::GetClipboard() const {
  if (!SDL_WasInit(SDL_INIT_VIDEO)) return _clipboard;
  char* text = SDL_GetClipboardText();
  std::string copy = text ? text : "";
  SDL_free(text);
  return copy;
}

void Device::SetClipboard(const std::string& text) {
  // Kept even when the system takes the text too: without video, `GetClipboard` has just this copy
  // to give.
  _clipboard = text;
  if (SDL_WasInit(SDL_INIT_VIDEO) && SDL_SetClipboardText(text.c_str()) != 0) {
    LogWarning("the clipboard can't be set: {}", SDL_GetError());
  }
}

bool Device::OpenLink(const std::string& address) {
  if (!IsWebAddress(address)) {
    LogWarning("not a web address, and not opened: {}", address);
    return false;
  }
  if (browser(address)) return true;
  LogWarning("no browser could open {}", address);
  return false;
}

std::optional<std::string> Device::BuildManifest() const {
  std::error_code none;
  fs::path client = fs::read_symlink("/proc/self/exe", none);
  return ReadWholeFile(client.parent_path() / "build-manifest.json");
}

// Hands out a future that is already complete, so that a start waiting for it can go on.
Future<void> Device::StartCloudServices() {
  Promise<void> promise;
  promise.Complete();
  return promise.GetFuture();
}
