/*
 * Runs a developer's panel over the game, one `Step` and one `Paint` for each frame. `Step` passes
 * the screen's events to the overlay, looks among them for the sign that opens or closes the
 * panel, and keeps them from the game while the panel is open. Then it lays out either the tabs or
 * the mark for a new error, and only after that carries out the option that was chosen. `Paint`
 * draws the result and takes the picture for a bug report. Until `Initialize` has given it
 * settings, the panel stays shut and `Step` does nothing.
 */
#include "engine/debug/DebugPanel.h"

#include <imgui.h>

#include <charconv>

#include "engine/debug/LogHistory.h"
#include "engine/device/DateTime.h"
#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "engine/device/Texts.h"
#include "engine/draw/Png.h"
#include "engine/reflect/TypeInfo.h"
#include "engine/ui/Screen.h"
#include "engine/ui/touch/Pointers.h"

// Between the screen, which gathers the touches, and the pointers, which would hand them out.
REGISTER_SYSTEM(DebugPanel, Phase::Input, -50);

namespace {
constexpr float kCornerShare = 0.1;  // of the screen's width
constexpr Seconds kLongestTapPause = 0.5;
constexpr Seconds kDoubleTapTime = 0.35;
constexpr float kDoubleTapSpread = 0.05;  // of the screen's width
constexpr Seconds kErrorMarkTime = 4;
constexpr ImU32 kErrorMarkColor = IM_COL32(0xF9, 0x50, 0x4A, 255);

/// "OverrideServerURL" reads "Override Server URL".
std::string LabelOfOption(std::string_view name) {
  std::string label;
  for (char letter : name) {
    if (std::isupper(letter) && !label.empty() && std::islower(label.back())) label += ' ';
    label += letter;
  }
  return label;
}

// A tap on something clickable in the corner belongs to the game and doesn't count towards opening
// the panel. Only the first object found at the place is asked.
bool IsForButton(World& world, Vec2 place) {
  const std::vector<Object*> touched = Pointers::Of(world).ObjectsAt(world, place);
  return !touched.empty() && FindHandler<ClickHandler>(touched.front());
}

// The page and the sent report both read this list, so the player sees the very facts that go
// along.
std::array<std::pair<const char*, std::string>, 4> FactsOf(
    const DebugPanel::BugReportSheet& sheet) {
  return {{{"Server", sheet.serverLocation},
           {"Match", sheet.currentMatch},
           {"User", sheet.userId},
           {"Ping", sheet.ping}}};
}

/// A number that doesn't fit the field leaves it as it is.
void WriteOptionField(DebugOptionsPage& page, const FieldInfo& field, const std::string& text) {
  const TypeInfo& info = page.GetType().info();
  if (field.Type().kind == TypeInfo::Kind::Text) return info.Write(info.Of(page), field, &text);
  int64_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // Room for the widest integer; `StoreInteger` fills it in the form of the field's own type, and
  // `Write` takes it from there.
  alignas(int64_t) std::byte value[sizeof(int64_t)];
  // The whole text must be a number: "12" ends at the closing zero and is written, while "12a"
  // ends at the "a" and an empty text is an error, so neither changes the field.
  if (error == std::errc() && !*end && StoreInteger(field.Type(), value, number)) {
    info.Write(info.Of(page), field, value);
  }
}
}  // namespace

void DebugPanel::Initialize(Settings settings) {
  _settings = std::move(settings);
  // Errors from before this point count as seen and raise no mark.
  _errorsSeen = LogHistory::ErrorCount();
}

bool DebugPanel::HasTab(Tab tab) const {
  return _settings && std::ranges::count(_settings->disabledTabs, tab) == 0;
}

void DebugPanel::AddOptions(DebugOptionsPage& page) {
  _pages.emplace_back(page);
  // The kept text of a field is dropped when its value changes, so the next layout reads the new
  // value.
  page.PropertyChanged.Add(&page,
                           [this](std::string_view name) { _fieldTexts.erase(std::string(name)); });
}

void DebugPanel::Open() {
  _isOpen = _settings.has_value();
}

void DebugPanel::Open(Tab tab) {
  Open();
  _tab = tab;
}

// Forgetting the shown tab makes the bug report page announce itself again at the next opening,
// and forgetting the screenshot makes `Paint` take a fresh one.
void DebugPanel::Close() {
  _isOpen = false;
  _shownTab.reset();
  _screenshot.reset();
  _errorMarkUntil = 0;
}

bool DebugPanel::IsTrigger(const InputEvent& event, World& world) {
  if (const auto* key = std::get_if<KeyPress>(&event)) {
    // While something is typed, the back button only ends that.
    if (key->key == KeyPress::Key::Escape) return _isOpen && !Screen::Of(world).IsTyping();
    return key->key == KeyPress::Key::Function && key->character == 3;
  }
  const auto* touch = std::get_if<Touch>(&event);
  if (_isOpen || !touch || touch->phase != Touch::Phase::Ended) return false;
  const Vec2 size = Screen::Of(world).Size();
  const float corner = size.x * kCornerShare;
  const Seconds now = world.Time().realNow;
  // Each touch that ends while the panel is closed sets the time, wherever it is. Corner taps at
  // 0, 0.4 and 0.8 seconds make three; if the last came at 1.0, the pause of 0.6 would make it the
  // first again.
  if (now - std::exchange(_lastCornerTap, now) > kLongestTapPause) _cornerTaps = 0;
  // Heights count from the bottom here, so this is the upper left corner, a square of 108 pixels
  // on a screen 1080 wide.
  const bool isInCorner = touch->position.x < corner && touch->position.y > size.y - corner;
  _cornerTaps = isInCorner && !IsForButton(world, touch->position) ? _cornerTaps + 1 : 0;
  return _cornerTaps == 3;
}

void DebugPanel::Step(World& world) {
  _isLaidOut = false;
  if (!_settings) return;
  Screen& screen = Screen::Of(world);
  const Seconds now = world.Time().realNow;
  // The state before this frame's events decides who gets them: those of the frame that opens the
  // panel still go to the game, and those of the frame that closes it don't.
  const bool wasOpen = _isOpen;
  if (std::exchange(_wasOpen, wasOpen) != wasOpen) _lastChange = now;
  bool isGames = !wasOpen;
  for (const InputEvent& event : screen.Events()) {
    // The second half of a double tap isn't meant for what the first has uncovered.
    const auto* touch = std::get_if<Touch>(&event);
    if (touch && touch->phase == Touch::Phase::Began) {
      const Vec2 way = touch->position - std::exchange(_lastPress, touch->position);
      // On a screen 1080 wide, a press less than 54 pixels from the last one and less than 0.35
      // seconds after the change is ignored. This holds until the next press, so the overlay
      // doesn't hear that finger's movement or release either.
      _ignoresTouch =
          now - _lastChange < kDoubleTapTime && way.Length() < kDoubleTapSpread * screen.Size().x;
      if (_ignoresTouch) isGames = false;
    }
    if (wasOpen && _overlay && !(touch && _ignoresTouch)) _overlay->Hear(event);
    // Without `triggerEnabled` neither the corner nor a key, not even Escape, opens or closes the
    // panel; its buttons and calls from code still do.
    if (!_settings->triggerEnabled || !IsTrigger(event, world)) continue;
    // Must come before the switch. Whoever opens the panel while the error mark shows wants to
    // read the error.
    if (now < _errorMarkUntil && !_isOpen) _tab = Tab::Console;
    _isOpen ? Close() : Open();
  }
  if (!isGames) screen.KeepInputFromGame();
  // The oldest frame falls out in front and the newest goes to the end. This also happens while
  // the panel is closed, so the profiler has a past to show when it opens.
  std::shift_left(_frameMilliseconds.begin(), _frameMilliseconds.end(), 1);
  _frameMilliseconds.back() = float(world.Time().unscaledDelta * 1000);
  const uint64_t errors = LogHistory::ErrorCount();
  // The count is taken over even when nobody is to be notified, so old errors can't raise a mark
  // later. Several errors in one frame make one mark.
  if (std::exchange(_errorsSeen, errors) != errors && _settings->notifyOfErrors) {
    _errorMarkUntil = now + kErrorMarkTime;
  }

  if (_isOpen || now < _errorMarkUntil) {
    // Made when first needed, and again when the screen asks for letters of another size.
    if (!_overlay || !_overlay->Fits(screen.Size())) {
      _overlay = std::make_unique<DebugOverlay>(_settings->fonts, screen.Size());
    }
    _overlay->Begin(screen.Size(), world.Time().unscaledDelta);
    // Laying out the tabs may close the panel. The frame is still ended and painted, since ImGui
    // needs an end for each beginning.
    _isOpen ? LayOutTabs(screen.SafeArea()) : LayOutErrorMark();
    _overlay->End();
    _isLaidOut = true;
  }
  // Only a panel that was open may touch the keyboard; otherwise it would end the game's own
  // typing. In the frame that closes the panel `types` is false, which puts the keyboard away.
  if (wasOpen && _overlay) {
    const bool types = _isOpen && ImGui::GetIO().WantTextInput;
    if (types != screen.IsTyping()) types ? screen.StartTyping({}) : screen.StopTyping();
  }
  try {
    // Runs after the layout, because an option may change the very pages and field texts that the
    // layout goes through. It is taken out first, so one that throws isn't tried again in the next
    // frame.
    if (const auto chosen = std::exchange(_chosen, {})) chosen();
  } catch (const std::exception& error) {
    LogError("a debug option failed: {}", error.what());
  }
}

void DebugPanel::Paint(Renderer& renderer) {
  _stats = renderer.Stats();
  // Read before the overlay is painted, so the picture shows the game without the panel, and once
  // for each opening.
  if (_isOpen && !_screenshot) _screenshot = renderer.ReadPixels();
  if (_isLaidOut) _overlay->Paint();
}

void DebugPanel::LayOutErrorMark() {
  const float radius = ImGui::GetIO().DisplaySize.x * kCornerShare / 3;
  // On a screen 1080 wide the radius is 36 and the middle 54, so the mark spans 18 to 90 pixels
  // and lies within the corner of 108 that is to be tapped.
  const ImVec2 middle(radius * 1.5f, radius * 1.5f), sign = ImGui::CalcTextSize("!");
  ImDrawList& front = *ImGui::GetForegroundDrawList();
  front.AddCircleFilled(middle, radius, kErrorMarkColor);
  front.AddText({middle.x - sign.x / 2, middle.y - sign.y / 2}, IM_COL32_WHITE, "!");
}

void DebugPanel::LayOutTabs(const Box& safeArea) {
  struct Page {
    Tab tab;
    const char* label;
    void (DebugPanel::*layOut)();
  };
  std::vector<Page> pages = {{Tab::Options, "Options", &DebugPanel::LayOutOptions},
                             {Tab::Console, "Console", &DebugPanel::LayOutConsole},
                             {Tab::Profiler, "Profiler", &DebugPanel::LayOutProfiler},
                             {Tab::System, "System", &DebugPanel::LayOutSystem},
                             {Tab::BugReport, "Bug Report", &DebugPanel::LayOutBugReport}};
  std::erase_if(pages, [this](const Page& page) { return !HasTab(page.tab); });
  if (pages.empty()) return Close();
  std::vector<const char*> labels;
  // Stays at the first page when the wanted tab is disabled.
  size_t chosen = 0;
  for (const Page& page : pages) {
    if (page.tab == _tab) chosen = labels.size();
    labels.push_back(page.label);
  }

  _widgets.BeginSheet(safeArea);
  if (pages.size() == 1) {
    _widgets.Title(labels.front());
  } else {
    chosen = _widgets.Tabs(labels, chosen);
  }
  _tab = pages[chosen].tab;
  // True in the first frame of a tab only, be it after a switch or after opening.
  if (std::exchange(_shownTab, _tab) != _tab && _tab == Tab::BugReport) {
    _reportSent = false;
    sheet.shown.Raise();
  }
  _widgets.BeginList(labels[chosen]);
  (this->*pages[chosen].layOut)();
  _widgets.EndList();
  LayOutFoot();
  _widgets.EndSheet();
}

void DebugPanel::LayOutFoot() {
  using enum DebugWidgets::Kind;
  const bool hasAction = _tab == Tab::Console || _tab == Tab::BugReport;
  if (_widgets.Button("Close", Plain, hasAction ? DebugWidgets::HalfWidth() : 0)) Close();
  if (!hasAction) return;
  ImGui::SameLine();
  if (_tab == Tab::Console) {
    if (_widgets.Button("Clear", Plain)) LogHistory::Clear();
  } else if (_widgets.Button("Send", _report[0] ? Primary : Off)) {
    SendBugReport();
  }
}

void DebugPanel::LayOutOptions() {
  // The panel doesn't keep pages alive; those that are gone must leave before the loop uses them.
  std::erase_if(_pages, [](const auto& page) { return !page; });
  for (const Ref<DebugOptionsPage>& page : _pages) {
    for (const DebugOptionsPage::Category& category : page->Categories()) {
      _widgets.Heading(category.label);
      bool rowIsOpen = false;
      for (std::string_view name : category.options) LayOutOption(*page, name, rowIsOpen);
    }
  }
}

void DebugPanel::LayOutOption(DebugOptionsPage& page, std::string_view name, bool& rowIsOpen) {
  const TypeInfo& info = page.GetType().info();
  if (const OperationInfo* operation = info.Operation(name)) {
    if (rowIsOpen) ImGui::SameLine();
    // Buttons stand in pairs. The first finds no open row and opens one, the second joins and
    // closes it, and a third starts anew. A field always ends the row.
    rowIsOpen = !rowIsOpen;
    if (_widgets.Button(LabelOfOption(name), DebugWidgets::Kind::Option,
                        DebugWidgets::HalfWidth())) {
      _chosen = [owner = info.Of(page), operation] { operation->Run(owner, nullptr); };
    }
  } else if (const FieldInfo* field = info.Field(name)) {
    rowIsOpen = false;
    LayOutField(page, *field, name);
  } else {
    LogError("{} has no option {}", page.GetType().name, name);
  }
}

void DebugPanel::LayOutField(DebugOptionsPage& page, const FieldInfo& field,
                             std::string_view name) {
  const bool isText = field.Type().kind == TypeInfo::Kind::Text;
  // The text is kept between frames, or the field's value would overwrite what is being typed.
  const auto [known, isNew] = _fieldTexts.try_emplace(std::string(name));
  auto& text = known->second;
  if (isNew) {
    const void* value = field.In(page.GetType().info().Of(page));
    const std::string shown = isText ? *static_cast<const std::string*>(value)
                                     : std::to_string(ReadInteger(field.Type(), value));
    // `copy` adds no closing zero, so the last place is left for it.
    shown.copy(text.data(), text.size() - 1);
  }
  if (_widgets.Field(LabelOfOption(name), text, !isText)) {
    // The typed text is copied before its entry is erased. The next frame then reads the field
    // again, so a number that was refused gives way to the real value.
    _chosen = [&page, &field, typed = std::string(text.data())] {
      WriteOptionField(page, field, typed);
    };
    _fieldTexts.erase(known);
  }
}

void DebugPanel::LayOutConsole() {
  constexpr size_t kLongestShown = 600;
  using enum DebugWidgets::Tone;
  ImGui::SetWindowFontScale(0.75);
  for (const auto& [level, text] : LogHistory::Lines()) {
    // Only the view is cut; the history keeps the whole text.
    _widgets.Words(std::string_view(text).substr(0, kLongestShown), level == LogLevel::Error ? Error
                                                                    : level == LogLevel::Warning
                                                                        ? Warning
                                                                        : Normal);
  }
  // It follows new lines until the developer scrolls away.
  if (ImGui::GetScrollY() >= ImGui::GetScrollMaxY()) ImGui::SetScrollHereY(1);
}

void DebugPanel::LayOutProfiler() {
  constexpr float kSlowFrameMilliseconds = 50;
  _widgets.Heading("The last frames");
  _widgets.Bars(_frameMilliseconds, kSlowFrameMilliseconds);
  // ImGui averages this over the frames it was given, so it knows only those with an overlay,
  // unlike the bars and the longest frame.
  _widgets.Fact("Frames", fmt::format("{:.0f} a second", ImGui::GetIO().Framerate));
  _widgets.Fact("Longest", fmt::format("{:.0f} ms", std::ranges::max(_frameMilliseconds)));
  _widgets.Heading("Drawing");
  _widgets.Fact("Graphics", fmt::format("{} in {} runs", _stats.graphics, _stats.runs));
  _widgets.Fact("Corners", fmt::format("{}, {} of them new", _stats.vertices, _stats.written));
  _widgets.Fact("Driver", fmt::format("{:.1f} ms a frame", _stats.driver * 1000));
}

void DebugPanel::LayOutSystem() {
  const Device& device = Device::Current();
  const ImVec2 size = ImGui::GetIO().DisplaySize;
  _widgets.Heading("Application");
  _widgets.Fact("Identifier", device.application.identifier);
  _widgets.Fact("Version", device.application.version);
  _widgets.Heading("Device");
  _widgets.Fact("Screen", fmt::format("{} x {} pixels", size.x, size.y));
  _widgets.Fact("Folder", device.folder.string());
}

void DebugPanel::LayOutBugReport() {
  _widgets.Letter("What went wrong?", _report);
  // The thanks stay until the player starts another text or comes back to the page.
  _widgets.Words(Texts::Say(_reportSent && !_report[0]
                                ? "Thank you: the report is filed."
                                : "Tell us what you did, and what happened then."));
  _widgets.Heading(Texts::Say("Sent along with it"));
  for (const auto& [name, value] : FactsOf(sheet)) _widgets.Fact(name, value);
  _widgets.Fact("Picture", Texts::Say("What the game showed just now"));
}

void DebugPanel::SendBugReport() {
  std::string report = fmt::format("Bug report: {}", DebugOverlay::Written(_report.data()));
  for (const auto& [name, value] : FactsOf(sheet)) report += fmt::format("\n{}: {}", name, value);
  const std::string screenshot = KeepScreenshot();
  // The report goes out even when there is no picture or it couldn't be saved.
  if (!screenshot.empty()) report += "\nScreenshot: " + screenshot;
  Device::Current().crashReports->Report(report);
  _report = {};
  _reportSent = true;
}

std::string DebugPanel::KeepScreenshot() const {
  if (!_screenshot || _screenshot->bytes.empty()) return {};
  const std::vector<uint8_t> png = EncodePng(*_screenshot);
  const std::filesystem::path file =
      Device::Current().folder / "screenshots" / (DateTime::UtcNow().ToText() + ".png");
  // This reason stands when the PNG is empty, as `ReplaceFile` isn't called then.
  std::string error = "it can't be encoded";
  const std::string_view bytes(reinterpret_cast<const char*>(png.data()), png.size());
  if (!png.empty() && ReplaceFile(file, bytes, error)) return file.string();
  LogWarning("the bug report's screenshot isn't saved: {}", error);
  return {};
}
