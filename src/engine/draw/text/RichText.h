#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Math.h"

struct TextIcon;

/// A text taken apart: its signs without the markup, and what the markup said about them.
///
/// `<style=X>`, `<sprite name=X tint=1 color="#..">`, `<size=..>` in units, percent or em,
/// `<color=..>`,
/// `<b>`, `<i>`, `<s>`, `<font-weight=n>` and `<link=id>` are markup; quotes are optional, and what
/// is left open ends with the text. Everything else between angle brackets is shown as it stands.
struct RichText {
  /// From its first sign to the next run's.
  struct Run {
    uint32_t start = 0;
    /// Of the text's size; or in units when `units` isn't 0.
    float size = 1;
    float units = 0;
    /// 0: the text's own.
    int weight = 0;
    bool bold = false;
    bool italic = false;
    bool struck = false;
    bool hasColor = false;
    Color color;
    /// In `links`; -1 is none.
    int link = -1;
    /// The run is one sign, which stands for this.
    const TextIcon* icon = nullptr;
    bool operator==(const Run&) const = default;
  };

  std::u16string signs;
  /// Which byte of the source each sign comes from, and behind them the source's length.
  std::vector<uint32_t> source;
  std::vector<Run> runs;
  std::vector<std::string> links;
};

/// Takes `text` apart into `result`, whose memory is used again. Time grows with the length alone,
/// and broken UTF-8 becomes replacement signs. `plain` knows no markup; `capitals` turns letters
/// into those of that language, and null into none.
void ParseRichText(std::string_view text, bool plain, const char* capitals, RichText& result);
