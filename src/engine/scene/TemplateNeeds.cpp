// Which templates and assets a template needs, before anything is built from it.

#include "engine/scene/TemplateBuilder.h"

namespace {
/// Reads everything into thin air, only to see which keys are named.
class NeedFinder : public JsonReader {
 public:
  NeedFinder() { _handWritten = true; }
  std::vector<std::string> needs;

  // Walks a node as the file writes it: nested templates, children, changes to named nodes and
  // component fields. Names that match none of these are passed over.
  void Node(const JsonValue& json) {
    for (const JsonValue& member : json) {
      const std::string_view name = member.Name();
      if (name.empty()) continue;
      if (name == "template") {
        Need(member);
      } else if (name == "children") {
        for (const JsonValue& child : member) Node(child);
      } else if (name[0] == '@') {
        Node(member);
      } else if (const ComponentType* type = ComponentType::Find(name); type && type->info) {
        if (TemplateBuilder::IsSeveral(member)) {
          for (const JsonValue& each : member) Fields(each, type->info());
        } else {
          Fields(member, type->info());
        }
      }
    }
  }

 private:
  // Keeps the order of first mention and drops duplicates and empty keys.
  void Need(const JsonValue& json) {
    const std::string key(json.AsText());
    if (key.empty() || std::find(needs.begin(), needs.end(), key) != needs.end()) return;
    needs.push_back(key);
  }
  void Fields(const JsonValue& json, const TypeInfo& type) {
    if (!json.IsObject()) {
      // A value that is no object stands for the component's main field, if it has one.
      if (type.mainField >= 0) One(json, type.fields[size_t(type.mainField)].Type());
      return;
    }
    for (const JsonValue& member : json) {
      if (const FieldInfo* field = type.Field(member.Name())) {
        One(member, field->Type());
        continue;
      }
      // A member that names no field goes to the field that takes the rest, read as one item of
      // its map.
      for (const FieldInfo& field : type.fields) {
        if (field.takesRest) One(member, field.Type().map->item());
      }
    }
  }
  void One(const JsonValue& json, const TypeInfo& type) {
    if (!type.make) return;
    // The reader needs somewhere to write, so each value goes into a temporary that is dropped at
    // once.
    const std::unique_ptr<void, void (*)(void*)> value(type.make(), type.free);
    Read(json, type, value.get());
  }
  bool ReadAsset(const JsonValue& json, const TypeInfo&, void*) override {
    Need(json);
    return true;
  }
  bool ReadLink(const JsonValue& json, const TypeInfo& type, void*) override {
    if (type.kind == TypeInfo::Kind::Template) {
      // The value may be a key or a node written in place, so both are tried: Need ignores empty
      // text, and Node collects what the node itself needs.
      Need(json);
      Node(json);
    }
    return true;
  }
  // Faults are dropped, so a mistake in one field doesn't keep the keys in the others from being
  // found.
  void Fault(const JsonValue&, const std::string&, const std::string&) override {}
};
}  // namespace

std::vector<std::string> TemplateBuilder::FindNeeds(const JsonValue& root) {
  NeedFinder finder;
  finder.Node(root);
  return std::move(finder.needs);
}
