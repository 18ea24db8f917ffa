#include "engine/debug/DebugPanel.h"

#include <imgui.h>

#include <charconv>

#include "engine/debug/DebugOverlay.h"
#include "engine/debug/LogHistory.h"
#include "engine/device/DateTime.h"
#include "engine/device/Device.h"
#include "engine/device/Files.h"
#include "engine/reflect/TypeInfo.h"
#include "engine/ui/Screen.h"

// Between the screen, which gathers the touches, and the pointers, which would hand them out.
REGISTER_SYSTEM(DebugPanel, Phase::Input, -50);

namespace {
constexpr float kCornerShare = 0.1;  // of the screen's width
constexpr Seconds kLongestTapPause = 0.5;
constexpr Seconds kErrorMarkTime = 4;
const ImColor kSunColor(0xFF, 0xC9, 0x3C), kCoralColor(0xF9, 0x50, 0x4A);

/// "OverrideServerURL" reads "Override Server URL".
std::string LabelOfOption(std::string_view name) {
  std::string label;
  for (char letter : name) {
    if (std::isupper(letter) && !label.empty() && std::islower(label.back())) label += ' ';
    label += letter;
  }
  return label;
}

void ShowWrapped(std::string_view text, ImVec4 color = ImGui::GetStyleColorVec4(ImGuiCol_Text)) {
  ImGui::PushStyleColor(ImGuiCol_Text, color);
  ImGui::PushTextWrapPos();
  ImGui::TextUnformatted(text.data(), text.data() + text.size());
  ImGui::PopTextWrapPos();
  ImGui::PopStyleColor();
}

void ShowFact(const char* name, const std::string& value) {
  ImGui::TextColored(kSunColor, "%s", name);
  ImGui::SameLine(ImGui::GetWindowWidth() / 3);
  ShowWrapped(value);
}

/// A finger has no wheel.
void ScrollByDragging() {
  if (ImGui::IsWindowHovered() && ImGui::IsMouseDragging(0) && !ImGui::IsAnyItemHovered()) {
    ImGui::SetScrollY(ImGui::GetScrollY() - ImGui::GetIO().MouseDelta.y);
  }
}

/// A number that doesn't fit the field leaves it as it is.
void WriteOptionField(DebugOptionsPage& page, const FieldInfo& field, const std::string& text) {
  const TypeInfo& info = page.GetType().info();
  if (field.Type().kind == TypeInfo::Kind::Text) return info.Write(info.Of(page), field, &text);
  int64_t number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  alignas(int64_t) std::byte value[sizeof(int64_t)];
  if (error == std::errc() && !*end && StoreInteger(field.Type(), value, number)) {
    info.Write(info.Of(page), field, value);
  }
}
}  // namespace

DebugPanel::DebugPanel() = default;
DebugPanel::~DebugPanel() = default;

void DebugPanel::Initialize(Settings settings) {
  _settings = std::move(settings);
  _errorsSeen = LogHistory::ErrorCount();
}

bool DebugPanel::HasTab(Tab tab) const {
  return _settings && std::ranges::count(_settings->disabledTabs, tab) == 0;
}

void DebugPanel::AddOptions(DebugOptionsPage& page) {
  _pages.emplace_back(page);
  page.PropertyChanged.Add(&page,
                           [this](std::string_view name) { _fieldTexts.erase(std::string(name)); });
}

void DebugPanel::Open() {
  _isOpen = _settings.has_value();
}

void DebugPanel::Open(Tab tab) {
  Open();
  _wantedTab = tab;
}

void DebugPanel::Close() {
  _isOpen = false;
  _shownTab.reset();
  _screenshot.reset();
  _errorMarkUntil = 0;
}

bool DebugPanel::IsTrigger(const InputEvent& event, const World& world) {
  if (const auto* key = std::get_if<KeyPress>(&event)) {
    return key->key == KeyPress::Key::Function && key->character == 3;
  }
  const auto* touch = std::get_if<Touch>(&event);
  if (_isOpen || !touch || touch->phase != Touch::Phase::Ended) return false;
  const Vec2 size = Screen::Of(world).Size();
  const float corner = size.x * kCornerShare;
  const Seconds now = world.Time().realNow;
  if (now - std::exchange(_lastCornerTap, now) > kLongestTapPause) _cornerTaps = 0;
  const bool isInCorner = touch->position.x < corner && touch->position.y > size.y - corner;
  _cornerTaps = isInCorner ? _cornerTaps + 1 : 0;
  return _cornerTaps == 3;
}

void DebugPanel::Step(World& world) {
  _isLaidOut = false;
  if (!_settings) return;
  Screen& screen = Screen::Of(world);
  const Seconds now = world.Time().realNow;
  const bool wasOpen = _isOpen;
  for (const InputEvent& event : screen.Events()) {
    if (wasOpen && _overlay) _overlay->Hear(event);
    if (!_settings->triggerEnabled || !IsTrigger(event, world)) continue;
    if (now < _errorMarkUntil) _wantedTab = Tab::Console;
    _isOpen ? Close() : Open();
  }
  if (wasOpen) screen.KeepInputFromGame();
  const uint64_t errors = LogHistory::ErrorCount();
  if (std::exchange(_errorsSeen, errors) != errors && _settings->notifyOfErrors) {
    _errorMarkUntil = now + kErrorMarkTime;
  }

  if (_isOpen || now < _errorMarkUntil) {
    if (!_overlay) _overlay = std::make_unique<DebugOverlay>(_settings->font, screen.Size());
    _overlay->Begin(screen.Size(), world.Time().realDelta);
    _isOpen ? LayOutTabs() : LayOutErrorMark();
    _overlay->End();
    _isLaidOut = true;
  }
  if (wasOpen && _overlay) {
    const bool types = _isOpen && ImGui::GetIO().WantTextInput;
    if (types != screen.IsTyping()) types ? screen.StartTyping({}) : screen.StopTyping();
  }
  try {
    if (const auto chosen = std::exchange(_chosen, {})) chosen();
  } catch (const std::exception& error) {
    LogError("a debug option failed: {}", error.what());
  }
}

void DebugPanel::Paint(Renderer& renderer) {
  _stats = renderer.Stats();
  if (_isOpen && !_screenshot) _screenshot = renderer.ReadPixels();
  if (_isLaidOut) _overlay->Paint();
}

void DebugPanel::LayOutErrorMark() {
  const float radius = ImGui::GetIO().DisplaySize.x * kCornerShare / 3;
  const ImVec2 middle(radius * 1.5f, radius * 1.5f), sign = ImGui::CalcTextSize("!");
  ImDrawList& front = *ImGui::GetForegroundDrawList();
  front.AddCircleFilled(middle, radius, kCoralColor);
  front.AddText({middle.x - sign.x / 2, middle.y - sign.y / 2}, IM_COL32_WHITE, "!");
}

void DebugPanel::LayOutTabs() {
  const struct {
    Tab tab;
    const char* label;
    void (DebugPanel::*layOut)();
  } tabs[] = {{Tab::Options, "Options", &DebugPanel::LayOutOptions},
              {Tab::Console, "Console", &DebugPanel::LayOutConsole},
              {Tab::Profiler, "Profiler", &DebugPanel::LayOutProfiler},
              {Tab::System, "System", &DebugPanel::LayOutSystem},
              {Tab::BugReport, "Bug Report", &DebugPanel::LayOutBugReport}};

  ImGui::SetNextWindowPos({0, 0});
  ImGui::SetNextWindowSize(ImGui::GetIO().DisplaySize);
  ImGui::Begin("Debug", nullptr, ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove);
  if (ImGui::BeginTabBar("Tabs")) {
    for (const auto& [tab, label, layOut] : tabs) {
      const int flags = _wantedTab == tab ? ImGuiTabItemFlags_SetSelected : 0;
      if (!HasTab(tab) || !ImGui::BeginTabItem(label, nullptr, flags)) continue;
      if (std::exchange(_shownTab, tab) != tab && tab == Tab::BugReport) {
        _reportSent = false;
        sheet.shown.Raise();
      }
      ImGui::BeginChild(label, {0, -ImGui::GetFrameHeightWithSpacing()});
      (this->*layOut)();
      ScrollByDragging();
      ImGui::EndChild();
      ImGui::EndTabItem();
    }
    ImGui::EndTabBar();
  }
  _wantedTab.reset();
  if (ImGui::Button("Close", {-1, 0})) Close();
  ImGui::End();
}

void DebugPanel::LayOutOptions() {
  std::erase_if(_pages, [](const auto& page) { return !page; });
  for (const Ref<DebugOptionsPage>& page : _pages) {
    for (const DebugOptionsPage::Category& category : page->Categories()) {
      ShowWrapped(category.label, kSunColor);
      bool rowIsOpen = false;
      for (std::string_view name : category.options) LayOutOption(*page, name, rowIsOpen);
      ImGui::Spacing();
    }
  }
}

void DebugPanel::LayOutOption(DebugOptionsPage& page, std::string_view name, bool& rowIsOpen) {
  const TypeInfo& info = page.GetType().info();
  if (const OperationInfo* operation = info.Operation(name)) {
    const float half = (ImGui::GetContentRegionAvail().x - ImGui::GetStyle().ItemSpacing.x) / 2;
    if (rowIsOpen) ImGui::SameLine();
    rowIsOpen = !rowIsOpen;
    if (ImGui::Button(LabelOfOption(name).c_str(), {half, 0})) {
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
  const auto [known, isNew] = _fieldTexts.try_emplace(std::string(name));
  auto& text = known->second;
  if (isNew) {
    const void* value = field.In(page.GetType().info().Of(page));
    const std::string shown = isText ? *static_cast<const std::string*>(value)
                                     : std::to_string(ReadInteger(field.Type(), value));
    shown.copy(text.data(), text.size() - 1);
  }
  const float width = ImGui::GetContentRegionAvail().x;
  ImGui::AlignTextToFramePadding();
  ImGui::TextUnformatted(LabelOfOption(name).c_str());
  ImGui::SameLine(width * 0.4f);
  ImGui::SetNextItemWidth(-1);
  ImGui::InputText(
      fmt::format("##{}", name).c_str(), text.data(), text.size(),
      ImGuiInputTextFlags_AutoSelectAll | (isText ? 0 : ImGuiInputTextFlags_CharsDecimal));
  if (ImGui::IsItemDeactivatedAfterEdit()) {
    _chosen = [&page, &field, typed = std::string(text.data())] {
      WriteOptionField(page, field, typed);
    };
    _fieldTexts.erase(known);
  }
}

void DebugPanel::LayOutConsole() {
  constexpr size_t kLongestShown = 600;
  const std::vector<LogHistory::Line> lines = LogHistory::Lines();
  ImGui::SetWindowFontScale(0.75);
  for (const auto& [level, text] : lines) {
    const ImColor color = level == LogLevel::Error     ? kCoralColor
                          : level == LogLevel::Warning ? kSunColor
                                                       : ImColor(IM_COL32_WHITE);
    ShowWrapped(std::string_view(text).substr(0, kLongestShown), color);
  }
  ImGui::SetWindowFontScale(1);
  if (ImGui::Button("Clear", {-1, 0})) LogHistory::Clear();
  // It follows new lines until the developer scrolls away.
  if (ImGui::GetScrollY() >= ImGui::GetScrollMaxY()) ImGui::SetScrollHereY(1);
}

void DebugPanel::LayOutProfiler() {
  ShowFact("Frames", fmt::format("{:.0f} a second", ImGui::GetIO().Framerate));
  ShowFact("Graphics", fmt::format("{} in {} runs", _stats.graphics, _stats.runs));
  ShowFact("Corners", fmt::format("{}, {} of them new", _stats.vertices, _stats.written));
  ShowFact("Driver", fmt::format("{:.1f} ms a frame", _stats.driver * 1000));
}

void DebugPanel::LayOutSystem() {
  const Device& device = Device::Current();
  const ImVec2 size = ImGui::GetIO().DisplaySize;
  ShowFact("Application", device.application.identifier);
  ShowFact("Version", device.application.version);
  ShowFact("Screen", fmt::format("{} x {} pixels", size.x, size.y));
  ShowFact("Folder", device.folder.string());
}

void DebugPanel::LayOutBugReport() {
  const std::pair<const char*, const std::string&> context[] = {{"Server", sheet.serverLocation},
                                                                {"Match", sheet.currentMatch},
                                                                {"User", sheet.userId},
                                                                {"Ping", sheet.ping}};
  for (const auto& [name, value] : context) ShowFact(name, value);
  ShowWrapped("What went wrong?");
  ImGui::InputTextMultiline("##Report", _report.data(), _report.size(),
                            {-1, ImGui::GetTextLineHeight() * 12});
  if (ImGui::Button("Send", {-1, 0}) && _report[0]) {
    std::string report = fmt::format("Bug report: {}", _report.data());
    for (const auto& [name, value] : context) report += fmt::format("\n{}: {}", name, value);
    const std::string screenshot = KeepScreenshot();
    if (!screenshot.empty()) report += "\nScreenshot: " + screenshot;
    Device::Current().crashReports->Report(report);
    _report = {};
    _reportSent = true;
  }
  ShowWrapped(_reportSent ? "Thank you: the report is filed."
                          : "A picture of the game goes with it.");
}

std::string DebugPanel::KeepScreenshot() const {
  if (!_screenshot || _screenshot->bytes.empty()) return {};
  const std::vector<uint8_t> png = EncodePng(*_screenshot);
  const std::filesystem::path file =
      Device::Current().folder / "screenshots" / (DateTime::UtcNow().ToText() + ".png");
  std::string error = "it can't be encoded";
  const std::string_view bytes(reinterpret_cast<const char*>(png.data()), png.size());
  if (!png.empty() && ReplaceFile(file, bytes, error)) return file.string();
  LogWarning("the bug report's screenshot isn't saved: {}", error);
  return {};
}
