// How characters and their movements stand in files.

#include "engine/Log.h"
#include "engine/assets/AssetType.h"
#include "engine/assets/Assets.h"
#include "engine/motion/SkeletonData.h"
#include "engine/reflect/Register.h"

namespace {
/// Collects what is wrong with a file; the first fault is reported.
class FileReader {
 public:
  std::string error;

  bool Fail(const JsonValue& json, std::string what) {
    if (error.empty()) error = fmt::format("line {}: {}", json.Line(), what);
    return false;
  }

  template <class T>
  void Number(const JsonValue& owner, std::string_view name, T& number) {
    // A field that isn't there leaves the number as it was, so the defaults of the structs hold.
    const JsonValue* json = owner.Find(name);
    if (!json) return;
    if (!json->IsNumber()) return void(Fail(*json, fmt::format("{} must be a number", name)));
    number = T(json->AsNumber());
  }
  void Text(const JsonValue& owner, std::string_view name, std::string& text) {
    if (const JsonValue* json = owner.Find(name)) text = json->AsText();
  }
  void Point(const JsonValue& owner, std::string_view name, Vec2& point) {
    const JsonValue* json = owner.Find(name);
    if (!json) return;
    if (json->Count() != 2) return void(Fail(*json, fmt::format("{} must be two numbers", name)));
    point = {float((*json)[0].AsNumber()), float((*json)[1].AsNumber())};
  }
  template <class Read>
  void Each(const JsonValue& owner, std::string_view name, Read&& read) {
    const JsonValue* list = owner.Find(name);
    if (!list) return;
    for (const JsonValue& item : *list) read(item);
  }

  /// Where the named one is among those that came before.
  template <class List>
  int PlaceOf(const JsonValue& owner, std::string_view field, const List& list) {
    std::string name;
    Text(owner, field, name);
    // Finds only what has been read so far. A parent must therefore stand before its child in the
    // file, which is what lets Settle place the bones in a single pass.
    for (size_t i = 0; i < list.size(); ++i) {
      if (list[i].name == name) return int(i);
    }
    Fail(owner, fmt::format("there is no {} \"{}\" before this", field, name));
    // Just a number to go on with: the fault is noted, so the data won't be handed out. In an
    // empty list even 0 is no valid place, hence the check for slots in ReadSkin.
    return 0;
  }
};

void ReadSkin(FileReader& reader, const JsonValue& json, SkeletonData& data) {
  SkeletonData::Skin& skin = data.skins.emplace_back();
  reader.Text(json, "name", skin.name);
  reader.Each(json, "parts", [&](const JsonValue& each) {
    SkeletonData::Part& part = skin.parts.emplace_back();
    part.slot = reader.PlaceOf(each, "slot", data.slots);
    // A part without a bone takes that of its slot, for which the slot must have been read
    // already.
    if (each.Find("bone")) {
      part.bone = reader.PlaceOf(each, "bone", data.bones);
    } else if (!data.slots.empty()) {
      part.bone = data.slots[size_t(part.slot)].bone;
    }
    reader.Text(each, "look", part.look);
    reader.Text(each, "sprite", part.sprite);
    reader.Point(each, "position", part.position);
    reader.Number(each, "rotation", part.rotation);
    reader.Point(each, "scale", part.scale);
  });
}

std::shared_ptr<const SkeletonData> ReadSkeleton(AssetFile& file) {
  const JsonDocument json(file.bytes, handWrittenJson);
  if (!json) {
    file.error = fmt::format("line {}: {}", json.ErrorLine(), json.Error());
    return nullptr;
  }
  FileReader reader;
  auto data = std::make_shared<SkeletonData>();
  const JsonValue& root = json.Root();
  reader.Text(root, "name", data->name);
  reader.Text(root, "animations", data->animations);
  reader.Point(root, "size", data->size);
  reader.Each(root, "bones", [&](const JsonValue& each) {
    // Added to the list only after its parent is looked up, so that a bone can't find itself as
    // its parent.
    SkeletonData::Bone bone;
    reader.Text(each, "name", bone.name);
    if (each.Find("parent")) bone.parent = reader.PlaceOf(each, "parent", data->bones);
    reader.Point(each, "position", bone.position);
    reader.Number(each, "rotation", bone.rotation);
    reader.Point(each, "scale", bone.scale);
    data->bones.push_back(std::move(bone));
  });
  // Slots need the bones and skins need both, so this order matters; the order of these fields in
  // the file doesn't, as they are found by name.
  reader.Each(root, "slots", [&](const JsonValue& each) {
    SkeletonData::Slot& slot = data->slots.emplace_back();
    reader.Text(each, "name", slot.name);
    slot.bone = reader.PlaceOf(each, "bone", data->bones);
  });
  reader.Each(root, "skins", [&](const JsonValue& each) { ReadSkin(reader, each, *data); });
  // One fault gives up the whole file: places set to 0 by PlaceOf never reach a character.
  if (!reader.error.empty()) {
    file.error = std::move(reader.error);
    return nullptr;
  }
  // The others are fetched when somebody wears them: each has a sheet or two of its own.
  if (!data->skins.empty()) {
    // FindParts counts on this: for the first skin it asks for no missing sprites.
    for (const SkeletonData::Part& part : data->skins.front().parts) file.Need(part.sprite);
  }
  // SetData looks the animations up without loading them, so they have to come along with the
  // character.
  if (!data->animations.empty()) file.Need(data->animations);
  return data;
}

/// `[time, value, ease]`, or two values where the track has so many.
void ReadKeys(FileReader& reader, const JsonValue& owner, std::string_view name, int values,
              std::vector<SkeletonAnimations::Key>& keys) {
  reader.Each(owner, name, [&](const JsonValue& json) {
    const int count = json.Count();
    // With two values a key has three or four entries: in [0.25, 1.12, 0.85, "OutQuad"] the ease
    // is at 1 + 2 = 3. With one value it is at 2.
    if (count < 1 + values || count > 2 + values) {
      return void(
          reader.Fail(json, fmt::format("a key of {} has a time and {} values", name, values)));
    }
    SkeletonAnimations::Key key;
    key.time = json[0].AsNumber();
    key.value.x = float(json[1].AsNumber());
    if (values == 2) key.value.y = float(json[2].AsNumber());
    if (count == 2 + values) {
      const std::optional<Ease> ease = EaseNamed(json[1 + values].AsText());
      if (!ease) return void(reader.Fail(json, "there is no such ease"));
      key.ease = *ease;
    }
    // ValueAt searches by halves and needs the keys in order. Equal times are allowed and make a
    // jump: with [0.2, 1] and [0.2, 5] the value is 5 from 0.2 on.
    if (!keys.empty() && key.time < keys.back().time) {
      return void(reader.Fail(json, "keys must stand in order"));
    }
    keys.push_back(key);
  });
}

void ReadAnimation(FileReader& reader, const JsonValue& json,
                   SkeletonAnimations::Animation& animation) {
  // The file has the animations as members of an object, whose names are theirs; bones and slots
  // below are read in the same way.
  animation.name = json.Name();
  reader.Number(json, "length", animation.length);
  reader.Number(json, "blend", animation.blend);
  reader.Each(json, "bones", [&](const JsonValue& each) {
    SkeletonAnimations::BoneTracks& tracks = animation.bones.emplace_back();
    tracks.bone = each.Name();
    ReadKeys(reader, each, "position", 2, tracks.position);
    ReadKeys(reader, each, "rotation", 1, tracks.rotation);
    ReadKeys(reader, each, "scale", 2, tracks.scale);
  });
  reader.Each(json, "slots", [&](const JsonValue& each) {
    SkeletonAnimations::SlotTracks& tracks = animation.slots.emplace_back();
    tracks.slot = each.Name();
    ReadKeys(reader, each, "alpha", 1, tracks.alpha);
    reader.Each(each, "look", [&](const JsonValue& look) {
      if (look.Count() != 2) return void(reader.Fail(look, "a look is a time and a name"));
      tracks.look.push_back({look[0].AsNumber(), std::string(look[1].AsText())});
    });
  });
  reader.Each(json, "events", [&](const JsonValue& event) {
    if (event.Count() < 2) return void(reader.Fail(event, "an event is a time and a name"));
    animation.events.push_back({event[0].AsNumber(), std::string(event[1].AsText()),
                                event.Count() > 2 ? std::string(event[2].AsText()) : ""});
  });
  // Pass raises events in the order of this list, so it has to follow their times; the sort is
  // stable, so that events at the same moment keep the order of the file.
  std::stable_sort(animation.events.begin(), animation.events.end(),
                   [](const auto& a, const auto& b) { return a.time < b.time; });
}

std::shared_ptr<const SkeletonAnimations> ReadAnimations(AssetFile& file) {
  const JsonDocument json(file.bytes, handWrittenJson);
  if (!json) {
    file.error = fmt::format("line {}: {}", json.ErrorLine(), json.Error());
    return nullptr;
  }
  FileReader reader;
  auto all = std::make_shared<SkeletonAnimations>();
  reader.Each(json.Root(), "animations", [&](const JsonValue& each) {
    ReadAnimation(reader, each, all->animations.emplace_back());
  });
  // A name that fits no animation isn't a fault here; SetData skips such a habit.
  reader.Each(json.Root(), "habits", [&](const JsonValue& each) {
    SkeletonAnimations::Habit& habit = all->habits.emplace_back();
    reader.Text(each, "animation", habit.animation);
    reader.Point(each, "every", habit.every);
  });
  if (reader.error.empty()) return all;
  file.error = std::move(reader.error);
  return nullptr;
}

const AssetType<SkeletonData> skeletons(Catalogue::Kind::Skeleton, ReadSkeleton);
const AssetType<SkeletonAnimations> animations(Catalogue::Kind::Animations, ReadAnimations);

bool FindSkeleton(std::string_view key, SkeletonAsset& asset) {
  // Overwrites what the asset held, with null if nothing is found under the key, and the result
  // tells the caller so.
  asset.data = Assets::Find<SkeletonData>(key);
  return asset.data != nullptr;
}
REGISTER_ASSET(SkeletonAsset, "a character's key", FindSkeleton);
}  // namespace
