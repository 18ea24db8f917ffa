#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/debug/DebugOverlay.h"
#include "engine/debug/DebugWidgets.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Event.h"
#include "engine/scene/World.h"

/// A component whose described operations are buttons on the debug panel, and whose described texts
/// and numbers are fields there.
class DebugOptionsPage : public Component {
 public:
  struct Category {
    std::string_view label;
    /// Operations and fields, by name.
    std::vector<std::string_view> options;
  };
  virtual std::vector<Category> Categories() const = 0;

  /// With the name of the field.
  Event<std::string_view> PropertyChanged;

 private:
  BOOST_DESCRIBE_CLASS(DebugOptionsPage, (Component), (), (), ())
};

/// The developers' panel over the game: options, the log, what a frame takes, what the device is,
/// and a sheet to report a fault on. Three quick taps in the upper left corner open it, unless a
/// button takes them, and so does F3; the back button closes it. While it is open, touches and keys
/// are its own; while it is closed, it costs nothing. Players meet it too: their way to report a
/// fault leads to that sheet.
class DebugPanel final : public System {
 public:
  static DebugPanel& Of(const World& world) { return world.GetSystem<DebugPanel>(); }

  enum class Tab { Options, Console, Profiler, System, BugReport };
  struct Settings {
    bool triggerEnabled = true;
    /// A mark in the corner tells of an error in the log.
    bool notifyOfErrors = true;
    std::vector<Tab> disabledTabs = {};
    DebugOverlay::Fonts fonts = {};
  };
  /// Nothing opens it before.
  void Initialize(Settings settings);
  bool HasTab(Tab tab) const;

  /// For as long as the page lives.
  void AddOptions(DebugOptionsPage& page);

  bool IsOpen() const { return _isOpen; }
  void Open();
  void Open(Tab tab);
  void Close();
  /// Of what has this label on the open panel; see `DebugWidgets::PlaceOf`.
  std::optional<Vec2> PlaceOf(std::string_view label) const { return _widgets.PlaceOf(label); }

  /// What is sent along with the reporter's words.
  struct BugReportSheet {
    std::string serverLocation, currentMatch, userId, ping;
    /// The time to fill it in.
    Event<> shown;
  };
  BugReportSheet sheet;

  void Step(World& world) override;
  /// Over the finished picture of the game. The first one after opening goes with a bug report.
  void Paint(Renderer& renderer);

 private:
  bool IsTrigger(const InputEvent& event, World& world);
  void LayOutErrorMark();
  void LayOutTabs(const Box& safeArea);
  void LayOutOptions();
  void LayOutOption(DebugOptionsPage& page, std::string_view name, bool& rowIsOpen);
  void LayOutField(DebugOptionsPage& page, const FieldInfo& field, std::string_view name);
  void LayOutConsole();
  void LayOutProfiler();
  void LayOutSystem();
  void LayOutBugReport();
  void LayOutFoot();
  void SendBugReport();
  /// Its file; empty when there is none.
  std::string KeepScreenshot() const;

  std::optional<Settings> _settings;
  // Made when it is needed, and anew for another size of the window.
  std::unique_ptr<DebugOverlay> _overlay;
  DebugWidgets _widgets;
  std::vector<Ref<DebugOptionsPage>> _pages;
  bool _isOpen = false;
  bool _isLaidOut = false;  // in this frame
  Tab _tab = Tab::Options;
  std::optional<Tab> _shownTab;  // since it was opened

  bool _wasOpen = false;
  Seconds _lastChange = -1;  // when it was opened or closed
  Vec2 _lastPress;
  bool _ignoresTouch = false;

  int _cornerTaps = 0;
  Seconds _lastCornerTap = 0;
  uint64_t _errorsSeen = 0;
  Seconds _errorMarkUntil = 0;

  /// What the developer has chosen in this frame. It runs when the panel is laid out, so that it
  /// may throw.
  std::function<void()> _chosen;
  std::map<std::string, std::array<char, 256>, std::less<>> _fieldTexts;
  std::array<char, 2048> _report{};
  bool _reportSent = false;
  std::optional<Pixels> _screenshot;
  DrawStats _stats;
  std::array<float, 90> _frameMilliseconds{};  // the latest is the last
};
