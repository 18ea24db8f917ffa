#include "engine/scene/TemplateBuilder.h"

namespace {
/// A margin or offset by which something also covers what a wide window shows beside its parent.
constexpr float kBeyond = -1800;

bool ReadNumber(const JsonValue& json, float& number) {
  const bool isBeyond = json.IsText() && json.AsText() == "beyond";
  if (!isBeyond && !json.IsNumber()) return false;
  number = isBeyond ? kBeyond : float(json.AsNumber());
  return true;
}

/// Numbers from a list of exactly this many, or one number for all.
bool ReadNumbers(const JsonValue& json, float* numbers, int count) {
  if (float all = 0; ReadNumber(json, all)) {
    std::fill_n(numbers, count, all);
    return true;
  }
  if (!json.IsList() || json.Count() != count) return false;
  for (const JsonValue& item : json) {
    if (!ReadNumber(item, *numbers++)) return false;
  }
  return true;
}

/// "bottom left", "top", "middle"; or shares of the parent [x, y] from its top left.
bool ReadPoint(const JsonValue& json, float* point) {
  if (json.IsList()) {
    if (!ReadNumbers(json, point, 2)) return false;
    point[1] = 1 - point[1];
    return true;
  }
  if (!json.IsText() || json.AsText().empty()) return false;
  point[0] = point[1] = 0.5f;
  std::string_view text = json.AsText();
  while (!text.empty()) {
    const std::string_view word = text.substr(0, text.find(' '));
    text.remove_prefix(std::min(text.size(), word.size() + 1));
    if (word == "left") {
      point[0] = 0;
    } else if (word == "right") {
      point[0] = 1;
    } else if (word == "top") {
      point[1] = 1;
    } else if (word == "bottom") {
      point[1] = 0;
    } else if (word != "middle") {
      return false;
    }
  }
  return true;
}

/// One direction of a rectangle. On a point, the same point of the rectangle lies `offset` from it:
/// inwards from the parent's edges, and from its middle to the right and down. Stretched, it keeps
/// margins to both ends. Everything counts as in code: up and right.
struct Span {
  float low, high;  // anchors
  float offset = 0;
  float size = 0;
  float lowMargin = 0, highMargin = 0;
  bool vertical;

  bool Stretched() const { return low != high; }
  /// Which way `offset` counts.
  float Sign() const { return vertical ? (low == 0 ? 1.f : -1.f) : (low == 1 ? -1.f : 1.f); }

  Span(float low, float high, float offsetMin, float offsetMax, bool vertical)
      : low(low), high(high), vertical(vertical) {
    size = offsetMax - offsetMin;
    offset = (offsetMin + size * low) * Sign();
    lowMargin = offsetMin;
    highMargin = -offsetMax;
    if (Stretched()) offset = size = 0;
  }
  float OffsetMin() const { return Stretched() ? lowMargin : offset * Sign() - size * low; }
  float OffsetMax() const { return Stretched() ? -highMargin : OffsetMin() + size; }
};
}  // namespace

bool ReadRect(const JsonValue& json, Rect& rect, std::string& fault) {
  if (json.IsText() && json.AsText() == "fill") {
    rect.FillParent();
    return true;
  }
  float numbers[4];
  if (json.IsList()) {
    if (!ReadNumbers(json, numbers, 4)) return false;
    rect.SetAnchors({0, 1}, {0, 1});
    rect.SetOffsets({numbers[0], -numbers[1] - numbers[3]}, {numbers[0] + numbers[2], -numbers[1]});
    return true;
  }
  if (!json.IsObject()) return false;

  const auto wrong = [&](const JsonValue& member, const char* expected) {
    fault = fmt::format("rect.{}: expected {}", member.Name(), expected);
    return false;
  };
  Span x(rect.AnchorMin().x, rect.AnchorMax().x, rect.OffsetMin().x, rect.OffsetMax().x, false);
  Span y(rect.AnchorMin().y, rect.AnchorMax().y, rect.OffsetMin().y, rect.OffsetMax().y, true);
  // What the others refer to comes first, whatever the order in the file.
  if (const JsonValue* at = json.Find("at")) {
    if (!ReadPoint(*at, numbers))
      return wrong(*at, "\"top left\", \"bottom\", \"middle\" or [x, y]");
    x.low = x.high = numbers[0];
    y.low = y.high = numbers[1];
  }
  if (const JsonValue* anchors = json.Find("anchors")) {
    if (!ReadNumbers(*anchors, numbers, 4))
      return wrong(*anchors, "[left, top, right, bottom], 0 to 1");
    x.low = numbers[0];
    x.high = numbers[2];
    y.low = 1 - numbers[3];
    y.high = 1 - numbers[1];
  } else if (json.Find("margins")) {
    x.low = y.low = 0;
    x.high = y.high = 1;
  }
  if (const JsonValue* size = json.Find("size")) {
    if (!size->IsList() || size->Count() != 2) return wrong(*size, "[width, height]");
    Span* span = &x;
    for (const JsonValue& item : *size) {
      if (item.IsNumber()) {
        // What a nested template stretched gets a size of its own: it stands in the middle of that.
        if (span->Stretched() && !json.Find("margins") && !json.Find("anchors")) {
          span->low = span->high = (span->low + span->high) / 2;
        }
        span->size = float(item.AsNumber());
      } else if (item.AsText() == "fill") {
        // What a nested template stretched already keeps its margins.
        if (span->low != 0 || span->high != 1) span->lowMargin = span->highMargin = 0;
        span->low = 0;
        span->high = 1;
      } else {
        return wrong(*size, "[width, height], each a number or \"fill\"");
      }
      span = &y;
    }
  }
  if (const JsonValue* offset = json.Find("offset")) {
    if (!ReadNumbers(*offset, numbers, 2)) return wrong(*offset, "[x, y]");
    x.offset = x.lowMargin = x.highMargin = numbers[0];
    y.offset = y.lowMargin = y.highMargin = numbers[1];
  }
  if (const JsonValue* margins = json.Find("margins")) {
    if (!ReadNumbers(*margins, numbers, 4))
      return wrong(*margins, "[left, top, right, bottom] or a number");
    x.lowMargin = numbers[0];
    x.highMargin = numbers[2];
    y.lowMargin = numbers[3];
    y.highMargin = numbers[1];
  }
  for (const JsonValue& member : json) {
    const std::string_view name = member.Name();
    if (name == "pivot") {
      if (!ReadPoint(member, numbers))
        return wrong(member, "\"top left\", \"bottom\", \"middle\" or [x, y]");
      rect.SetPivot({numbers[0], numbers[1]});
    } else if (name == "scale") {
      if (!ReadNumbers(member, numbers, 2)) return wrong(member, "a number or [x, y]");
      rect.SetScale({numbers[0], numbers[1], 1});
    } else if (name == "rotation") {
      if (!member.IsNumber()) return wrong(member, "degrees, counted against the clock");
      rect.SetRotation({0, 0, float(member.AsNumber())});
    } else if (name != "at" && name != "anchors" && name != "size" && name != "offset" &&
               name != "margins") {
      fault = fmt::format("rect has no {}{}", name,
                          Suggestion(name, {"at", "offset", "size", "anchors", "margins", "pivot",
                                            "scale", "rotation"}));
      return false;
    }
  }
  rect.SetAnchors({x.low, y.low}, {x.high, y.high});
  rect.SetOffsets({x.OffsetMin(), y.OffsetMin()}, {x.OffsetMax(), y.OffsetMax()});
  return true;
}
