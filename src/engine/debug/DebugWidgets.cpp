/*
 * Lays out and draws the debug panel's widgets: ImGui keeps the layout, the input and the
 * scrolling, while most of the look is painted onto its draw lists by hand. Sizes are written for
 * a screen 1080 wide and scaled by `Units`. A sheet begins by forgetting the noted places; then a
 * widget reserves its room as an ImGui item, reads the item's rectangle back to paint over it, and
 * notes its middle for `PlaceOf` if it can be touched. Buttons and tabs share `Touchable`, whose
 * limit for a tap is also where `EndList` starts to scroll. Lists stand inside a sheet, and each
 * begin needs its end.
 */
#include "engine/debug/DebugWidgets.h"

#include <imgui.h>
#include <unicode/unistr.h>

#include "engine/debug/DebugOverlay.h"
#include "engine/device/Texts.h"

namespace {
constexpr ImU32 kInk = IM_COL32(0x14, 0x21, 0x3D, 255), kDeep = IM_COL32(0x0F, 0x31, 0x48, 255),
                kTray = IM_COL32(0x16, 0x4A, 0x63, 255), kMint = IM_COL32(0x8F, 0xD9, 0xC8, 255),
                kLagoon = IM_COL32(0x2C, 0x9F, 0x9B, 255),
                kLagoonDark = IM_COL32(0x1F, 0x7A, 0x88, 255),
                kCream = IM_COL32(0xFF, 0xF8, 0xE8, 255),
                kCreamLip = IM_COL32(0xEB, 0xCF, 0x9E, 255), kSun = IM_COL32(0xFF, 0xC9, 0x3C, 255),
                kSunLip = IM_COL32(0xF0, 0x8A, 0x17, 255), kCoral = IM_COL32(0xFF, 0x7A, 0x70, 255),
                kOff = IM_COL32(0xB9, 0xC7, 0xC6, 255), kOffLip = IM_COL32(0x8F, 0xA3, 0xA5, 255),
                kOffText = IM_COL32(0x5E, 0x73, 0x79, 255);

// For a screen that is 1080 wide.
constexpr float kRowHeight = 100, kFootHeight = 132, kLine = 6, kLip = 10, kRadius = 30;
// How far a finger may stray and still tap. From here on it scrolls the list instead, so one
// gesture never does both.
constexpr float kLongestTap = 24;

float Units(float units) {
  return units * DebugOverlay::Unit();
}

ImVec2 Moved(ImVec2 point, float x, float y) {
  return {point.x + x, point.y + y};
}

/// Rounded, in a line of ink, with a lip below its face.
void DrawPlate(ImVec2 low, ImVec2 high, ImU32 face, ImU32 lip, bool pressed) {
  ImDrawList& canvas = *ImGui::GetWindowDrawList();
  const float line = Units(kLine), radius = Units(kRadius);
  // Pressed, the upper edge sinks by the height of the lip and the face is left out, so the plate
  // seems pushed down onto its lower edge.
  if (pressed) low.y += Units(kLip);
  canvas.AddRectFilled(low, high, kInk, radius);
  // Inside the ink the radius shrinks by the line's width, which keeps the line equally thick
  // around the corners.
  canvas.AddRectFilled(Moved(low, line, line), Moved(high, -line, -line), lip, radius - line);
  if (pressed) return;
  canvas.AddRectFilled(Moved(low, line, line), Moved(high, -line, -line - Units(kLip)), face,
                       radius - line);
}

/// In the middle of the box; smaller where it wouldn't fit.
void DrawLabel(ImVec2 low, ImVec2 high, const char* text, ImFont& font, float size, ImU32 color) {
  const float room = high.x - low.x - Units(36);
  // Width grows in step with the font size, so one multiplication is enough: a text 400 wide in a
  // room of 300 gets 0.75 of its size. The limit of 1 keeps short texts from being enlarged.
  size *= std::min(room / font.CalcTextSizeA(size, FLT_MAX, 0, text).x, 1.f);
  const ImVec2 extent = font.CalcTextSizeA(size, FLT_MAX, 0, text);
  const ImVec2 place((low.x + high.x - extent.x) / 2, (low.y + high.y - extent.y) / 2);
  ImGui::GetWindowDrawList()->AddText(&font, size, place, color, text);
}

/// In the player's language.
std::string InCapitals(std::string_view label) {
  std::string capitals;
  // Translated first, then capitalised as a whole, since capitals can need more letters than the
  // small ones: "ß" becomes "SS".
  return icu::UnicodeString::fromUTF8(Texts::Say(label)).toUpper().toUTF8String(capitals);
}

/// A last line that has grown too long is broken at its last blank.
int BreakLastLine(ImGuiInputTextCallbackData* edit) {
  // Points to `room` in `Letter`, which outlives the callback because ImGui calls it only within
  // `InputTextMultiline`.
  const float room = *static_cast<const float*>(edit->UserData);
  const std::string_view text(edit->Buf, size_t(edit->BufTextLen));
  const auto fits = [&](size_t from, size_t to) {
    return ImGui::CalcTextSize(text.data() + from, text.data() + to).x <= room;
  };
  // Without a line break `rfind` gives `npos`, and adding 1 makes that 0, the start of the text.
  // Earlier lines are left as they are, even when they were the ones edited.
  for (size_t line = text.rfind('\n') + 1; !fits(line, text.size());) {
    size_t blank = text.rfind(' ');
    // Goes back blank by blank until what stands before it fits. As `blank` is above `line` here,
    // `blank - 1` can't wrap around.
    while (blank != text.npos && blank > line && !fits(line, blank)) {
      blank = text.rfind(' ', blank - 1);
    }
    // A single word wider than the room has no blank to break at and stays whole; without this the
    // loop wouldn't end.
    if (blank == text.npos || blank <= line) break;
    // One byte replaces another, so neither the length nor the cursor needs correcting. If only
    // "see the" of "see the boat" fits, the blank at 7 becomes the break and "boat", from 8 on, is
    // measured next. Pasted text may need several rounds.
    edit->Buf[blank] = '\n';
    edit->BufDirty = true;
    line = blank + 1;
  }
  return 0;
}

/// While it lives, fields are ink on cream.
struct FieldLook {
  FieldLook() {
    ImGui::PushStyleColor(ImGuiCol_FrameBg, kCream);
    ImGui::PushStyleColor(ImGuiCol_Border, kInk);
    ImGui::PushStyleColor(ImGuiCol_Text, kInk);
    ImGui::PushStyleColor(ImGuiCol_TextSelectedBg, kSun);
    ImGui::PushStyleVar(ImGuiStyleVar_FrameRounding, Units(kRadius));
    ImGui::PushStyleVar(ImGuiStyleVar_FrameBorderSize, Units(kLine - 1));
  }
  ~FieldLook() {
    // These counts must match the pushes above, or the look leaks into later widgets.
    ImGui::PopStyleVar(2);
    ImGui::PopStyleColor(4);
  }
};
}  // namespace

void DebugWidgets::BeginSheet(const Box& safeArea) {
  _places.clear();
  const ImVec2 screen = ImGui::GetIO().DisplaySize;
  // Painted behind the windows over the whole display, so that the margins beside the safe area
  // have the sheet's colour too.
  ImGui::GetBackgroundDrawList()->AddRectFilled({0, 0}, screen, kDeep);
  // The box measures its top from the lower edge of the screen, ImGui from the upper one: on a
  // screen 2000 high, a top at 1900 puts the window at 100.
  ImGui::SetNextWindowPos({safeArea.x, screen.y - safeArea.Top()});
  ImGui::SetNextWindowSize({safeArea.width, safeArea.height});
  ImGui::PushStyleColor(ImGuiCol_WindowBg, kDeep);
  ImGui::Begin("Debug", nullptr, ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove);
  ImGui::PopStyleColor();
}

void DebugWidgets::EndSheet() {
  ImGui::End();
}

void DebugWidgets::BeginList(const char* name) {
  // Given as a negative height, this is what stays free below the list: a large button and the gap
  // above it.
  const float foot = Units(kFootHeight) + ImGui::GetStyle().ItemSpacing.y;
  ImGui::BeginChild(name, {0, -foot}, false, ImGuiWindowFlags_NoScrollbar);
}

void DebugWidgets::EndList() {
  const ImVec2 corner = ImGui::GetWindowPos(), size = ImGui::GetWindowSize();
  const ImGuiIO& io = ImGui::GetIO();
  // Where the finger went down, not where it is now: a drag that began on the tabs or the foot
  // doesn't move the list.
  const float began = io.MouseClickedPos[0].y - corner.y;
  if (began >= 0 && began <= size.y && ImGui::IsMouseDragging(0, Units(kLongestTap))) {
    // Less scroll as the finger moves down, so the content follows it.
    ImGui::SetScrollY(ImGui::GetScrollY() - io.MouseDelta.y);
  }
  // Read before `EndChild`, after which these calls would answer for the sheet.
  const float scrolled = ImGui::GetScrollY(), hidden = ImGui::GetScrollMaxY();
  ImGui::EndChild();

  // In the margin: which part of the list is seen.
  if (hidden <= 0) return;
  // A list 600 high with 200 hidden has a share of 0.75: the bar is 450 long and, scrolled to the
  // end, starts at 150 and so ends at 600. It is drawn after `EndChild` because the list would
  // clip what lies beside it.
  const float share = size.y / (size.y + hidden);
  const ImVec2 top = Moved(corner, size.x + Units(13), scrolled * share);
  ImGui::GetWindowDrawList()->AddRectFilled(top, Moved(top, Units(10), size.y * share), kLagoon,
                                            Units(5));
}

// Must directly follow its widget, since it reads the rectangle of the last item. Of two widgets
// with one label, the later place stays.
void DebugWidgets::NotePlace(const std::string& label) {
  const ImVec2 low = ImGui::GetItemRectMin(), high = ImGui::GetItemRectMax();
  _places[label] = Vec2{low.x + high.x, low.y + high.y} / 2;
}

std::optional<Vec2> DebugWidgets::PlaceOf(std::string_view label) const {
  const auto found = _places.find(label);
  return found == _places.end() ? std::nullopt : std::optional(found->second);
}

float DebugWidgets::HalfWidth() {
  const float line = ImGui::GetWindowContentRegionMax().x - ImGui::GetWindowContentRegionMin().x;
  // Rounded down, so that two halves and their gap don't outgrow the line: 1001 with a gap of 20
  // gives 490 each.
  return std::floor((line - ImGui::GetStyle().ItemSpacing.x) / 2);
}

bool DebugWidgets::Touchable(const std::string& label, Vec2 size) {
  // The label is also ImGui's id, so it has to be unique within its window.
  const bool released = ImGui::InvisibleButton(label.c_str(), {size.x, size.y});
  NotePlace(label);
  // This is the farthest the finger has been since it went down, so one that strayed and came back
  // doesn't tap either.
  return released && std::sqrt(ImGui::GetIO().MouseDragMaxDistanceSqr[0]) < Units(kLongestTap);
}

bool DebugWidgets::Button(const std::string& label, Kind kind, float width) {
  const bool isOption = kind == Kind::Option, isOff = kind == Kind::Off;
  const bool tapped = Touchable(label, {width > 0 ? width : ImGui::GetContentRegionAvail().x,
                                        Units(isOption ? kRowHeight : kFootHeight)});
  // Sunken only while letting go would still count as a tap.
  const bool pressed =
      !isOff && ImGui::IsItemActive() && !ImGui::IsMouseDragging(0, Units(kLongestTap));
  const ImVec2 low = ImGui::GetItemRectMin(), high = ImGui::GetItemRectMax();
  // The label is centred on what is seen of the plate. The lip takes 10 units from below, or from
  // above when pressed, which moves the middle by 5.
  const float lift = pressed ? Units(kLip / 2) : -Units(kLip / 2);
  const ImVec2 faceLow = Moved(low, 0, lift), faceHigh = Moved(high, 0, lift);
  if (isOption) {
    DrawPlate(low, high, kLagoonDark, kTray, pressed);
    DrawLabel(faceLow, faceHigh, label.c_str(), *ImGui::GetFont(), ImGui::GetFontSize(),
              IM_COL32_WHITE);
  } else {
    const auto [face, lip] = isOff                   ? std::pair(kOff, kOffLip)
                             : kind == Kind::Primary ? std::pair(kSun, kSunLip)
                                                     : std::pair(kCream, kCreamLip);
    DrawPlate(low, high, face, lip, pressed);
    DrawLabel(faceLow, faceHigh, InCapitals(label).c_str(), DebugOverlay::HeadlineFont(), Units(48),
              isOff ? kOffText : kInk);
  }
  // A button that is off still takes its room and can be found by `PlaceOf`.
  return tapped && !isOff;
}

size_t DebugWidgets::Tabs(std::span<const char* const> labels, size_t chosen) {
  const ImVec2 corner = ImGui::GetCursorScreenPos();
  const Vec2 size{ImGui::GetContentRegionAvail().x, Units(104)};
  const float line = Units(kLine), radius = Units(kRadius);
  ImDrawList& canvas = *ImGui::GetWindowDrawList();
  canvas.AddRectFilled(corner, Moved(corner, size.x, size.y), kInk, radius);
  canvas.AddRectFilled(Moved(corner, line, line), Moved(corner, size.x - line, size.y - line),
                       kTray, radius - line);
  // Kept apart from `chosen`, so that the whole row is drawn with one choice in this frame; the
  // new one shows in the next.
  size_t tapped = chosen;
  for (size_t i = 0; i < labels.size(); ++i) {
    if (i > 0) ImGui::SameLine(0, 0);
    if (Touchable(labels[i], {size.x / float(labels.size()), size.y})) tapped = i;
    const ImVec2 low = ImGui::GetItemRectMin(), high = ImGui::GetItemRectMax();
    if (i == chosen) DrawPlate(low, high, kSun, kSunLip, false);
    const float lift = i == chosen ? -Units(kLip / 2) : 0;
    DrawLabel(Moved(low, 0, lift), Moved(high, 0, lift), labels[i], *ImGui::GetFont(),
              ImGui::GetFontSize(), i == chosen ? kInk : kMint);
  }
  return tapped;
}

bool DebugWidgets::Field(const std::string& label, std::span<char> text, bool isNumber) {
  ImGui::AlignTextToFramePadding();
  ImGui::TextUnformatted(label.c_str());
  ImGui::SameLine(HalfWidth() + ImGui::GetStyle().ItemSpacing.x + Units(kLine / 2));
  ImGui::SetNextItemWidth(-Units(kLine));
  const FieldLook look;
  // "##" hides the label from view but keeps it as the id. The text is edited in place and must
  // end with a zero.
  ImGui::InputText(
      ("##" + label).c_str(), text.data(), text.size(),
      ImGuiInputTextFlags_AutoSelectAll | (isNumber ? ImGuiInputTextFlags_CharsDecimal : 0));
  NotePlace(label);
  return ImGui::IsItemDeactivatedAfterEdit();
}

void DebugWidgets::Letter(const std::string& label, std::span<char> text) {
  Heading(Texts::Say(label));
  const float width = ImGui::GetContentRegionAvail().x;
  // Room for the scroll bar is taken off from the start, so lines already broken still fit once it
  // appears.
  float room = width - 2 * ImGui::GetStyle().FramePadding.x - ImGui::GetStyle().ScrollbarSize;
  const FieldLook look;
  ImGui::PushStyleVar(ImGuiStyleVar_ChildRounding, Units(kRadius));
  // Copied before the widget runs, as that is where ImGui takes the typing back.
  const std::string written = text.data();
  ImGui::InputTextMultiline(("##" + label).c_str(), text.data(), text.size(), {width, Units(560)},
                            ImGuiInputTextFlags_CallbackEdit, BreakLastLine, &room);
  // The back button ends typing, and would also take back all that was typed.
  if (ImGui::IsKeyPressed(ImGuiKey_Escape)) {
    // `copy` writes no end of its own; one byte is held back for the zero.
    text[written.copy(text.data(), text.size() - 1)] = '\0';
  }
  ImGui::PopStyleVar();
  NotePlace(label);
}

void DebugWidgets::Title(const char* text) {
  // Painting on the draw list doesn't move the layout on, so an empty item takes the room.
  ImGui::Dummy({ImGui::GetContentRegionAvail().x, Units(104)});
  DrawLabel(ImGui::GetItemRectMin(), ImGui::GetItemRectMax(), InCapitals(text).c_str(),
            DebugOverlay::HeadlineFont(), Units(72), IM_COL32_WHITE);
}

void DebugWidgets::Heading(std::string_view text) {
  ImGui::Dummy({ImGui::GetContentRegionAvail().x, Units(62)});
  ImFont& font = DebugOverlay::HeadlineFont();
  const float size = Units(40);
  // A view needn't end with a zero, so both ends are handed on.
  const char *begin = text.data(), *end = begin + text.size();
  const ImVec2 place = Moved(ImGui::GetItemRectMin(), Units(4), Units(22));
  ImDrawList& canvas = *ImGui::GetWindowDrawList();
  canvas.AddText(&font, size, place, kSun, begin, end);
  const ImVec2 rule =
      Moved(place, font.CalcTextSizeA(size, FLT_MAX, 0, begin, end).x + Units(24), Units(16));
  canvas.AddRectFilled(rule, {ImGui::GetItemRectMax().x, rule.y + Units(kLine)}, kTray, Units(3));
}

void DebugWidgets::Words(std::string_view text, Tone tone) {
  // In the order of `Tone`; a new tone needs its colour at the same position.
  constexpr ImU32 kTones[] = {IM_COL32_WHITE, kMint, kSun, kCoral};
  ImGui::PushStyleColor(ImGuiCol_Text, kTones[size_t(tone)]);
  ImGui::PushTextWrapPos();
  // Not taken as a format, so a percent sign in a log line does no harm.
  ImGui::TextUnformatted(text.data(), text.data() + text.size());
  ImGui::PopTextWrapPos();
  ImGui::PopStyleColor();
}

void DebugWidgets::Fact(const char* name, const std::string& value) {
  Words(Texts::Say(name), Tone::Quiet);
  ImGui::SameLine(Units(260));
  Words(value.empty() ? "-" : value);
}

void DebugWidgets::Bars(std::span<const float> values, float most) {
  ImGui::Dummy({ImGui::GetContentRegionAvail().x, Units(360)});
  ImDrawList& canvas = *ImGui::GetWindowDrawList();
  canvas.AddRectFilled(ImGui::GetItemRectMin(), ImGui::GetItemRectMax(), kInk, Units(kRadius));
  const ImVec2 low = Moved(ImGui::GetItemRectMin(), Units(24), Units(24));
  const ImVec2 high = Moved(ImGui::GetItemRectMax(), -Units(24), -Units(24));
  const float step = (high.x - low.x) / float(values.size());
  for (size_t i = 0; i < values.size(); ++i) {
    const float x = low.x + step * float(i);
    // With `most` at 40, a value of 10 fills a quarter; 80 stops at full height and, like 40
    // itself, is drawn in coral. `most` must be above 0.
    const float top = high.y - (high.y - low.y) * std::min(values[i] / most, 1.f);
    canvas.AddRectFilled({x, top}, {x + step * 0.7f, high.y}, values[i] < most ? kLagoon : kCoral);
  }
}
