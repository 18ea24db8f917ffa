// Any bytes as a text: taken apart, laid out and asked about, with options from the first bytes.
#include <cstdint>
#include <cstdlib>

#include "engine/Log.h"
#include "engine/draw/text/RichText.h"
#include "engine/draw/text/TextLayout.h"

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  SetLogSink([](LogLevel, std::string_view) {});
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  if (size < 3) return 0;
  static TextLayout layout;
  const std::string_view text(reinterpret_cast<const char*>(data + 3), size - 3);
  layout.SetOptions({.align = TextAlign(data[0] % 9),
                     .overflow = data[0] & 16 ? TextOverflow::Ellipsis : TextOverflow::Show,
                     .wrap = !(data[0] & 32),
                     .plain = (data[0] & 64) != 0,
                     .smallestSize = data[0] & 128 ? 10.f : 0.f});
  layout.SetBox({data[1] * 4.f, data[2] * 4.f});
  layout.SetText(text);
  layout.PreferredSize(data[2] * 2.f);
  const int characters = layout.CharacterCount();
  for (const TextQuad& quad : layout.Quads()) {
    if (!std::isfinite(quad.box.x + quad.box.y + quad.box.width + quad.box.height)) std::abort();
    if (int(quad.character) >= characters && characters > 0) std::abort();
    layout.LinkAt(quad.box.Center());
    if (layout.CaretAt(quad.box.Center()) > text.size()) std::abort();
  }
  layout.CaretBox(data[1]);
  for (size_t at = 0, steps = 0; at < text.size() && steps < 50; ++steps) {
    const size_t next = NextCharacter(text, at);
    if (next <= at) std::abort();
    at = next;
  }

  // What players wrote stays what it is, inside markup as well.
  RichText rich, plain;
  ParseRichText(EscapeMarkup(text), false, nullptr, rich);
  ParseRichText(text, true, nullptr, plain);
  // What is read from the right has one more sign on each side.
  const size_t length = plain.signs.size();
  if (rich.signs.size() == length + 2) rich.signs = rich.signs.substr(1, length);
  if (rich.signs != plain.signs || rich.runs.size() > 1) std::abort();
  return 0;
}
