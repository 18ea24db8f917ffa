/*
 * Works out from one frame's drawing order which nodes can be seen, where they are and what they
 * say, and answers questions about them by name or text. The constructor walks the graphics from
 * back to front and records each visible one together with the nodes above it; a solid picture
 * over the whole screen wipes out what was recorded before. Searches run on that record, while
 * questions of touch also ask the world's pointers as they are now. A Sight therefore goes stale
 * once the game plays on, and a new one has to be made.
 */
#include "tests/harness/Sight.h"

#include <unicode/unistr.h>

#include "engine/draw/Mesh.h"
#include "engine/draw/text/RichText.h"
#include "engine/reflect/Property.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Clip.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/touch/Pointers.h"
#include "tests/harness/English.h"

namespace harness {
namespace {
// Opacity up to the first counts as unseen; only above the second does a picture hide what is
// behind it.
constexpr float kFaint = 0.02f, kSolid = 0.99f;
constexpr std::string_view kBelow = " > ";

Box Between(Vec2 low, Vec2 high) {
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}
Box Around(Box a, Box b) {
  return Between({std::min(a.x, b.x), std::min(a.y, b.y)},
                 {std::max(a.Right(), b.Right()), std::max(a.Top(), b.Top())});
}
// A side below one is too thin to see, and a negative size counts as empty too.
bool IsEmpty(Box box) {
  return box.width < 1 || box.height < 1;
}

/// `own` is in the rectangle's units.
Box OnScreen(const Rect& rect, Box own, const View& view) {
  // All four corners are projected, since a turned rectangle's lowest and highest points on the
  // screen may come from any of them. The result is the upright box around them.
  std::optional<Box> around;
  for (const float x : {own.x, own.Right()}) {
    for (const float y : {own.y, own.Top()}) {
      const Vec2 pixel = view.WorldToScreen(rect.ToWorld(Vec3(Vec2{x, y})));
      const Box corner{pixel.x, pixel.y, 0, 0};
      around = Around(around.value_or(corner), corner);
    }
  }
  return *around;
}
Box OnScreen(const Rect& rect) {
  return OnScreen(rect, rect.LocalBox(), ViewOf(rect));
}

/// Characters, particles and some texts hang on a mere point, and are drawn around it.
Box OnScreen(Graphic& graphic, const View& view) {
  constexpr float kLeast = 20;
  const Box own = graphic.GetRect().LocalBox();
  const bool isPoint = own.width == 0 && own.height == 0;
  // A graphic without any size gets a box of 40 by 40 units around its middle. A text gets it even
  // if only one side is missing; another graphic with one side missing stays empty and so unseen.
  const bool isBare = isPoint || (IsEmpty(own) && graphic.As<Text>());
  const Vec2 middle = own.Center(), half{kLeast, kLeast};
  return OnScreen(graphic.GetRect(), isBare ? Between(middle - half, middle + half) : own, view);
}

/// Without markup and pictures, on one line.
std::string Read(const std::string& written, bool isPlain) {
  RichText rich;
  ParseRichText(written, isPlain, nullptr, rich);
  for (const RichText::Run& run : rich.runs) {
    // A picture holds the place of one sign. As a blank it keeps its neighbours apart: "Buy", a
    // picture and "5" read "Buy 5".
    if (run.icon && run.start < rich.signs.size()) rich.signs[run.start] = u' ';
  }
  std::u16string signs;
  for (const char16_t sign : rich.signs) {
    const bool isBlank = sign <= u' ' || sign == u'\u00A0';
    // A row of blanks, line breaks included, shrinks to a single space, and one at the start is
    // dropped. The trim below takes the one that may be left at the end.
    if (!isBlank || (!signs.empty() && signs.back() != u' ')) signs += isBlank ? u' ' : sign;
  }
  std::string plain;
  return icu::UnicodeString(signs.data(), int(signs.size())).trim().toUTF8String(plain);
}
const std::string& Read(const Text& text, const std::string& written) {
  struct Reading {
    std::string marked, plain;
  };
  // Whoever waits for something reads the whole screen in every frame.
  static std::unordered_map<std::string, Reading> known;
  // The map's elements don't move when it grows, so the returned references stay good. The two
  // names below are bound to the element itself and see the values that are filled in after them.
  auto [reading, isNew] = known.try_emplace(written);
  const auto& [marked, plain] = reading->second;
  if (isNew) reading->second = {Read(written, false), Read(written, true)};
  // Only where markup makes a difference is the node asked whether it shows its text plain.
  if (marked == plain) return plain;
  return Property::Find(text.GetObject(), "Text.plain").Get().x != 0 ? plain : marked;
}

bool SameLetter(char a, char b) {
  // The casts matter: a negative char, as in UTF-8 beyond ASCII, is no valid argument for tolower.
  return std::tolower(uint8_t(a)) == std::tolower(uint8_t(b));
}

/// Takes "[2]" off the end. 0: there is none.
size_t TakeNumber(std::string_view& pattern) {
  const size_t open = pattern.rfind('[');
  if (open == pattern.npos || !pattern.ends_with(']')) return 0;
  // The number is read up to the bracket: "Card[2]" leaves "Card" and gives 2. With "[x]" or "[0]"
  // the result is 0 and the pattern stays whole, brackets included.
  const int number = std::atoi(std::string(pattern.substr(open + 1)).c_str());
  if (number > 0) pattern = pattern.substr(0, open);
  return size_t(std::max(number, 0));
}

/// Names are case-sensitive, or "Play" would mean half of the screen.
bool IsNamed(const Object& object, std::string_view pattern) {
  return pattern.find('*') == pattern.npos ? object.Name() == pattern
                                           : Matches(object.Name(), pattern);
}

/// What a touch of it is for: it, or the nearest above it that ever answers one. Null: nothing.
const Object* ControlOf(const Object* touched) {
  while (touched && !touched->Get<ClickHandler>() && !touched->Get<PressHandler>()) {
    touched = touched->Parent();
  }
  return touched;
}
}  // namespace

std::string PathOf(const Object& object) {
  std::string path = object.Name();
  const Object* above = object.Parent();
  // At most three names are put in front, the nearest last.
  for (int i = 0; i < 3 && above; ++i, above = above->Parent()) {
    path = fmt::format("{}{}{}", above->Name(), kBelow, path);
  }
  return path;
}

bool Matches(std::string_view text, std::string_view pattern) {
  const size_t star = pattern.find('*');
  if (star == pattern.npos) return std::ranges::equal(text, pattern, SameLetter);
  // What stands before the first star must fit exactly; the rest is then tried at each later
  // place, the very end included, so a star may stand for nothing. "Buy*now" fits "Buy it now":
  // "Buy" is equal, and from place 7 on "now" is too.
  if (!Matches(text.substr(0, star), pattern.substr(0, star))) return false;
  for (size_t from = star; from <= text.size(); ++from) {
    if (Matches(text.substr(from), pattern.substr(star + 1))) return true;
  }
  return false;
}

// Tests only the last part of a target, without its number: for "Offers > Buy[2]" it looks for
// "Buy". It can thus say yes where Find returns nothing. The names and texts tried here are those
// a Sight could record, as it too takes only drawn graphics and the nodes above them.
bool Sight::MayFind(World& world, std::string_view target) {
  const size_t last = target.rfind(kBelow);
  std::string_view pattern = last == target.npos ? target : target.substr(last + kBelow.size());
  TakeNumber(pattern);
  const Object* lastParent = nullptr;
  for (const DrawOrder::Item& item : DrawOrder::Now(world).Items()) {
    const Object& object = item.graphic->GetObject();
    // The climb ends at the parent of the graphic before, whose own line upwards has been tried
    // already. Siblings in a row so cost one test each.
    for (const Object* each = &object; each && each != lastParent; each = each->Parent()) {
      if (IsNamed(*each, pattern)) return true;
    }
    lastParent = object.Parent();
    const Text* text = item.graphic->As<Text>();
    if (text && (Matches(Read(*text, text->ShownText()), pattern) ||
                 Matches(Read(*text, InEnglish(text->GetText())), pattern))) {
      return true;
    }
  }
  return false;
}

Sight::Sight(World& world) : _world(world), _screen(Between({}, Screen::Of(world).Size())) {
  const DrawOrder& order = DrawOrder::Now(world);
  // What each list's window leaves of the screen.
  std::vector<Box> windows{_screen};
  // The first entry stands for the whole screen and is there already. A window is cut by the one
  // around it, so the outer one has to come earlier in the list.
  for (size_t i = 1; i < order.Clips().size(); ++i) {
    const auto& [clip, outer, fade] = order.Clips()[i];
    windows.push_back(Overlap(windows[size_t(outer)], OnScreen(clip->GetRect())));
  }
  const UiRoot* root = nullptr;
  View view;
  int drawn = 0;
  for (const DrawOrder::Item& item : order.Items()) {
    Graphic& graphic = *item.graphic;
    // Numbered before anything is skipped, because an unseen graphic can still turn up under a
    // finger, and ObstacleAt looks up its place.
    _graphics[&graphic.GetObject()] = ++drawn;
    const Text* text = graphic.As<Text>();
    // A clear picture that takes touches is there for the finger.
    const bool isShown = graphic.Alpha() > kFaint || (!text && graphic.BlocksTouches());
    if (order.Alpha(item) <= kFaint || !isShown) continue;
    // The view is worked out anew only where the root changes from one graphic to the next.
    if (std::exchange(root, item.root) != item.root || !root) view = ViewOf(graphic.GetRect());
    const Box box = Overlap(OnScreen(graphic, view), windows[size_t(item.clip)]);
    const std::string written = text ? Read(*text, text->ShownText()) : "";
    if (IsEmpty(box) || (text && text->GetText().empty())) continue;

    const bool fillsScreen = box.width > _screen.width - 1 && box.height > _screen.height - 1;
    // On its way in or out, however that looks, a screen hides nothing yet.
    if (fillsScreen && !text && graphic.BlocksTouches() && !graphic.GetMesh()->Empty() &&
        GroupFade::AlphaOf(graphic.GetObject()) * graphic.Alpha() > kSolid) {
      // What was drawn so far is hidden. The places in _graphics stay, and the nodes above this
      // picture come back with Add, their boxes now only around what is drawn from here on.
      _seen.clear();
      _order.clear();
    }
    Add(graphic.GetObject(), drawn, box);
    if (written.empty()) continue;
    Seen& seen = _seen[&graphic.GetObject()];
    seen.text = written;
    const std::string& english = InEnglish(text->GetText());
    if (english != text->ShownText()) seen.english = Read(*text, english);
  }
}

void Sight::Add(Object& object, int drawn, Box box) {
  // Parents go first, so they stand before their children in _order. The graphic's box widens that
  // of each node above it.
  if (object.Parent()) Add(*object.Parent(), drawn, box);
  const auto [seen, isNew] = _seen.try_emplace(&object, Seen{&object, drawn, box, {}});
  if (isNew) _order.push_back(&object);
  // Graphics arrive in drawing order, so the latest number is also the highest.
  seen->second.drawn = drawn;
  seen->second.box = Around(seen->second.box, box);
}

Box Sight::BoxOf(const Object& object) const {
  const Seen& seen = _seen.at(&object);
  // The node's own rectangle, cut to what is drawn of it. A mere holder without size falls back on
  // the box around its graphics. The node must have been seen, or the lookup throws.
  const Box own = Overlap(OnScreen(seen.object->GetRect()), seen.box);
  return IsEmpty(own) ? seen.box : own;
}

std::vector<Object*> Sight::Matching(std::string_view pattern) const {
  std::vector<Object*> found;
  for (const Object* object : _order) {
    const Seen& seen = _seen.at(object);
    const auto says = [&](const auto& text) { return text && Matches(*text, pattern); };
    if (IsNamed(*object, pattern) || says(seen.text) || says(seen.english))
      found.push_back(seen.object);
  }
  // A button and its label are one thing.
  const std::vector<Object*> all = found;
  std::erase_if(found, [&](const Object* each) {
    return _seen.at(each).text && std::ranges::any_of(all, [&](const Object* other) {
             return other != each && each->IsBelow(*other) && other->Get<Control>();
           });
  });
  std::ranges::stable_sort(found, {}, [&](const Object* each) { return PlaceOf(*each); });
  return found;
}

std::pair<long, float> Sight::PlaceOf(const Object& object) const {
  const Vec2 middle = BoxOf(object).Center();
  // A line is a fiftieth of the screen's width high, so things slightly out of level still share
  // one. On a width of 1000, middles at 1196 and 1204 both give -60 and are sorted by x; one at
  // 1240 gives -62 and comes first, as y grows upwards.
  return {-std::lround(middle.y / _screen.width * 50), middle.x};
}

std::vector<Object*> Sight::Narrow(const std::vector<Object*>& places,
                                   const std::vector<Object*>& candidates) const {
  std::vector<const Object*> around;
  for (const Object* place : places) {
    const auto holdsOne = [&] {
      return std::ranges::any_of(candidates, [&](Object* each) { return each->IsBelow(*place); });
    };
    // From a text the search climbs until its branch holds a candidate: "Momo > Invite" goes up
    // from the name to the row with the button. A place found by a node's name stays as it is. If
    // even the root holds none, nothing is left after the filter.
    if (_seen.at(place).text) {
      while (place->Parent() && !holdsOne()) place = place->Parent();
    }
    around.push_back(place);
  }
  std::vector<Object*> found = candidates;
  std::erase_if(found, [&](const Object* each) {
    return std::ranges::none_of(around, [&](const Object* place) { return each->IsBelow(*place); });
  });
  return found;
}

// Splits at the last " > " and calls itself for the part before it, so each part may have a number
// of its own. The number counts after the narrowing: "Offers > Buy[2]" is the second "Buy" within
// the offers. One beyond the end finds nothing.
std::vector<Object*> Sight::Find(std::string_view target) const {
  const size_t last = target.rfind(kBelow);
  std::string_view pattern = last == target.npos ? target : target.substr(last + kBelow.size());
  const size_t number = TakeNumber(pattern);
  std::vector<Object*> found = Matching(pattern);
  if (last != target.npos) found = Narrow(Find(target.substr(0, last)), found);
  if (number == 0) return found;
  return number <= found.size() ? std::vector{found[number - 1]} : std::vector<Object*>();
}

std::string Sight::ObstacleAt(const Object& object, Vec2 pixel) const {
  const std::vector<Object*> there = Pointers::Of(_world).ObjectsAt(_world, pixel);
  if (there.empty()) return "nothing takes touches there";
  Object& front = *there.front();
  const Object* taker = FindHandler<ClickHandler>(&front);
  // The touch counts as its own if it lands on a part of the object, or if the object belongs to
  // what answers the click, as a label does to its button.
  const bool isOwn = front.IsBelow(object) || (taker && object.IsBelow(*taker));
  // Only what is drawn after the object's last graphic can lie above it.
  if (!isOwn && _graphics.at(&front) > _seen.at(&object).drawn) {
    return "it lies below " + PathOf(front);
  }
  // A finger falls through a group that takes no touches, such as a dialog on its way in.
  const Control* own = object.FindAbove<Control>();
  if (own && own->IsActiveAndEnabled() && !front.IsBelow(own->GetObject())) {
    return "touches pass through it to " + PathOf(front);
  }
  const Control* control = taker ? taker->Get<Control>() : nullptr;
  if (control && !control->Responds()) return PathOf(*taker) + " is switched off";
  return Pointers::Of(_world).IsMeant(front, pixel) ? "" : "it has only just come to light";
}

std::string Sight::MissAt(std::string_view target, Vec2 pixel) const {
  const std::vector<Object*> there = Pointers::Of(_world).ObjectsAt(_world, pixel);
  if (there.empty()) return "nothing takes touches there";
  const Object* control = ControlOf(there.front());
  const std::vector<Object*> all = Find(target);
  const auto isHit = [&](const Object* each) {
    // Hit is a control within the target, or the one that the target itself belongs to. Where
    // nothing answers the touch, it is a miss.
    return control && (control->IsBelow(*each) || control == ControlOf(each));
  };
  if (std::ranges::any_of(all, isHit)) return "";
  const std::string meant =
      all.empty() ? std::string(target) + ", which isn't seen" : Tree(all.front());
  return fmt::format("{} gets the touch, not {}", PathOf(*there.front()),
                     meant.substr(0, meant.find('\n')));
}

Sight::Touchable Sight::Reach(const Object& object) const {
  // Starts in the middle and moves outwards, 25 points in all, for an object that is partly
  // covered. Across a box 100 wide they lie at 50, 30, 70, 10 and 90. If all fail, the middle's
  // obstacle is told.
  constexpr float kShares[] = {0.5f, 0.3f, 0.7f, 0.1f, 0.9f};
  if (!_seen.contains(&object)) return {{}, "it isn't seen"};
  std::string firstObstacle;
  const Box box = BoxOf(object);
  for (const float up : kShares) {
    for (const float right : kShares) {
      const Vec2 pixel{box.x + right * box.width, box.y + up * box.height};
      std::string obstacle = ObstacleAt(object, pixel);
      if (obstacle.empty()) return {pixel, {}};
      if (firstObstacle.empty()) firstObstacle = std::move(obstacle);
    }
  }
  return {{}, firstObstacle};
}

Sight::Touchable Sight::Reach(std::string_view target) const {
  const std::vector<Object*> all = Find(target);
  if (all.empty()) return {{}, "it isn't seen"};
  for (const Object* object : all) {
    if (Touchable found = Reach(*object); found.pixel) return found;
  }
  // None can be reached, so the first in reading order gives the reason.
  return Reach(*all.front());
}

std::vector<std::pair<const Object*, Vec2>> Sight::Controls() const {
  std::vector<std::pair<const Object*, Vec2>> controls;
  for (const Object* object : _order) {
    if (ControlOf(object) != object) continue;
    const Vec2 middle = BoxOf(*object).Center();
    // Only the middle is tried here, so a control that is covered there is left out even if Reach
    // would find a free spot on it.
    if (ObstacleAt(*object, middle).empty()) controls.emplace_back(object, middle);
  }
  return controls;
}

std::vector<std::string> Sight::Texts(const Object* below) const {
  std::vector<const Object*> objects = _order;
  std::erase_if(objects, [&](const Object* each) {
    return !_seen.at(each).text || (below && !each->IsBelow(*below));
  });
  std::ranges::stable_sort(objects, {}, [&](const Object* each) { return PlaceOf(*each); });
  std::vector<std::string> texts;
  for (const Object* object : objects) texts.push_back(*_seen.at(object).text);
  return texts;
}

std::string Sight::Tree(const Object* below) const {
  std::string tree;
  if (below) {
    WriteTree(*below, 0, tree);
  } else {
    for (const Object* root : _world.Roots()) WriteTree(*root, 0, tree);
  }
  return tree;
}

void Sight::WriteTree(const Object& object, int depth, std::string& tree) const {
  const auto seen = _seen.find(&object);
  // The whole branch can be left out, since whatever is seen has the nodes above it recorded too.
  if (seen == _seen.end()) return;
  const Box box = BoxOf(object);
  // Places are written as if the screen were 1080 wide, with y from the top. On one of 540 by 960
  // the scale is 2, and a middle at 100 from the bottom is written as 1720.
  const float scale = 1080 / _screen.width;
  tree += fmt::format("{:{}}{} {:.0f},{:.0f} {:.0f}x{:.0f}", "", depth, object.Name(),
                      box.Center().x * scale, (_screen.height - box.Center().y) * scale,
                      box.width * scale, box.height * scale);
  if (seen->second.text) tree += fmt::format(" \"{}\"", *seen->second.text);
  if (const auto* control = object.Get<Control>()) tree += control->Responds() ? " (on)" : " (off)";
  tree += '\n';
  for (const Object* child : object.Children()) WriteTree(*child, depth + 1, tree);
}

}  // namespace harness
