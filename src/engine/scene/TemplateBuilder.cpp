#include "engine/scene/TemplateBuilder.h"

#include <boost/core/demangle.hpp>

#include "engine/scene/Guard.h"
#include "engine/scene/TreeCopy.h"

namespace {
using Kind = TypeInfo::Kind;

/// Templates that nest each other more and more would fill the memory.
constexpr int mostNodes = 20000;

char Lower(char c) {
  return c >= 'A' && c <= 'Z' ? char(c + 32) : c;
}

bool SameLetters(std::string_view a, std::string_view b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(),
                    [](char x, char y) { return Lower(x) == Lower(y); });
}

std::vector<std::string_view> ComponentNames() {
  std::vector<std::string_view> names;
  for (const ComponentType* type : ComponentType::All()) names.push_back(type->name);
  return names;
}

std::string TargetName(const TypeInfo& ref) {
  return boost::core::demangle(ref.ref->target->name());
}

/// "Text": [{...}, {...}] is two of them.
bool IsSeveral(const JsonValue& json) {
  if (!json.IsList() || json.Count() == 0) return false;
  for (const JsonValue& item : json) {
    if (!item.IsObject()) return false;
  }
  return true;
}

/// Reads everything into thin air, only to see which keys are named.
class NeedFinder : public JsonReader {
 public:
  NeedFinder() { _handWritten = true; }
  std::vector<std::string> needs;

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
        if (IsSeveral(member)) {
          for (const JsonValue& each : member) Fields(each, type->info());
        } else {
          Fields(member, type->info());
        }
      }
    }
  }

 private:
  void Need(const JsonValue& json) {
    const std::string key(json.AsText());
    if (key.empty() || std::find(needs.begin(), needs.end(), key) != needs.end()) return;
    needs.push_back(key);
  }
  void Fields(const JsonValue& json, const TypeInfo& type) {
    if (!json.IsObject()) {
      if (type.mainField >= 0) One(json, type.fields[size_t(type.mainField)].Type());
      return;
    }
    for (const JsonValue& member : json) {
      if (const FieldInfo* field = type.Field(member.Name())) {
        One(member, field->Type());
        continue;
      }
      for (const FieldInfo& field : type.fields) {
        if (field.takesRest) One(member, field.Type().map->item());
      }
    }
  }
  void One(const JsonValue& json, const TypeInfo& type) {
    if (!type.make) return;
    const std::unique_ptr<void, void (*)(void*)> value(type.make(), type.free);
    Read(json, type, value.get());
  }
  bool ReadAsset(const JsonValue& json, const TypeInfo&, void*) override {
    Need(json);
    return true;
  }
  bool ReadLink(const JsonValue& json, const TypeInfo& type, void*) override {
    if (type.kind == Kind::Template) {
      Need(json);
      Node(json);
    }
    return true;
  }
  void Fault(const JsonValue&, const std::string&, const std::string&) override {}
};
}  // namespace

TemplateScope::Found TemplateScope::Find(std::string_view name, const Object* near, bool onlyNear,
                                         bool anyLetters) const {
  Found below, all;
  for (const Node& node : nodes) {
    if (anyLetters ? !SameLetters(node.name, name) : node.name != name) continue;
    all = {&node, all.count + 1};
    if (near && node.object->IsBelow(*near)) below = {&node, below.count + 1};
  }
  // What a file's root builds upon is as good as written here: a pop-up has its frame's title.
  if (!all.node && !nodes.empty() && nodes.front().nested) {
    return nodes.front().nested->Find(name, near, onlyNear, anyLetters);
  }
  return below.node || onlyNear ? below : all;
}

std::shared_ptr<TemplateScope> TemplateScope::In(const TreeCopy& copy) const {
  auto scope = std::make_shared<TemplateScope>();
  for (const Node& node : nodes) {
    scope->nodes.push_back(
        {node.name, copy.CopyOf(*node.object), node.nested ? node.nested->In(copy) : nullptr});
  }
  return scope;
}

std::vector<std::string> TemplateBuilder::FindNeeds(const JsonValue& root) {
  NeedFinder finder;
  finder.Node(root);
  return std::move(finder.needs);
}

void TemplateBuilder::Build(Object& shelf) {
  _contents.prototype = Make(*_contents.root, shelf);
  for (const Waiting& each : _waiting) {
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
  const bool isRoot = _contents.scope.nodes.empty();
  std::string called(name ? name->AsText() : std::string_view());
  if (!isRoot) {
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
  if (_contents.nodes >= mostNodes) {
    if (_contents.nodes++ == mostNodes) NodeFault(json, "there are too many nodes");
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
      NodeFault(*key, fmt::format("the template \"{}\" would contain itself", key->AsText()));
    } else {
      file->Prepare();
      const TemplateFile::Contents& inner = *file->_contents;
      if (inner.prototype && _contents.nodes + inner.nodes <= mostNodes) {
        const TreeCopy copy(*inner.prototype, &parent);
        nested = inner.scope.In(copy);
        object = &copy.Root();
        _contents.nodes += inner.nodes;
      } else if (inner.prototype) {
        NodeFault(*key, "there are too many nodes");
      }
    }
  }
  if (!object) {
    object = &Object::Create({}, &parent);
    ++_contents.nodes;
  }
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
      if (!member.IsList()) NodeFault(member, "children: expected a list of nodes");
      if (!member.IsList()) continue;
      for (const JsonValue& child : member) Make(child, object);
    } else if (name.starts_with('@')) {
      ApplyInner(member, inner);
    } else if (!name.empty() && (IsComponentName(name) || ComponentType::Find(name))) {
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
  Apply(json, *node->object, node->nested.get());
  _node = before;
}

void TemplateBuilder::ApplyComponents(const JsonValue& json, Object& object) {
  const ComponentType* type = ComponentType::Find(json.Name());
  if (!type || !type->info || !type->make) {
    return NodeFault(json, fmt::format("there is no component {}{}", json.Name(),
                                       Suggestion(json.Name(), ComponentNames())));
  }
  if (!IsSeveral(json)) return ApplyComponent(json, object, *type, 0);
  int index = 0;
  for (const JsonValue& each : json) ApplyComponent(each, object, *type, index++);
}

void TemplateBuilder::ApplyComponent(const JsonValue& json, Object& object,
                                     const ComponentType& type, int index) {
  Component* component = nullptr;
  for (const auto& each : object.Components()) {
    if (&each->GetType() == &type && index-- == 0) component = each.get();
  }
  const bool isNew = !component;
  if (isNew) component = &object.Add(type);
  _component = type.name;

  const TypeInfo& info = type.info();
  std::vector<const FieldInfo*> written;
  const auto field = [&](const JsonValue& value, const FieldInfo* field) {
    written.push_back(field);
    const FieldInfo* taker = field;
    for (const FieldInfo& each : info.fields) {
      if (!taker && each.takesRest) taker = &each;
    }
    if (taker && taker->Type().HasLinks()) {
      _waiting.push_back({&value, component, field, _node});
    } else {
      ReadField(value, *component, field);
    }
  };
  if (!json.IsObject()) {
    if (info.mainField < 0) {
      NodeFault(json, fmt::format("{} has no field that a plain value could set", type.name));
    } else if (!json.IsNull()) {
      field(json, &info.fields[size_t(info.mainField)]);
    }
  } else {
    for (const JsonValue& member : json) {
      const FieldInfo* named = info.Field(member.Name());
      if (!named && member.Name() == "enabled") {
        if (member.GetKind() != JsonValue::Kind::Bool) {
          NodeFault(member, fmt::format("{}.enabled: expected true or false", type.name));
        } else {
          component->SetEnabled(member.AsBool());
        }
      } else {
        field(member, named);
      }
    }
  }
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
      field->copy(value.get(), field->In(owner));
      if (Read(json, type, value.get()) || type.kind >= Kind::Record)
        info.Write(owner, *field, value.get());
    }
  } catch (const std::exception& error) {
    Fault(json, {}, error.what());
  }
  _owner = nullptr;
  _field = {};
}

void TemplateBuilder::BindByName(const Added& added) {
  const TypeInfo& info = added.component->GetType().info();
  for (const FieldInfo& field : info.fields) {
    if (std::find(added.written.begin(), added.written.end(), &field) != added.written.end())
      continue;
    const TypeInfo& type = field.Type();
    if (type.kind != Kind::Ref) continue;
    void* owner = info.Of(*added.component);
    const bool mayBeMissing = type.ref->mayBeMissing(field.In(owner));
    // What may be missing isn't taken from a neighbour that has it.
    const auto [node, count] =
        _contents.scope.Find(field.name, &added.component->GetObject(), mayBeMissing, true);
    _node = added.node;
    _component = added.component->GetType().name;
    _field = field.name;
    const std::unique_ptr<void, void (*)(void*)> ref(type.make(), type.free);
    if (count == 1 && type.ref->set(ref.get(), node->object, nullptr)) {
      Guarded(added.component, "binding", [&] { info.Write(owner, field, ref.get()); });
    } else if (count > 1) {
      Fault(*added.json, {}, fmt::format("{} nodes have this name: say which", count));
    } else if (count == 1 && !mayBeMissing) {
      Fault(*added.json, {}, fmt::format("the node {} has no {}", node->name, TargetName(type)));
    } else if (!mayBeMissing) {
      Fault(*added.json, {}, "there is no node of this name, and nothing else is given");
    }
  }
  _node.clear();
  _component = _field = {};
}

const TemplateScope::Node* TemplateBuilder::FindNode(const JsonValue& json, std::string_view path,
                                                     const TemplateScope& scope) {
  const std::string_view name = path.substr(0, path.find('/'));
  const Object* near = _owner && &scope == &_contents.scope ? &_owner->GetObject() : nullptr;
  const auto [found, count] = scope.Find(name, near);
  if (count != 1) {
    std::vector<std::string_view> names;
    for (const TemplateScope::Node& node : scope.nodes) names.push_back(node.name);
    Fault(json, Path(),
          count ? fmt::format("{} nodes are named {}", count, name)
                : fmt::format("there is no node {}{}", name, Suggestion(name, names)));
    return nullptr;
  }
  if (name.size() == path.size()) return found;
  if (!found->nested) {
    Fault(json, Path(), fmt::format("{} is no nested template that one could enter", name));
    return nullptr;
  }
  return FindNode(json, path.substr(name.size() + 1), *found->nested);
}

Object* TemplateBuilder::Resolve(const JsonValue& json, std::string_view reference) {
  if (reference == "@") return &_owner->GetObject();
  const TemplateScope::Node* node = FindNode(json, reference.substr(1), _contents.scope);
  return node ? node->object : nullptr;
}

bool TemplateBuilder::ReadLink(const JsonValue& json, const TypeInfo& type, void* value) {
  switch (type.kind) {
    case Kind::Ref: {
      if (json.IsNull()) return type.ref->set(value, nullptr, nullptr), true;
      if (!json.AsText().starts_with('@')) return Wrong(json, "a node, \"@Name\"");
      Object* object = Resolve(json, json.AsText());
      if (!object || type.ref->set(value, object, nullptr)) return object;
      Fault(json, Path(), fmt::format("the node {} has no {}", object->Name(), TargetName(type)));
      return false;
    }
    case Kind::Event:
      return ReadCalls(json, type.calls(value));
    case Kind::Call:
      return ReadCall(json, *static_cast<Call*>(value));
    default:
      return ReadTemplate(json, *static_cast<detail::AnyTemplate*>(value));
  }
}

bool TemplateBuilder::ReadCalls(const JsonValue& json, std::vector<Call>& calls) {
  calls.clear();
  if (json.IsNull()) return true;
  const bool several = json.IsList() && json.Count() > 0 && json[0].IsList();
  bool fits = true;
  const auto add = [&](const JsonValue& one) {
    Call call;
    if (ReadCall(one, call)) {
      calls.push_back(std::move(call));
    } else {
      fits = false;
    }
  };
  if (several) {
    for (const JsonValue& one : json) add(one);
  } else {
    add(json);
  }
  return fits;
}

bool TemplateBuilder::ReadCall(const JsonValue& json, Call& call) {
  const JsonValue& target = json.IsList() && json.Count() > 0 ? json[0] : json;
  const JsonValue* written = json.IsList() && json.Count() > 1 ? &json[1] : nullptr;
  std::string_view text = target.AsText();
  size_t dot = text.find('.');
  if (dot == text.npos || (json.IsList() && json.Count() > 2)) {
    return Wrong(json, "a call: \"Component.Operation\", \"@Node.active\" or [call, argument]");
  }
  const auto fail = [&](const std::string& what) {
    Fault(json, Path(), what);
    return false;
  };

  Object* node = &_owner->GetObject();
  if (text.starts_with('@')) {
    node = Resolve(json, text.substr(0, dot));
    if (!node) return false;
    text.remove_prefix(dot + 1);
    dot = text.find('.');
  }
  const OperationInfo* operation = nullptr;
  const TypeInfo* owner = nullptr;
  Property property;
  if (dot != text.npos) {
    const ComponentType* type = ComponentType::Find(text.substr(0, dot));
    if (!type || !type->info) {
      return fail(fmt::format("there is no component {}{}", text.substr(0, dot),
                              Suggestion(text.substr(0, dot), ComponentNames())));
    }
    owner = &type->info();
    operation = owner->Operation(text.substr(dot + 1));
    if (!operation && !owner->Field(text.substr(dot + 1))) {
      std::vector<std::string_view> names;
      for (const OperationInfo& each : owner->operations) names.push_back(each.name);
      return fail(fmt::format("{} describes no operation {}{}", type->name, text.substr(dot + 1),
                              Suggestion(text.substr(dot + 1), names)));
    }
  }
  if (!operation) {
    std::string why;
    property = Property::Find(*node, text, &why);
    if (!property) return fail(why);
  }

  const TypeInfo* wanted = !operation            ? &property.Type()
                           : operation->argument ? &operation->argument()
                                                 : nullptr;
  std::shared_ptr<void> argument;
  if (written) {
    if (!wanted) return fail(fmt::format("{} takes no argument", operation->name));
    if (!wanted->make) return fail(fmt::format("a {} can't be written here", wanted->name));
    argument = std::shared_ptr<void>(wanted->make(), wanted->free);
    if (!Read(*written, *wanted, argument.get())) return false;
  }
  call = operation ? Call(node->GetRect(), *owner, *operation, std::move(argument))
                   : Call(std::move(property), std::move(argument));
  return true;
}

bool TemplateBuilder::ReadTemplate(const JsonValue& json, detail::AnyTemplate& value) {
  value.file = nullptr;
  if (json.IsNull()) return true;
  if (json.IsText()) {
    value.file = FindTemplate(json.AsText());
    if (!value.file) Fault(json, Path(), fmt::format("there is no template \"{}\"", json.AsText()));
  } else if (json.IsObject()) {
    value.file =
        TemplateFile::InPlace(_contents, json, fmt::format("{}/{}", _contents.key, _field));
  } else {
    return Wrong(json, "a template's key, or a node");
  }
  return value.file != nullptr;
}

void TemplateBuilder::Fault(const JsonValue& json, const std::string& where,
                            const std::string& what) {
  std::string place(_component);
  for (std::string_view part : {_field, std::string_view(where)}) {
    if (part.empty()) continue;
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
