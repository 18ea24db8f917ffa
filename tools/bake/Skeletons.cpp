#include "Skeletons.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <cmath>

namespace {

using boost::json::array;
using boost::json::object;

/// Numbers as short as they can be: a file for each friend is read on a phone.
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

/// A friend's bones, and the slots that its skins need.
class FriendRig {
 public:
  FriendRig(const FriendArt& friends, const Friend& plain)
      : _moods(friends.Rules().at("moods").as_object()),
        _body(friends.Rules().at("bodies").at(plain.body).as_object()) {
    // A friend that stands on its head squashes from there, and its feet go along.
    const bool upsideDown = std::abs(plain.turn) > 90;
    const double ground = friends.Ground(), soles = upsideDown ? 380 - ground : ground;
    std::string stand = "root";
    _joints.push_back({"root", "", 200, ground});
    if (plain.turn != 0) _joints.push_back({stand = "turn", "root", 200, 190, plain.turn});
    _joints.push_back({"body", stand, 200, soles});
    // Right limbs are left ones in mirrored space, so that one movement swings both outwards.
    _joints.push_back({"right", "body", 200, soles, 0, true});
    Add("armLeft", "body", "arm");
    Add("armRight", "right", "arm");
    // Arms that are held up swing from there: they have bones and movements of their own.
    Add("waveLeft", "body", "arm");
    Add("waveRight", "right", "arm");
    if (!_body.at("foot").is_null()) {
      if (!upsideDown) _joints.push_back({"rightGround", stand, 200, ground, 0, true});
      Add("footLeft", upsideDown ? "body" : stand, "foot");
      Add("footRight", upsideDown ? "right" : "rightGround", "foot");
    }
    Add("head", "body", "head");
    Add("face", "body", "eyes");
    Add("eyes", "face", "eyes");
    Add("mouth", "face", "mouth");
  }

  array Bones() const {
    array bones;
    for (const Joint& joint : _joints) {
      bones.push_back(Bone(joint, joint.parent.empty() ? nullptr : &At(joint.parent)));
    }
    return bones;
  }

  /// The bone that a part hangs on. What is held moves with the hand, what is worn with the body.
  const Joint& BoneOf(const Friend& look, const Part& part) const {
    switch (part.slot) {
      case Part::Behind:
      case Part::Body:
      case Part::Mark:
        return At("body");
      case Part::HeadBehind:
        return At("head");
      case Part::Front: {
        const Joint& shoulder = At("armLeft");
        bool beside = part.x < shoulder.x + 10 || part.x > 390 - shoulder.x;
        if (!beside || std::abs(part.y - shoulder.y) > 120) return At("body");
        return At(LimbOf(look, part.x < 200 ? Part::LeftArm : Part::RightArm));
      }
      default:
        return At(LimbOf(look, part.slot));
    }
  }

  /// The bone that this look of a part moves with. Closed eyes and glasses stay as they are when
  /// the others blink.
  const Joint& MoverOf(const Part& part, const Joint& bone) const {
    if (part.slot != Part::Eyes) return bone;
    const size_t start = part.file.find("eyes-") + 5;
    const std::string name = part.file.substr(start, part.file.rfind('.') - start);
    return Contains(_moods.at("blinking"), name) ? bone : At("face");
  }

  /// The slot for a part, made when there is none yet. Each thing in one skin has its own; `things`
  /// counts them.
  std::string SlotOf(const Friend& look, const Part& part, int& things) {
    const std::string& bone = BoneOf(look, part).name;
    std::string slot = LimbOf(look, part.slot);
    if (part.slot == Part::Behind || part.slot == Part::Front) {
      // One that hangs on another bone in other skins is passed over.
      auto taken = _slots.end();
      do {
        slot = SlotName(part.slot) + std::to_string(++things);
        taken = _slots.find(slot);
      } while (taken != _slots.end() && taken->second != bone);
    }
    _slots.emplace(slot, bone);
    return slot;
  }

  /// All slots from back to front.
  array Slots() const {
    array slots;
    for (int kind = Part::Behind; kind <= Part::Front; ++kind) {
      const std::string name = SlotName(Part::Slot(kind));
      const std::string raised = kind == Part::LeftArm    ? "waveLeft"
                                 : kind == Part::RightArm ? "waveRight"
                                                          : "";
      for (const auto& [slot, bone] : _slots) {
        bool numbered = slot.size() == name.size() + 1 && slot.starts_with(name) &&
                        std::isdigit(static_cast<unsigned char>(slot.back()));
        if (slot != name && slot != raised && !numbered) continue;
        slots.push_back(object{{"name", slot}, {"bone", bone}});
      }
    }
    return slots;
  }

  /// The other faces that a part has: "happy", "sad", "hurt". Goggles and beaks have none.
  std::vector<std::pair<std::string, Part>> MoodsOf(const Friend& look, const Part& part) const {
    std::vector<std::pair<std::string, Part>> moods;
    const bool eyes = part.slot == Part::Eyes;
    if (!eyes && part.slot != Part::Mouth) return moods;
    if (!Contains(_moods.at(eyes ? "eyes" : "mouths"), eyes ? look.eyes : look.mouth)) return moods;
    const char* kind = eyes ? "eyes" : "mouth";
    for (const auto& [mood, changes] : _moods.at("looks").as_object()) {
      Part changed = part;
      changed.file =
          fmt::format("friends/{}-{}.svg", kind, std::string_view(changes.at(kind).as_string()));
      moods.emplace_back(std::string(mood), changed);
    }
    return moods;
  }

 private:
  const Joint& At(std::string_view name) const {
    return *std::find_if(_joints.begin(), _joints.end(),
                         [&](const Joint& joint) { return joint.name == name; });
  }

  void Add(const std::string& name, const std::string& parent, std::string_view point) {
    const auto& at = _body.at(point).as_array();
    Joint joint{name, parent, at.at(0).to_number<double>(), at.at(1).to_number<double>()};
    joint.mirrored = At(parent).mirrored;
    if (joint.mirrored) joint.x = 400 - joint.x;
    _joints.push_back(joint);
  }

  std::string LimbOf(const Friend& look, Part::Slot slot) const {
    const bool left = slot == Part::LeftArm;
    if (!left && slot != Part::RightArm) return SlotName(slot);
    bool raised = Contains(_moods.at("raisedArms"), left ? look.arm : look.rightArm);
    return std::string(raised ? "wave" : "arm") + (left ? "Left" : "Right");
  }

  const object& _moods;
  const object& _body;
  std::vector<Joint> _joints;
  /// The bone of each slot.
  std::map<std::string, std::string> _slots;
};

}  // namespace

void Skeletons::AddFriend(const Character& character) {
  const FriendArt& friends = _art.Friends();
  FriendRig rig(friends, character.plain);
  array skins;
  auto addSkin = [&](const std::string& name, const Friend& look, const std::string& group) {
    array parts;
    int behind = 0, front = 0;
    for (const Part& part : friends.Parts(look)) {
      const Joint& bone = rig.BoneOf(look, part);
      const std::string slot = rig.SlotOf(look, part, part.slot == Part::Behind ? behind : front);
      const bool right = part.slot == Part::RightArm || part.slot == Part::RightFoot;
      auto add = [&](const std::string& mood, const Part& shown) {
        std::string sprite = PartKey(shown.file, friends.PartDrawing(look, shown), group);
        const Joint& mover = rig.MoverOf(shown, bone);
        object made = SkinPart(slot, mood, sprite, mover, shown.x, shown.y, shown.scale, right);
        if (&mover != &bone) made["bone"] = mover.name;
        parts.push_back(std::move(made));
      };
      add("", part);
      for (const auto& [mood, changed] : rig.MoodsOf(look, part)) add(mood, changed);
    }
    skins.push_back(object{{"name", name}, {"parts", parts}});
  };
  addSkin(character.name, character.plain, character.cardClass);
  for (const auto& skin : character.skins) addSkin(skin.name, skin.look, skin.set);

  object data{{"name", character.name},
              {"size", Size(friends.Whole(character.plain), friends.Ground())},
              {"animations", "Animations/Friend"},
              {"bones", rig.Bones()},
              {"slots", rig.Slots()},
              {"skins", skins}};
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
