#include "engine/debug/DebugOverlay.h"

#include <GLES3/gl3.h>
#include <backends/imgui_impl_opengl3.h>
#include <imgui.h>
#include <unicode/utf8.h>

#include "engine/device/Device.h"

namespace {
constexpr std::pair<KeyPress::Key, ImGuiKey> kOverlayKeys[] = {
    {KeyPress::Key::Enter, ImGuiKey_Enter},         {KeyPress::Key::Escape, ImGuiKey_Escape},
    {KeyPress::Key::Backspace, ImGuiKey_Backspace}, {KeyPress::Key::Delete, ImGuiKey_Delete},
    {KeyPress::Key::Left, ImGuiKey_LeftArrow},      {KeyPress::Key::Right, ImGuiKey_RightArrow},
    {KeyPress::Key::Up, ImGuiKey_UpArrow},          {KeyPress::Key::Down, ImGuiKey_DownArrow},
    {KeyPress::Key::Home, ImGuiKey_Home},           {KeyPress::Key::End, ImGuiKey_End}};
/// Those that select, copy, paste, cut and undo; each is known by its character.
constexpr std::pair<char, ImGuiKey> kOverlayLetters[] = {{'A', ImGuiKey_A}, {'C', ImGuiKey_C},
                                                         {'V', ImGuiKey_V}, {'X', ImGuiKey_X},
                                                         {'Y', ImGuiKey_Y}, {'Z', ImGuiKey_Z}};

// For a screen that is 1080 wide.
constexpr float kBodySize = 38, kHeadlineSize = 72;

/// From, to: what phones put into a report. Their keyboards make curly quotes and dashes by
/// themselves.
constexpr ImWchar kGlyphs[] = {0x20,   0x17F,   // Latin letters
                               0x2010, 0x2044,  // punctuation
                               0x20AC, 0x20AC,  // the euro
                               0};

/// Dear ImGui knows no characters above 0xFFFF, and takes none of private use. In its fields the
/// rarest Chinese characters stand for emojis.
constexpr UChar32 kFirstEmoji = 0x1F000, kFirstStandIn = 0x3400, kEmojis = 0x1000;

std::string WithOthers(std::string_view text, UChar32 first, UChar32 firstOther) {
  std::string result;
  const auto size = int32_t(text.size());
  for (int32_t at = 0; at < size;) {
    UChar32 sign;
    U8_NEXT_OR_FFFD(text.data(), at, size, sign);
    if (sign >= first && sign < first + kEmojis) sign += firstOther - first;
    char bytes[U8_MAX_LENGTH];
    int32_t length = 0;
    U8_APPEND_UNSAFE(bytes, length, sign);
    result.append(bytes, size_t(length));
  }
  return result;
}

void AddOverlayFont(const std::filesystem::path& file, float pixels) {
  ImFontAtlas& fonts = *ImGui::GetIO().Fonts;
  ImFontConfig config;
  config.SizePixels = std::round(pixels);
  if (std::error_code none; std::filesystem::is_regular_file(file, none)) {
    fonts.AddFontFromFileTTF(file.c_str(), config.SizePixels, nullptr, kGlyphs);
  } else {
    fonts.AddFontDefault(&config);
  }
}

float UnitOf(Vec2 screenSize) {
  return std::max(std::min(screenSize.x / 1080, screenSize.y / 1920), 0.25f);
}

std::string ForField(std::string_view text) {
  return WithOthers(text, kFirstEmoji, kFirstStandIn);
}

#if IMGUI_VERSION_NUM < 18700  // Debian 12's reads the keys itself, from a table
void SetKey(ImGuiKey key, bool down) {
  ImGuiIO& io = ImGui::GetIO();
  io.KeyMap[key] = key;
  io.KeysDown[key] = down;
  if (!down) io.KeysDownDuration[key] = -1;
}

void SetModifiers(bool command, bool shift) {
  ImGui::GetIO().KeyCtrl = command;
  ImGui::GetIO().KeyShift = shift;
}
#else
void SetKey(ImGuiKey key, bool down) {
  ImGui::GetIO().AddKeyEvent(key, down);
}

void SetModifiers(bool command, bool shift) {
  SetKey(ImGuiMod_Ctrl, command);
  SetKey(ImGuiMod_Shift, shift);
}
#endif
}  // namespace

DebugOverlay::DebugOverlay(const Fonts& fonts, Vec2 screenSize)
    : _context(ImGui::CreateContext()), _unit(UnitOf(screenSize)) {
  ImGui::SetCurrentContext(_context);
  ImGuiStyle& style = ImGui::GetStyle();
  style.WindowPadding = {36, 56};
  style.FramePadding = {28, 26};
  style.ItemSpacing = {16, 16};
  style.WindowBorderSize = 0;
  style.ScaleAllSizes(_unit);

  ImGuiIO& io = ImGui::GetIO();
  io.IniFilename = nullptr;  // the player gets no file with the panel's places
  io.GetClipboardTextFn = [](void*) {
    static std::string text;
    text = ForField(Device::Current().GetClipboard());
    return text.c_str();
  };
  io.SetClipboardTextFn = [](void*, const char* text) {
    Device::Current().SetClipboard(Written(text));
  };
  AddOverlayFont(fonts.body, kBodySize * _unit);
  AddOverlayFont(fonts.headline, kHeadlineSize * _unit);
  io.Fonts->Build();
  for (ImFont* font : io.Fonts->Fonts) {
    font->FallbackChar = 0x2022;  // a dot, for all that it has no letter for
    font->BuildLookupTable();
  }
}

float DebugOverlay::Unit() {
  return HeadlineFont().FontSize / kHeadlineSize;
}

ImFont& DebugOverlay::HeadlineFont() {
  return *ImGui::GetIO().Fonts->Fonts[1];
}

DebugOverlay::~DebugOverlay() {
  ImGui::SetCurrentContext(_context);
  if (_hasPainted) ImGui_ImplOpenGL3_Shutdown();
  ImGui::DestroyContext(_context);
}

bool DebugOverlay::Fits(Vec2 screenSize) const {
  return UnitOf(screenSize) == _unit;
}

void DebugOverlay::Hear(const InputEvent& event) {
  ImGui::SetCurrentContext(_context);
  ImGuiIO& io = ImGui::GetIO();
  if (const auto* touch = std::get_if<Touch>(&event)) {
    const bool down = touch->phase == Touch::Phase::Began || touch->phase == Touch::Phase::Moved;
    if (touch->phase == Touch::Phase::Began) _fingers.push_back({touch->position, false});
    const size_t count = _fingers.size();
    if (count > 1 && _fingers[count - 1].down == down && _fingers[count - 2].down == down) {
      _fingers.pop_back();  // a mere movement, which this one overtakes
    }
    _fingers.push_back({touch->position, down});
  } else if (const auto* wheel = std::get_if<Wheel>(&event)) {
    io.MouseWheel += wheel->steps.y;
  } else if (const auto* key = std::get_if<KeyPress>(&event)) {
    SetModifiers(key->command, key->shift);
    for (const auto& [ours, theirs] : kOverlayKeys) {
      if (key->key == ours) SetKey(theirs, true);
    }
    for (const auto& [letter, theirs] : kOverlayLetters) {
      if (key->key == KeyPress::Key::Letter && key->character == letter) SetKey(theirs, true);
    }
  } else if (const auto* typed = std::get_if<TypedText>(&event)) {
    io.AddInputCharactersUTF8(ForField(typed->text).c_str());
  }
}

void DebugOverlay::Begin(Vec2 screenSize, Seconds delta) {
  ImGui::SetCurrentContext(_context);
  ImGuiIO& io = ImGui::GetIO();
  io.DisplaySize = {screenSize.x, screenSize.y};
  io.DeltaTime = std::max(float(delta), 0.001f);
  if (!_fingers.empty()) {
    const auto [position, down] = _fingers.front();
    _fingers.pop_front();
    io.MousePos = {position.x, screenSize.y - position.y};
    io.MouseDown[0] = down;
  }
  ImGui::NewFrame();
}

void DebugOverlay::End() {
  ImGui::Render();
  // A held key comes again and again, and counts each time.
  for (const auto& [key, theirs] : kOverlayKeys) SetKey(theirs, false);
  for (const auto& [letter, theirs] : kOverlayLetters) SetKey(theirs, false);
  SetModifiers(false, false);
}

std::string DebugOverlay::Written(std::string_view field) {
  return WithOthers(field, kFirstStandIn, kFirstEmoji);
}

void DebugOverlay::Paint() {
  ImGui::SetCurrentContext(_context);
  ImDrawData* data = ImGui::GetDrawData();
  if (!data) return;
  if (!std::exchange(_hasPainted, true)) {
    ImGui_ImplOpenGL3_Init("#version 300 es");
    ImGui_ImplOpenGL3_NewFrame();
    // This frame was laid out before the letters had a texture.
    for (int i = 0; i < data->CmdListsCount; ++i) {
      for (ImDrawCmd& command : data->CmdLists[i]->CmdBuffer) {
        command.TextureId = ImGui::GetIO().Fonts->TexID;
      }
    }
  }
  ImGui_ImplOpenGL3_RenderDrawData(data);
  // ImGui asks for something that ES doesn't know; the error isn't ours to find later.
  while (glGetError() != GL_NO_ERROR) {
  }
}
