#include "Skeletons.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

namespace {

using boost::json::array;
using boost::json::object;

/// Numbers as short as they may be: a file for each friend is read on a phone.
boost::json::value Short(double number) {
  double rounded = std::round(number * 1000) / 1000;
  if (rounded == std::round(rounded)) return int64_t(rounded);
  return rounded;
}

array Pair(double x, double y) {
  return {Short(x), Short(y)};
}

/// A bone at a point of the drawing; all other bones and pictures are placed from there.
struct Joint {
  std::string name, parent;
  double x = 0, y = 0;
  /// The degrees that it is turned in the drawing.
  double turn = 0;
  /// It lies in mirrored space: right limbs are left ones, and swing alike.
  bool mirrored = false;
};

object Bone(const Joint& joint, const Joint* parent) {
  object bone{{"name", joint.name}};
  if (!parent) return bone;
  bone["parent"] = joint.parent;
  double x = (joint.x - parent->x) * (parent->mirrored ? -1 : 1), y = parent->y - joint.y;
  if (x != 0 || y != 0) bone["position"] = Pair(x, y);
  if (joint.turn != 0) bone["rotation"] = Short(-joint.turn);
  if (joint.mirrored != parent->mirrored) bone["scale"] = Pair(-1, 1);
  return bone;
}

/// The middle of the part's own space stands at (x, y) of the drawing.
object SkinPart(const std::string& slot, const std::string& look, const std::string& sprite,
                const Joint& joint, double x, double y, double scale, bool mirrored) {
  object part{{"slot", slot}, {"sprite", sprite}};
  if (!look.empty()) part["look"] = look;
  double side = joint.mirrored ? -1 : 1;
  double right = (x - joint.x) * side, up = joint.y - y;
  if (std::abs(right) > 0.01 || std::abs(up) > 0.01) part["position"] = Pair(right, up);
  // What hangs on a mirroring bone without being a limb itself is turned back.
  double flip = joint.mirrored != mirrored ? -1 : 1;
  if (scale != 1 || flip < 0) part["scale"] = Pair(scale * flip, scale);
  return part;
}

array Size(const Drawing& drawing, double ground) {
  constexpr double Scale = 0.5;
  PixelBox seen = Rasterized(drawing, Scale).Visible();
  // Without the clear pixel around it.
  return Pair((seen.width - 2) / Scale, ground - (drawing.frame.y + (seen.y + 1) / Scale));
}

const char* SlotName(Part::Slot slot) {
  static constexpr const char* Names[] = {"behind",   "headBehind", "armLeft", "footLeft",
                                          "armRight", "footRight",  "body",    "mark",
                                          "mouth",    "eyes",       "head",    "front"};
  return Names[slot];
}

bool Contains(const boost::json::value& list, const std::string& name) {
  const auto& names = list.as_array();
  return std::find(names.begin(), names.end(), boost::json::value(name)) != names.end();
}

}  // namespace

void Skeletons::AddFriend(const Character& character) {
  const FriendArt& friends = _art.Friends();
  const double ground = friends.Ground();
  const std::vector<Part> plain = friends.Parts(character.plain);
  const auto& moods = friends.Rules().at("moods").as_object();

  // A friend that stands on its head squashes from there, and its feet go along.
  const double turn = character.plain.turn;
  const bool upsideDown = std::abs(turn) > 90;
  std::vector<Joint> joints{{"root", "", 200, ground}};
  if (turn != 0) joints.push_back({"turn", "root", 200, 190, turn});
  const std::string base = joints.back().name;
  joints.push_back({"body", base, 200, upsideDown ? 380 - ground : ground});
  auto joint = [&](std::string_view name) -> const Joint* {
    for (const Joint& each : joints) {
      if (each.name == name) return &each;
    }
    return nullptr;
  };
  auto body = friends.Rules().at("bodies").at(character.plain.body);
  auto point = [&](std::string_view name, Joint made) {
    made.x = body.at(name).at(0).to_number<double>();
    made.y = body.at(name).at(1).to_number<double>();
    if (made.mirrored) made.x = 400 - made.x;
    joints.push_back(made);
  };
  // Right limbs are left ones in mirrored space, so that one movement swings both outwards.
  joints.push_back({"right", "body", 200, joints.back().y, 0, true});
  point("arm", {"armLeft", "body"});
  point("arm", {"armRight", "right", 0, 0, 0, true});
  // Arms that are held up swing from there: they have bones and movements of their own.
  point("arm", {"waveLeft", "body"});
  point("arm", {"waveRight", "right", 0, 0, 0, true});
  if (!body.at("foot").is_null()) {
    if (!upsideDown) joints.push_back({"rightGround", base, 200, ground, 0, true});
    point("foot", {"footLeft", upsideDown ? "body" : base});
    point("foot", {"footRight", upsideDown ? "right" : "rightGround", 0, 0, 0, true});
  }
  point("head", {"head", "body"});
  point("eyes", {"face", "body"});
  point("eyes", {"eyes", "face"});
  point("mouth", {"mouth", "face"});

  object data{{"name", character.name},
              {"size", Size(friends.Whole(character.plain), ground)},
              {"animations", "Animations/Friend"}};
  array bones;
  for (const Joint& each : joints) bones.push_back(Bone(each, joint(each.parent)));
  data["bones"] = bones;

  // What is held moves with the hand, what is worn with the body.
  const Joint* shoulder = joint("armLeft");
  auto slotOf = [&](const Friend& look, Part::Slot slot) -> std::string {
    bool left = slot == Part::LeftArm;
    if (!left && slot != Part::RightArm) return SlotName(slot);
    bool raised = Contains(moods.at("raisedArms"), left ? look.arm : look.rightArm);
    return std::string(raised ? "wave" : "arm") + (left ? "Left" : "Right");
  };
  auto boneOf = [&](const Friend& look, const Part& part) -> const Joint& {
    if (part.slot == Part::Mark || part.slot == Part::Body) return *joint("body");
    if (part.slot == Part::HeadBehind) return *joint("head");
    if (part.slot != Part::Behind && part.slot != Part::Front)
      return *joint(slotOf(look, part.slot));
    bool beside = part.x < shoulder->x + 10 || part.x > 390 - shoulder->x;
    bool inReach = std::abs(part.y - shoulder->y) < 120;
    if (part.slot == Part::Behind || !beside || !inReach) return *joint("body");
    return *joint(slotOf(look, part.x < 200 ? Part::LeftArm : Part::RightArm));
  };

  // Slots in drawing order; each thing gets its own, as many as the fullest skin needs. Things hang
  // on other bones in other skins, so their slots belong to the body and the parts make up for it.
  std::map<std::string, std::string> slots;
  std::vector<std::string> order;
  array skins;
  auto addSkin = [&](const std::string& name, const Friend& look, const std::string& group) {
    array parts;
    int behind = 0, front = 0;
    for (const Part& part : friends.Parts(look)) {
      std::string slot = slotOf(look, part.slot);
      const Joint* bone = &boneOf(look, part);
      if (part.slot == Part::Behind) slot += std::to_string(++behind);
      if (part.slot == Part::Front) {
        slot += std::to_string(++front);
        auto known = slots.find(slot);
        // The slot is taken on another bone: go on to the next free one.
        while (known != slots.end() && known->second != bone->name) {
          slot = SlotName(part.slot) + std::to_string(++front);
          known = slots.find(slot);
        }
      }
      slots.emplace(slot, bone->name);
      bool right = part.slot == Part::RightArm || part.slot == Part::RightFoot;
      auto add = [&](const std::string& mood, const Part& shown) {
        std::string key = PartKey(shown.file, friends.PartDrawing(look, shown), group);
        parts.push_back(SkinPart(slot, mood, key, *bone, shown.x, shown.y, shown.scale, right));
      };
      add("", part);

      // Faces that can change do so when the friend wins, loses or is hurt. Goggles and beaks stay.
      bool eyes = part.slot == Part::Eyes;
      if (!eyes && part.slot != Part::Mouth) continue;
      if (!Contains(moods.at(eyes ? "eyes" : "mouths"), eyes ? look.eyes : look.mouth)) continue;
      for (const auto& [mood, changes] : moods.at("looks").as_object()) {
        Part changed = part;
        changed.file =
            fmt::format("friends/{}-{}.svg", eyes ? "eyes" : "mouth",
                        std::string_view(changes.at(eyes ? "eyes" : "mouth").as_string()));
        add(std::string(mood), changed);
      }
    }
    skins.push_back(object{{"name", name}, {"parts", parts}});
  };
  addSkin(character.name, character.plain, character.cardClass);
  for (const auto& skin : character.skins) addSkin(skin.name, skin.look, skin.set);

  array slotList;
  for (int slot = Part::Behind; slot <= Part::Front; ++slot) {
    std::string name = SlotName(Part::Slot(slot));
    auto add = [&](const std::string& full) {
      auto found = slots.find(full);
      if (found == slots.end()) return false;
      slotList.push_back(object{{"name", full}, {"bone", found->second}});
      return true;
    };
    if (slot == Part::Behind || slot == Part::Front) {
      for (int i = 1; i < 10; ++i) add(name + std::to_string(i));
    } else {
      add(name);
      if (slot == Part::LeftArm) add("waveLeft");
      if (slot == Part::RightArm) add("waveRight");
    }
  }
  data["slots"] = slotList;
  data["skins"] = skins;
  _files.push_back({"CardCharacters/" + character.name + "_SkeletonData",
                    "skeletons/friends/" + character.name + ".json", boost::json::serialize(data)});
}

void Skeletons::AddPro(const std::string& name) {
  const auto& layers = _art.Pros().at(name).at("layers").as_array();
  const Frame canvas = _art.Friends().Canvas();
  const double ground = canvas.y + canvas.height;
  const double middleX = canvas.x + canvas.width / 2, middleY = canvas.y + canvas.height / 2;
  const std::vector<Joint> joints{{"root", "", 200, ground},
                                  {"body", "root", 200, ground},
                                  {"arms", "body", 200, 270},
                                  {"face", "body", 200, 200}};
  auto joint = [&](const std::string& layer) -> const Joint& {
    return layer == "arms" ? joints[2] : layer == "face" ? joints[3] : joints[1];
  };
  array bones, slots, skins;
  for (const Joint& each : joints) {
    const Joint* parent = each.parent.empty() ? nullptr : &joints[each.parent == "root" ? 0 : 1];
    bones.push_back(Bone(each, parent));
  }
  for (const auto& layer : layers) {
    std::string slot(layer.as_string());
    slots.push_back(object{{"name", slot}, {"bone", joint(slot).name}});
  }

  Drawing whole{"", canvas, {}};
  for (bool away : {false, true}) {
    array parts;
    for (const auto& layer : layers) {
      std::string slot(layer.as_string());
      auto add = [&](const std::string& look, const std::string& mood) {
        Drawing drawing = _art.ProLayer(name, slot, mood, away);
        if (!away && look.empty()) whole.shapes += drawing.shapes;
        std::string file = *drawing.files.begin();
        parts.push_back(SkinPart(slot, look, PartKey(file, std::move(drawing), name), joint(slot),
                                 middleX, middleY, 1, false));
      };
      if (slot != "arms" && slot != "face") {
        add("", "");
        continue;
      }
      // At rest the arms hang down and the face smiles.
      add("", slot == "arms" ? "lose" : "win");
      for (const auto& mood : _art.Moods()) {
        add(std::string(mood.as_string()), std::string(mood.as_string()));
      }
    }
    skins.push_back(object{{"name", away ? name + "_Alt" : name}, {"parts", parts}});
  }
  object data{{"name", name},
              {"size", Size(whole, ground)},
              {"animations", "Animations/Pro"},
              {"bones", bones},
              {"slots", slots},
              {"skins", skins}};
  _files.push_back({"Pros/" + name + "_SkeletonData", "skeletons/pros/" + name + ".json",
                    boost::json::serialize(data)});
}

void Skeletons::AddPicture(const std::string& name, const object& recipe) {
  const auto& size = recipe.at("size").as_array();
  double height = size.at(1).to_number<double>();
  object data{{"name", name}, {"size", size}, {"animations", recipe.at("animations")}};
  // It swings around its foot, or around the middle when its recipe says so.
  bool middle = recipe.contains("around") && recipe.at("around").as_string() == "middle";
  data["bones"] = array{
      object{{"name", "root"}},
      object{{"name", "body"}, {"parent", "root"}, {"position", Pair(0, middle ? height / 2 : 0)}}};
  data["slots"] = array{object{{"name", "picture"}, {"bone", "body"}}};
  object part{{"slot", "picture"}, {"sprite", recipe.at("picture")}};
  if (!middle) part["position"] = Pair(0, height / 2);
  data["skins"] = array{object{{"name", "default"}, {"parts", array{part}}}};
  std::string file = name;
  std::replace(file.begin(), file.end(), '/', '-');
  _files.push_back(
      {name + "_SkeletonData", "skeletons/" + file + ".json", boost::json::serialize(data)});
}

std::string Skeletons::PartKey(const std::string& file, Drawing drawing, const std::string& group) {
  size_t start = file.rfind('/') + 1;
  std::string name = file.substr(start, file.rfind('.') - start);
  // The same file in other colours is another picture; in the same ones it is shared.
  size_t colors = std::hash<std::string>()(drawing.shapes);
  std::string key = fmt::format("Parts[{}-{:08x}]", name, colors & 0xffffffff);
  Used& used = _parts[key];
  used.drawing = std::move(drawing);
  used.groups.insert(group);
  return key;
}

std::vector<Order> Skeletons::Parts() const {
  std::vector<Order> orders;
  for (const auto& [key, used] : _parts) {
    std::string group = used.groups.size() == 1 ? *used.groups.begin() : "Common";
    orders.push_back({key, used.drawing, used.drawing.frame, {}, group});
  }
  return orders;
}
