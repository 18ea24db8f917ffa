/*
 * Turns the JSON of one template into objects, components and field values. `Make` creates a node
 * or copies a nested template, and `Apply` hands the node's members on, which leads back to `Make`
 * for children. Fields with links are put aside and read once the whole tree stands; after them
 * the added components bind by name. A fault is noted and the work goes on, so one pass finds
 * many. `_node`, `_component` and `_field` say where the work is, for the fault texts, and must be
 * put back after each step down.
 */
#include "engine/scene/TemplateBuilder.h"

#include "engine/scene/TreeCopy.h"

namespace {
/// Templates that nest each other more and more would fill the memory.
constexpr int kMostNodes = 20000;
}  // namespace

std::string TemplateBuilder::NoComponent(std::string_view name) {
  std::vector<std::string_view> names;
  for (const ComponentType* type : ComponentType::All()) names.push_back(type->name);
  const std::string nearest = Suggestion(name, names);
  return fmt::format(
      "there is no component {}{}", name,
      nearest.empty() ? "; REGISTER_COMPONENT in a class's .cpp makes it one" : nearest);
}

bool TemplateBuilder::IsSeveral(const JsonValue& json) {
  // An empty list or one with a plain item counts as a single value for the main field: [1, 2]
  // sets one component, [{...}, {...}] makes two.
  if (!json.IsList() || json.Count() == 0) return false;
  for (const JsonValue& item : json) {
    if (!item.IsObject()) return false;
  }
  return true;
}

void TemplateBuilder::Build(Object& shelf) {
  _contents.prototype = Make(*_contents.root, shelf);
  for (const Waiting& each : _waiting) {
    // `ReadField` runs outside the walk here, so the place that faults name must be set again by
    // hand.
    _node = each.node;
    _component = each.component->GetType().name;
    ReadField(*each.json, *each.component, each.field);
  }
  for (const Added& each : _added) BindByName(each);
  std::stable_sort(_faults.begin(), _faults.end(),
                   [](const auto& a, const auto& b) { return a.first < b.first; });
  for (auto& [line, fault] : _faults) _contents.faults.push_back(std::move(fault));
}

Object* TemplateBuilder::Make(const JsonValue& json, Object& parent) {
  const std::string before = _node;
  const JsonValue* name = json.Find("name");
  const JsonValue* key = json.Find("template");
  // Holds only for the first node, because each node enters the scope below before `Apply` makes
  // its children.
  const bool isRoot = _contents.scope.nodes.empty();
  std::string called(name ? name->AsText() : std::string_view());
  if (!isRoot) {
    // A node without a name goes by its place among its parent's children: the second one below
    // "List" is "List/[1]", as the count is taken before it is made.
    _node += (_node.empty() ? "" : "/") +
             (called.empty() ? fmt::format("[{}]", parent.ChildCount()) : called);
  }
  const auto leave = [&](Object* made) {
    _node = before;
    return made;
  };
  if (!json.IsObject()) {
    NodeFault(json, "a node is an object: { \"name\": ... }");
    return leave(nullptr);
  }
  if (_contents.nodes >= kMostNodes) {
    // The count goes on past the limit, so the comparison holds just once and the many nodes that
    // may follow stay silent.
    if (_contents.nodes++ == kMostNodes) NodeFault(json, "there are too many nodes");
    return leave(nullptr);
  }

  Object* object = nullptr;
  std::shared_ptr<TemplateScope> nested;
  if (key) {
    const std::shared_ptr<const TemplateFile> file =
        key->IsText() ? FindTemplate(key->AsText()) : nullptr;
    if (!file) {
      NodeFault(*key, fmt::format("there is no template \"{}\"", key->AsText()));
    } else if (file->_contents->preparing) {
      // Its builder is still at work further up the stack: A names B, and B names A again.
      // Preparing it here would return at once without a prototype.
      NodeFault(*key, fmt::format("the template \"{}\" would contain itself", key->AsText()));
    } else {
      file->Prepare();
      const TemplateFile::Contents& inner = *file->_contents;
      if (inner.prototype && _contents.nodes + inner.nodes <= kMostNodes) {
        const TreeCopy copy(*inner.prototype, &parent);
        // The inner scope names the prototype's objects; this one names their copies, which "@"
        // members and references in this file must reach.
        nested = inner.scope.In(copy);
        object = &copy.Root();
        _contents.nodes += inner.nodes;
      } else if (inner.prototype) {
        NodeFault(*key, "there are too many nodes");
      }
    }
  }
  if (!object) {
    // Also stands in for a nested template that couldn't be used, so the node's other members are
    // still applied and checked.
    object = &Object::Create({}, &parent);
    ++_contents.nodes;
  }
  // A root without a name takes the last part of this file's key, even if it is a copy of another
  // template. A nested copy further down keeps the name it came with.
  if (called.empty() && isRoot) called = _contents.key.substr(_contents.key.rfind('/') + 1);
  if (!called.empty()) object->SetName(called);
  _contents.scope.nodes.push_back({object->Name(), object, nested});
  Apply(json, *object, nested.get());
  return leave(object);
}

void TemplateBuilder::Apply(const JsonValue& json, Object& object, const TemplateScope* inner) {
  std::vector<std::string_view> seen;
  for (const JsonValue& member : json) {
    const std::string_view name = member.Name();
    if (std::find(seen.begin(), seen.end(), name) != seen.end()) {
      NodeFault(member, fmt::format("\"{}\" stands here twice: several are a list", name));
      // The first one counts; the repeated member is not applied.
      continue;
    }
    seen.push_back(name);
    if (name == "name" || name == "template") {
      if (!member.IsText()) NodeFault(member, fmt::format("{}: expected a text", name));
    } else if (name == "rect") {
      std::string fault = "rect: expected [x, y, width, height], \"fill\" or an object";
      if (!ReadRect(member, object.GetRect(), fault)) NodeFault(member, fault);
    } else if (name == "active") {
      if (member.GetKind() != JsonValue::Kind::Bool) {
        NodeFault(member, "active: expected true or false");
      } else {
        object.SetActive(member.AsBool());
      }
    } else if (name == "children") {
      if (member.IsList()) {
        for (const JsonValue& child : member) Make(child, object);
      } else {
        NodeFault(member, "children: expected a list of nodes");
      }
    } else if (name.starts_with('@')) {
      ApplyInner(member, inner);
    } else if (!name.empty() && (IsComponentName(name) || ComponentType::Find(name))) {
      // A capital letter is enough to come here, so a misspelt component gets the message about
      // components, not the one about node members. The test for an empty name must come first, as
      // `IsComponentName` reads the first letter.
      ApplyComponents(member, object);
    } else {
      NodeFault(member,
                fmt::format("a node has no \"{}\"{}", name,
                            Suggestion(name, {"name", "rect", "active", "template", "children"})));
    }
  }
}

void TemplateBuilder::ApplyInner(const JsonValue& json, const TemplateScope* inner) {
  const std::string_view name = json.Name();
  if (!inner) {
    return NodeFault(
        json, fmt::format("\"{}\" changes a node of a nested template, but there is none", name));
  }
  if (!json.IsObject()) return NodeFault(json, fmt::format("\"{}\": expected an object", name));
  const TemplateScope::Node* node = FindNode(json, name.substr(1), *inner);
  if (!node) return;
  const std::string before =
      std::exchange(_node, _node + (_node.empty() ? "" : "/") + std::string(name));
  // Goes on with the scope of the template that made the found node, so an "@" member inside this
  // one looks a level deeper.
  Apply(json, *node->object, node->nested.get());
  _node = before;
}

void TemplateBuilder::ApplyComponents(const JsonValue& json, Object& object) {
  const ComponentType* type = ComponentType::Find(json.Name());
  if (!type || !type->info || !type->make) {
    return NodeFault(json, NoComponent(json.Name()));
  }
  if (!IsSeveral(json)) return ApplyComponent(json, object, *type, 0);
  int index = 0;
  for (const JsonValue& each : json) ApplyComponent(each, object, *type, index++);
}

void TemplateBuilder::ApplyComponent(const JsonValue& json, Object& object,
                                     const ComponentType& type, int index) {
  Component* component = nullptr;
  for (const auto& each : object.Components()) {
    // Finds the component of exactly this type at place `index`; other types don't count. With
    // Text, Image, Text and index 1, the first Text lowers it to 0 and the second one matches. It
    // is negative from then on, so nothing later can match. If none is found, a new one is added.
    if (&each->GetType() == &type && index-- == 0) component = each.get();
  }
  const bool isNew = !component;
  if (isNew) component = &object.Add(type);
  _component = type.name;

  const TypeInfo& info = type.info();
  std::vector<const FieldInfo*> written;
  const auto set = [&](const FieldInfo* field, const JsonValue& value) {
    written.push_back(field);
    const FieldInfo* taker = field;
    for (const FieldInfo& each : info.fields) {
      if (!taker && each.takesRest) taker = &each;
    }
    if (taker && taker->Type().HasLinks()) {
      // The link may point to a node that isn't made yet. `field` stays null for a member that
      // goes to the rest field: `ReadField` then takes the name from the JSON.
      _waiting.push_back({&value, component, field, _node});
    } else {
      ReadField(value, *component, field);
    }
  };
  if (!json.IsObject()) {
    if (info.mainField < 0) {
      // A plain value is short for the main field. Null, where there is such a field, leaves the
      // component with the values it has.
      NodeFault(json, fmt::format("{} has no field that a plain value could set", type.name));
    } else if (!json.IsNull()) {
      set(&info.fields[size_t(info.mainField)], json);
    }
  } else {
    for (const JsonValue& member : json) {
      const FieldInfo* named = info.Field(member.Name());
      // A field of the component's own that is called "enabled" comes before the switch.
      if (!named && member.Name() == "enabled") {
        if (member.GetKind() != JsonValue::Kind::Bool) {
          NodeFault(member, fmt::format("{}.enabled: expected true or false", type.name));
        } else {
          component->SetEnabled(member.AsBool());
        }
      } else {
        set(named, member);
      }
    }
  }
  // Only new ones: what a nested copy brought along had its turn when its own file was built.
  if (isNew) _added.push_back({&json, component, _node, std::move(written)});
  _component = {};
}

void TemplateBuilder::ReadField(const JsonValue& json, Component& component,
                                const FieldInfo* field) {
  const TypeInfo& info = component.GetType().info();
  void* owner = info.Of(component);
  _owner = &component;
  _field = field ? field->name : json.Name();
  try {
    if (!field) {
      ReadUnnamed(json, info, owner);
    } else if (!field->setter) {
      Read(json, field->Type(), field->In(owner));
    } else {
      const TypeInfo& type = field->Type();
      if (!type.make || !field->copy) throw std::logic_error("no template can set it");
      const std::unique_ptr<void, void (*)(void*)> value(type.make(), type.free);
      // Starts from the present value, so that JSON which names only some parts of a record leaves
      // the others as they are.
      field->copy(value.get(), field->In(owner));
      // A simple value that couldn't be read never reaches the setter. Records and the kinds after
      // them are written even so, to keep the parts that were good; this rests on the order of the
      // kinds.
      if (Read(json, type, value.get()) || type.kind >= TypeInfo::Kind::Record)
        info.Write(owner, *field, value.get());
    }
  } catch (const std::exception& error) {
    // What reading or a setter throws becomes a fault of this one field, and the build goes on.
    Fault(json, {}, error.what());
  }
  _owner = nullptr;
  _field = {};
}

void TemplateBuilder::Fault(const JsonValue& json, const std::string& where,
                            const std::string& what) {
  std::string place(_component);
  for (std::string_view part : {_field, std::string_view(where)}) {
    if (part.empty()) continue;
    // An index follows without a dot: "List", "items" and "[2]" give "List.items[2]".
    if (!place.empty() && part[0] != '[') place += '.';
    place += part;
  }
  NodeFault(json, place.empty() ? what : place + ": " + what);
}

void TemplateBuilder::NodeFault(const JsonValue& json, const std::string& what) {
  _faults.emplace_back(json.Line(),
                       fmt::format("{}:{}: {}{}{}", _contents.source->path, json.Line(), _node,
                                   _node.empty() ? "" : ": ", what));
}
