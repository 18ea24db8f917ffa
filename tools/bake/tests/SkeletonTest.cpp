/*
 * Checks the skeletons built from the real art in content/art. The first test works out where each
 * part lands by multiplying the transforms of its bones, slot and part, and compares that with the
 * part list the picture is drawn from. The others look at which parts two friends share and at the
 * bones that carry the eyes. All of them add friends to a Skeletons object first and then read its
 * parts or its JSON.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "Skeletons.h"

namespace {

/// x' = a x + c y + e, y' = b x + d y + f
struct Transform {
  // The defaults change nothing, which lets a bone without a parent start from Transform().
  double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;

  // The right side is applied first, then the left, so a child's place is written as parent *
  // child. Swapping them would move the child before the parent's turn and scale are taken into
  // account.
  Transform operator*(const Transform& o) const {
    return {a * o.a + c * o.b, b * o.a + d * o.b,     a * o.c + c * o.d,
            b * o.c + d * o.d, a * o.e + c * o.f + e, b * o.e + d * o.f + f};
  }
};

/// Scaled, turned and moved as the fields of a bone or part say.
Transform Placed(const boost::json::object& fields) {
  // Reads a field of two numbers; when it is missing, both take the given default, 0 for a
  // position and 1 for a scale.
  auto pair = [&](std::string_view name, double otherwise) {
    const auto* value = fields.if_contains(name);
    if (!value) return std::pair(otherwise, otherwise);
    return std::pair(value->at(0).to_number<double>(), value->at(1).to_number<double>());
  };
  auto [x, y] = pair("position", 0);
  auto [width, height] = pair("scale", 1);
  const auto* rotation = fields.if_contains("rotation");
  double angle = (rotation ? rotation->to_number<double>() : 0) * std::numbers::pi / 180;
  double cosine = std::cos(angle), sine = std::sin(angle);
  // Scales first, then turns, then moves. With scale 2, 1 and a rotation of 90 degrees, a step
  // along x ends at 0, 2 and a step along y at -1, 0.
  return {cosine * width, sine * width, -sine * height, cosine * height, x, y};
}

}  // namespace

TEST(Skeletons, AFriendAtRestLooksLikeItsPicture) {
  Art art(SOURCE_DIR "/content/art");
  // Plain, upside down, without feet, and with things in its hands and behind it.
  for (std::string name : {"Volt", "UpsideDon", "MeNeither", "CountDown"}) {
    const auto& recipe = art.Pictures().at("CardSprites/" + name).at("friend").as_object();
    Friend made = art.Friends().Described(recipe);
    Skeletons skeletons(art);
    skeletons.AddFriend({name, made.cardClass, made, {}});
    const auto data = boost::json::parse(skeletons.Files().at(0).json);

    std::map<std::string, Transform> bones;
    for (const auto& bone : data.at("bones").as_array()) {
      const auto& fields = bone.as_object();
      const auto* parent = fields.if_contains("parent");
      // Relies on parents being listed before their children; at() throws for a parent that hasn't
      // been placed yet.
      Transform above = parent ? bones.at(std::string(parent->as_string())) : Transform();
      bones[std::string(bone.at("name").as_string())] = above * Placed(fields);
    }
    std::vector<Transform> shown;
    for (const auto& slot : data.at("slots").as_array()) {
      for (const auto& part : data.at("skins").at(0).at("parts").as_array()) {
        // Parts with a look are alternatives to the ones at rest, so they are left out. Going slot
        // by slot gives the order in which the parts are compared below.
        if (part.at("slot") != slot.at("name") || part.as_object().contains("look")) continue;
        shown.push_back(bones.at(std::string(slot.at("bone").as_string())) *
                        Placed(part.as_object()));
      }
    }

    const std::vector<Part> parts = art.Friends().Parts(made);
    ASSERT_EQ(shown.size(), parts.size()) << name;
    for (size_t i = 0; i < parts.size(); ++i) {
      // The right arm and foot are mirrored, hence the negative x scale.
      bool right = parts[i].slot == Part::RightArm || parts[i].slot == Part::RightFoot;
      // From picture coordinates, with y downwards, to skeleton ones, with y upwards from the
      // ground and x counted from 200: a part at x 250 lands at 50.
      Transform drawn{
          right ? -parts[i].scale : parts[i].scale, 0, 0, parts[i].scale, parts[i].x - 200,
          art.Friends().Ground() - parts[i].y};
      // About the middle of the friend, 184 above the ground.
      double angle = -made.turn * std::numbers::pi / 180;
      Transform turned{std::cos(angle), std::sin(angle), -std::sin(angle), std::cos(angle), 0, 184};
      // Moves the middle to the origin, turns, and moves it back up, so the point 0, 184 stays
      // where it is.
      drawn = turned * Transform{1, 0, 0, 1, 0, -184} * drawn;
      for (auto [is, should] : {std::pair(shown[i].a, drawn.a),
                                {shown[i].b, drawn.b},
                                {shown[i].c, drawn.c},
                                {shown[i].d, drawn.d},
                                {shown[i].e, drawn.e},
                                {shown[i].f, drawn.f}}) {
        EXPECT_NEAR(is, should, 0.01) << name << ", " << parts[i].file;
      }
    }
  }
}

TEST(Skeletons, FriendsShareThePartsThatLookAlike) {
  Art art(SOURCE_DIR "/content/art");
  Skeletons skeletons(art);
  Friend one = art.Friends().Named("Volt", "Energy", false);
  Friend other = one;
  // Just the headgear differs, so every other part can be shared.
  other.head = "flame";
  skeletons.AddFriend({"One", "Energy", one, {}});
  size_t before = skeletons.Parts().size();
  skeletons.AddFriend({"Other", "Magic", other, {}});
  // Asked for again, since the groups depend on all friends added so far: what both classes use
  // must be Common, and each of the two headgears must not.
  std::vector<Order> parts = skeletons.Parts();
  EXPECT_EQ(parts.size(), before + 1) << "only the headgear is new";
  for (const Order& part : parts) {
    bool headgear = part.key.starts_with("Parts[head-");
    EXPECT_EQ(part.group == "Common", !headgear) << part.key;
  }
}

TEST(Skeletons, GlassesAndClosedEyesDontBlink) {
  Art art(SOURCE_DIR "/content/art");
  Friend made = art.Friends().Named("Volt", "Energy", false);
  // The bones of the eyes at rest, and of the happy ones.
  for (auto [eyes, atRest, happy] : {std::tuple("round", "eyes", "face"), {"shades", "face", ""}}) {
    made.eyes = eyes;
    Skeletons skeletons(art);
    skeletons.AddFriend({"Volt", "Energy", made, {}});
    const auto data = boost::json::parse(skeletons.Files().at(0).json);
    std::map<std::string, std::string> bones;
    for (const auto& each : data.at("skins").at(0).at("parts").as_array()) {
      const auto& part = each.as_object();
      if (part.at("slot") != "eyes") continue;
      const auto *look = part.if_contains("look"), *bone = part.if_contains("bone");
      // The part at rest has no look and is kept under an empty name. A part that names no bone
      // hangs on that of its slot, "eyes".
      bones[look ? std::string(look->as_string()) : ""] = bone ? bone->as_string() : "eyes";
    }
    EXPECT_EQ(bones[""], atRest) << eyes;
    // For the shades no happy part is expected; the map then yields an empty string, which matches
    // the empty name in the list above.
    EXPECT_EQ(bones["happy"], happy) << eyes;
  }
}
