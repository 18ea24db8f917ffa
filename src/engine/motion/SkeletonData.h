#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/motion/Ease.h"

/// A cut-out character at rest: bones, the pictures that hang on them, and the skins it can wear.
///
/// Lengths are in the units that friends are drawn in (a friend stands about 300 high), y upwards,
/// (0, 0) on the ground between the feet. Angles are degrees, counter-clockwise. The file holds the
/// same fields; there a bone or slot is named, here it is the place in its list:
///
///   { "name": "Volt", "size": [290, 352], "animations": "Animations/Friend",
///     "bones": [{"name": "root"}, {"name": "body", "parent": "root", "position": [0, 4]}, ...],
///     "slots": [{"name": "armLeft", "bone": "armLeft"}, ...],
///     "skins": [{"name": "Volt", "parts": [{"slot": "armLeft", "sprite": "Parts[mitten-3]"},
///     ...]}] }
struct SkeletonData {
  struct Bone {
    std::string name;
    /// Always an earlier one of the list; -1 for the root.
    int parent = -1;
    Vec2 position;
    float rotation = 0;
    /// Applied first, then the rotation, then the position. Right limbs are left ones on a bone
    /// with x -1, so that one movement swings both alike.
    Vec2 scale{1, 1};
  };

  /// A place for one picture. Slots are drawn in the order of their list.
  struct Slot {
    std::string name;
    int bone = 0;
  };

  /// What a slot shows in one skin. The middle of the sprite's full size (what was trimmed away
  /// counts) lies at `position` in the bone's space.
  struct Part {
    int slot = 0;
    /// The slot's, unless the part names another: sunglasses don't blink with the eyes.
    int bone = 0;
    /// Empty for what is shown at rest. Others wait for an animation to ask for them, like "happy"
    /// eyes; without such a part the slot keeps what it shows. "none" needs no part and hides it.
    std::string look;
    std::string sprite;
    Vec2 position;
    float rotation = 0;
    Vec2 scale{1, 1};
  };

  struct Skin {
    std::string name;
    std::vector<Part> parts;
  };

  std::string name;
  /// Width and height at rest in the first skin, from the ground up.
  Vec2 size;
  std::vector<Bone> bones;
  std::vector<Slot> slots;
  std::vector<Skin> skins;
  /// The key of the `SkeletonAnimations` it moves by; all friends share one.
  std::string animations;
};

/// Movements for every skeleton that has bones and slots of these names; tracks for others are
/// skipped. All values are changes to the pose at rest, so that the same movement suits all bodies.
///
///   { "habits": [{"animation": "blink", "every": [2, 5]}],
///     "animations": {
///       "spawn": { "length": 0.5, "blend": 0,
///         "bones": {"body": {"scale": [[0, 0.2, 0.2], [0.25, 1.12, 0.85, "OutQuad"], [0.5, 1,
///         1]]}}, "slots": {"eyes": {"look": [[0, "happy"], [0.4, ""]]}}, "events": [[0.25,
///         "land"]] } } }
struct SkeletonAnimations {
  struct Key {
    Seconds time = 0;
    /// Position: added, in the parent's space. Rotation: x is added. Scale: multiplied. Alpha: x.
    Vec2 value;
    /// How the value moves here from the key before.
    Ease ease = Ease::InOutSine;
  };

  /// Before its first key a track holds that key's value, after its last the last one's.
  struct BoneTracks {
    std::string bone;
    std::vector<Key> position;
    std::vector<Key> rotation;
    std::vector<Key> scale;
  };

  /// From `time` on the slot shows this look; "" is the one at rest.
  struct Look {
    Seconds time = 0;
    std::string look;
  };

  struct SlotTracks {
    std::string slot;
    std::vector<Look> look;
    std::vector<Key> alpha;
  };

  /// `text` travels along: which effect or sound to start.
  struct Event {
    Seconds time = 0;
    std::string name;
    std::string text;
  };

  struct Animation {
    std::string name;
    Seconds length = 0;
    /// How long it takes to take over from what was playing before, so that nothing jumps.
    Seconds blend = 0.1;
    std::vector<BoneTracks> bones;
    std::vector<SlotTracks> slots;
    std::vector<Event> events;
  };

  /// What a character does by itself now and then, on top of whatever is playing.
  struct Habit {
    std::string animation;
    /// The shortest and the longest pause between two.
    Vec2 every{2, 5};
  };

  std::vector<Animation> animations;
  std::vector<Habit> habits;
};

/// A character as templates name it, by its key.
struct SkeletonAsset {
  std::shared_ptr<const SkeletonData> data;
};
