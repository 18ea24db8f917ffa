/*
 * Puts friends together from part files, by a description or by nothing but their name. `Named`
 * picks fields by a hash and hands them to `Described`, so both ways yield a `Friend` through the
 * same code. `Parts` lists its pieces from back to front with their joints, `PartDrawing` reads
 * and colours one of them, and `Whole` stacks them into a single drawing. Body points, scales, key
 * colours and choices come from the rules; the files come through the reader given to the
 * constructor.
 */
#include "FriendArt.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "engine/Letters.h"

namespace {

// 32-bit FNV-1a. The looks of friends without a fixed entry hang on this value, so another hash
// would change them. Unsigned bytes give the same result whether or not `char` has a sign.
uint32_t NameHash(std::string_view name) {
  uint32_t hash = 2166136261u;
  for (unsigned char c : name) hash = (hash ^ c) * 16777619u;
  return hash;
}

/// Each slot stirs the name's hash anew, so that friends who share a body don't share all else.
uint32_t Stirred(uint32_t hash, uint32_t slot) {
  uint32_t v = hash + slot;
  v ^= v >> 16;
  v *= 0x7feb352du;
  v ^= v >> 15;
  v *= 0x846ca68bu;
  return v ^ (v >> 16);
}

// A missing field and one that isn't a string both give an empty text, which `Parts` takes as
// "leave this piece out" for limbs, headgear, face and mark.
std::string Text(const boost::json::object& fields, std::string_view name) {
  const auto* value = fields.if_contains(name);
  return value && value->is_string() ? std::string(value->as_string()) : "";
}

// The reference points into `object`, which must outlive it.
const boost::json::value& Member(const boost::json::object& object, std::string_view name,
                                 std::string_view what) {
  const auto* value = object.if_contains(name);
  if (!value) throw std::runtime_error(fmt::format("there is no {} \"{}\"", what, name));
  return *value;
}

/// Around the joint at (x, y).
std::string Joined(std::string_view shapes, double x, double y, double scale,
                   bool mirrored = false) {
  // Part files have their joint at (200, 200), and the matrix moves that point to (x, y). With x =
  // 120 and scale 0.5 the shift is 120 - 100 = 20, and 20 + 0.5 * 200 = 120. Mirrored, it is 220,
  // and 220 - 0.5 * 200 = 120 again.
  return fmt::format("<g transform=\"matrix({} 0 0 {} {} {})\">{}</g>", mirrored ? -scale : scale,
                     scale, mirrored ? x + 200 * scale : x - 200 * scale, y - 200 * scale, shapes);
}

}  // namespace

FriendArt::FriendArt(boost::json::object rules, Reader read)
    : _rules(std::move(rules)), _read(std::move(read)) {
  const auto& canvas = _rules.at("canvas").as_array();
  _canvas = {canvas.at(0).to_number<double>(), canvas.at(1).to_number<double>(),
             canvas.at(2).to_number<double>(), canvas.at(3).to_number<double>()};
  _ground = _rules.at("ground").to_number<double>();
}

Friend FriendArt::Named(std::string_view name, std::string_view cardClass, bool legendary) const {
  // A fixed description wins over everything else: class and legendary aren't looked at then.
  if (const auto* chosen = _rules.at("fixed").as_object().if_contains(name)) {
    return Described(chosen->as_object());
  }
  const auto& lists = Member(_rules.at("classes").as_object(), cardClass, "class").as_object();
  uint32_t hash = NameHash(name);
  // The slot numbers are part of each friend's looks, so don't renumber them. A list's length
  // counts too: a stirred hash of 17 takes entry 2 of five, but entry 5 of six. No list may be
  // empty, as the remainder would divide by 0.
  auto choose = [&](const boost::json::object& from, std::string_view list, uint32_t slot) {
    const auto& choices = from.at(list).as_array();
    return choices[Stirred(hash, slot) % choices.size()];
  };
  boost::json::object fields;
  fields["class"] = cardClass;
  fields["body"] = choose(lists, "bodies", 1);
  fields["head"] = choose(lists, "heads", 2);
  fields["arm"] = choose(lists, "arms", 3);
  fields["foot"] = choose(lists, "feet", 4);
  fields["eyes"] = choose(_rules, "eyes", 5);
  fields["mouth"] = choose(_rules, "mouths", 6);
  fields["palette"] = choose(lists, "palettes", 7);
  // The other slots don't depend on this one, so a legendary friend differs from its plain self in
  // the mark alone.
  fields["mark"] = legendary ? boost::json::value("emblem") : choose(_rules, "marks", 8);
  return Described(fields);
}

Friend FriendArt::Described(const boost::json::object& fields) const {
  Friend made;
  made.cardClass = Text(fields, "class");
  made.body = Text(fields, "body");
  made.head = Text(fields, "head");
  made.eyes = Text(fields, "eyes");
  made.mouth = Text(fields, "mouth");
  made.arm = Text(fields, "arm");
  // Without "arm2" both arms are alike; an empty "arm2" takes the right one away.
  made.rightArm = fields.contains("arm2") ? Text(fields, "arm2") : made.arm;
  made.foot = Text(fields, "foot");
  made.mark = Text(fields, "mark");
  made.behind = ReadThings(fields, "behind");
  made.front = ReadThings(fields, "front");
  if (const auto* turn = fields.if_contains("turn")) made.turn = turn->to_number<double>();

  // Either six colours written out, as `Named` passes them, or a number into the palettes of the
  // class, 0 if there is none. The number needs a known class, and one beyond the list throws.
  const auto* palette = fields.if_contains("palette");
  if (palette && palette->is_array()) {
    made.palette = ReadPalette(palette->as_array());
  } else {
    const auto& lists = Member(_rules.at("classes").as_object(), made.cardClass, "class");
    const auto& palettes = lists.as_object().at("palettes").as_array();
    made.palette = ReadPalette(palettes.at(palette ? palette->to_number<size_t>() : 0).as_array());
  }
  return made;
}

// The order of the result is the order of drawing: what comes later covers what came before.
std::vector<Part> FriendArt::Parts(const Friend& made) const {
  const auto& body = Member(_rules.at("bodies").as_object(), made.body, "body").as_object();
  const auto& scales = _rules.at("scales").as_object();
  auto scale = [&](std::string_view name) { return scales.at(name).to_number<double>(); };
  // Fills in the position from the body's point of that name, so callers pass 0, 0 for it.
  auto joint = [&](std::string_view name, Part part) {
    const auto& point = body.at(name).as_array();
    part.x = point.at(0).to_number<double>();
    part.y = point.at(1).to_number<double>();
    return part;
  };

  std::vector<Part> parts;
  auto things = [&](const std::vector<Thing>& list, Part::Slot slot) {
    for (const Thing& thing : list) {
      parts.push_back({slot, "things/" + thing.name + ".svg", thing.x, thing.y, thing.scale});
    }
  };
  auto limb = [&](std::string_view at, const std::string& kind, const std::string& name,
                  Part::Slot slot, bool right) {
    // A null point in the rules means that this body has no such limb.
    if (name.empty() || body.at(at).is_null()) return;
    Part part = joint(at, {slot, "friends/" + kind + "-" + name + ".svg", 0, 0, scale(at)});
    // Bodies give only the left joint. The right one mirrors it about x = 200: an arm at 90 has
    // its partner at 310.
    if (right) part.x = 400 - part.x;
    parts.push_back(part);
  };
  // Called once behind the body and once in front of it; for a given head just one of the two
  // calls adds the piece. Heads that "headBehind" doesn't list go in front.
  auto headgear = [&](Part::Slot slot) {
    if (made.head.empty()) return;
    const auto& behind = _rules.at("headBehind").as_array();
    bool isBehind =
        std::find(behind.begin(), behind.end(), boost::json::value(made.head)) != behind.end();
    if (isBehind != (slot == Part::HeadBehind)) return;
    parts.push_back(joint("head", {slot, "friends/head-" + made.head + ".svg", 0, 0,
                                   body.at("headScale").to_number<double>()}));
  };

  things(made.behind, Part::Behind);
  headgear(Part::HeadBehind);
  limb("arm", "arm", made.arm, Part::LeftArm, false);
  limb("foot", "foot", made.foot, Part::LeftFoot, false);
  limb("arm", "arm", made.rightArm, Part::RightArm, true);
  limb("foot", "foot", made.foot, Part::RightFoot, true);
  parts.push_back({Part::Body, "friends/body-" + made.body + ".svg"});
  // A "bun" with an emblem gets no mark at all: the second branch leaves out "emblem" so that it
  // isn't sought as a mark file.
  if (made.mark == "emblem" && made.body != "bun") {
    parts.push_back(
        joint("mark", {Part::Mark, "icons/class-" + InLowerCase(made.cardClass) + ".svg", 0, 0,
                       scale("emblem"), true}));
  } else if (!made.mark.empty() && made.mark != "emblem") {
    parts.push_back(
        joint("mark", {Part::Mark, "friends/mark-" + made.mark + ".svg", 0, 0, scale("mark")}));
  }
  double faceScale = body.at("faceScale").to_number<double>();
  if (!made.mouth.empty()) {
    parts.push_back(
        joint("mouth", {Part::Mouth, "friends/mouth-" + made.mouth + ".svg", 0, 0, faceScale}));
  }
  if (!made.eyes.empty()) {
    parts.push_back(
        joint("eyes", {Part::Eyes, "friends/eyes-" + made.eyes + ".svg", 0, 0, faceScale}));
  }
  headgear(Part::Head);
  things(made.front, Part::Front);
  return parts;
}

Drawing FriendArt::PartDrawing(const Friend& made, const Part& part) const {
  Drawing drawing = _read(part.file);
  drawing.files = {part.file};
  if (part.emblem) {
    // Moves the icon's point (48, 48) to (200, 200), where `Joined` expects the joint. Only white
    // is replaced, by the "deep" colour, the last of the palette.
    drawing.shapes = fmt::format("<g transform=\"translate(152 152)\">{}</g>",
                                 Recolored(drawing.shapes, {{"#FFFFFF", made.palette[5]}}));
    drawing.frame = {0, 0, 400, 400};
    return drawing;
  }
  drawing.shapes = Recolored(drawing.shapes, Colors(made.palette));
  return drawing;
}

Drawing FriendArt::Whole(const Friend& made) const {
  Drawing whole{"", _canvas, {}};
  for (const Part& part : Parts(made)) {
    Drawing drawing = PartDrawing(made, part);
    // `Parts` has mirrored only the joint's position; the shapes themselves are flipped here.
    bool right = part.slot == Part::RightArm || part.slot == Part::RightFoot;
    whole.shapes += Joined(drawing.shapes, part.x, part.y, part.scale, right);
    whole.files.merge(drawing.files);
  }
  // Turns the finished friend with all its things, in degrees about (200, 190). The canvas stays
  // upright.
  if (made.turn != 0) {
    whole.shapes =
        fmt::format("<g transform=\"rotate({} 200 190)\">{}</g>", made.turn, whole.shapes);
  }
  return whole;
}

// The shapes keep the colours of their files. The names are added to the caller's set, which isn't
// cleared.
std::string FriendArt::ThingShapes(const std::vector<Thing>& things,
                                   std::set<std::string>& files) const {
  std::string shapes;
  for (const Thing& thing : things) {
    std::string file = "things/" + thing.name + ".svg";
    shapes += Joined(_read(file).shapes, thing.x, thing.y, thing.scale);
    files.insert(file);
  }
  return shapes;
}

Recoloring FriendArt::Colors(const Palette& palette) const {
  // In the order of the palette's entries, so the two must change together. The rules' keys have
  // to be written in capitals, as `Recolored` looks them up that way.
  static constexpr const char* Names[] = {"main", "shade", "light", "belly", "accent", "deep"};
  const auto& keys = _rules.at("keys").as_object();
  Recoloring colors;
  for (size_t i = 0; i < palette.size(); ++i) {
    colors[std::string(keys.at(Names[i]).as_string())] = palette[i];
  }
  return colors;
}

std::vector<Thing> FriendArt::ReadThings(const boost::json::object& fields, std::string_view name) {
  std::vector<Thing> things;
  if (const auto* list = fields.if_contains(name)) {
    for (const auto& entry : list->as_array()) {
      const auto& thing = entry.as_array();
      // An entry is [name, x, y, scale]; one that is too short throws, while a missing list just
      // means no things.
      things.push_back({std::string(thing.at(0).as_string()), thing.at(1).to_number<double>(),
                        thing.at(2).to_number<double>(), thing.at(3).to_number<double>()});
    }
  }
  return things;
}

Palette FriendArt::ReadPalette(const boost::json::array& colors) {
  Palette palette;
  // Too few colours throw, and any beyond the palette's size are ignored.
  for (size_t i = 0; i < palette.size(); ++i) palette[i] = std::string(colors.at(i).as_string());
  return palette;
}
