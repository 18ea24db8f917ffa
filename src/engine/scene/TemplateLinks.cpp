// What a template's fields refer to: nodes, operations and other templates.

#include <boost/core/demangle.hpp>

#include "engine/Letters.h"
#include "engine/scene/Guard.h"
#include "engine/scene/TemplateBuilder.h"
#include "engine/scene/TreeCopy.h"

namespace {
using Kind = TypeInfo::Kind;

// Readable name of the class a reference points to, for fault messages. The type must be of kind
// Ref, since its ref part is used unchecked.
std::string TargetName(const TypeInfo& ref) {
  return boost::core::demangle(ref.ref->target->name());
}
}  // namespace

// Counts the matches in the whole scope and, apart from those, the ones below `near`; the node
// returned is the last match, so callers rely on it only when the count is 1. Matches below `near`
// win: with three nodes called Title, one of them below `near`, the result is that one with count
// 1. With `onlyNear`, a match elsewhere yields no node and count 0.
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

// Translates the scope to a copied tree, nested scopes included. The order stays the same, because
// Find treats the first node as the root. An object without a counterpart in the copy becomes
// null.
std::shared_ptr<TemplateScope> TemplateScope::In(const TreeCopy& copy) const {
  auto scope = std::make_shared<TemplateScope>();
  for (const Node& node : nodes) {
    scope->nodes.push_back(
        {node.name, copy.CopyOf(*node.object), node.nested ? node.nested->In(copy) : nullptr});
  }
  return scope;
}

// Fills the reference fields that the file left unwritten with the node named like the field.
// Written fields are skipped, so an explicit value is not overwritten.
void TemplateBuilder::BindByName(const Added& added) {
  const TypeInfo& info = added.component->GetType().info();
  for (const FieldInfo& field : info.fields) {
    if (std::find(added.written.begin(), added.written.end(), &field) != added.written.end())
      continue;
    const TypeInfo& type = field.Type();
    if (type.kind != Kind::Ref) continue;
    void* owner = info.Of(*added.component);
    // Asked of the value the field holds now, so it has to happen before anything is written.
    const bool mayBeMissing = type.ref->mayBeMissing(field.In(owner));
    // What may be missing isn't taken from a neighbour that has it.
    const auto [node, count] =
        _contents.scope.Find(field.name, &added.component->GetObject(), mayBeMissing, true);
    _node = added.node;
    _component = added.component->GetType().name;
    _field = field.name;
    // The reference is tried on a temporary value first: if the node has nothing that fits, the
    // component's field stays untouched.
    const std::unique_ptr<void, void (*)(void*)> ref(type.make(), type.free);
    if (count == 1 && type.ref->set(ref.get(), node->object, nullptr)) {
      Guarded(added.component, "binding", [&] { info.Write(owner, field, ref.get()); });
    } else if (count > 1) {
      // Several matches are a fault even for a field that may be missing; no match, or one that
      // doesn't fit, is a fault only for a required field.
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

// Follows a path one name at a time: for "Menu/Row/Title" it finds Menu in this scope, then calls
// itself with "Row/Title" in the scope nested there. Each name must have exactly one match;
// otherwise the fault is reported here and null returned, so callers need not report it again.
const TemplateScope::Node* TemplateBuilder::FindNode(const JsonValue& json, std::string_view path,
                                                     const TemplateScope& scope) {
  const std::string_view name = path.substr(0, path.find('/'));
  // Nodes below the component's own object are preferred only in the template's own scope. Once
  // the path enters a nested template, that preference ends.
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

// A lone "@" is the object of the component being read, which needs `_owner` to be set. The first
// character is cut off unchecked, so callers make sure that it is "@".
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
      // The pointer returned serves as the result: null means false, with the fault already
      // reported by FindNode, and an object that was set means true.
      if (!object || type.ref->set(value, object, nullptr)) return object;
      Fault(json, Path(), fmt::format("the node {} has no {}", object->Name(), TargetName(type)));
      return false;
    }
    case Kind::Event:
      return ReadCalls(json, type.calls(value));
    case Kind::Call:
      return ReadCall(json, *static_cast<Call*>(value));
    default:
      // Whatever is not a reference, event or call is cast to a template here, so callers must
      // pass only these four kinds.
      return ReadTemplate(json, *static_cast<detail::AnyTemplate*>(value));
  }
}

bool TemplateBuilder::ReadCalls(const JsonValue& json, std::vector<Call>& calls) {
  calls.clear();
  if (json.IsNull()) return true;
  // A single call may itself be a list, so the first item decides: ["Door.Open", "fast"] is one
  // call with an argument, while [["Door.Open"], ["Lamp.Light", 2]] is two calls. In a list of
  // several, the first must therefore be a list.
  const bool several = json.IsList() && json.Count() > 0 && json[0].IsList();
  bool fits = true;
  const auto add = [&](const JsonValue& one) {
    Call call;
    if (ReadCall(one, call)) {
      calls.push_back(std::move(call));
    } else {
      // Reading goes on after a failure, so the faults of later calls are reported too. The calls
      // that could be read stay in the list although the result is false.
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

// Reads a target and at most one argument. `call` is assigned only at the very end, so after a
// failure it is what it was before.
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
    // The node ends at the first dot. "@Menu/Title.Label.Show" resolves "@Menu/Title" and leaves
    // "Label.Show"; "@Menu.active" leaves "active", without a dot, which is then looked up as a
    // property of the node.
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
      return fail(NoComponent(text.substr(0, dot)));
    }
    owner = &type->info();
    operation = owner->Operation(text.substr(dot + 1));
    // An operation goes before a field of the same name. If there is only a field, `operation`
    // stays null and the whole text, component name included, is looked up as a property below.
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

  // What the argument must be: the property's own type, the operation's argument type, or null for
  // an operation that takes none. So where this is null, `operation` is set and its name can be
  // used.
  const TypeInfo* wanted = !operation            ? &property.Type()
                           : operation->argument ? &operation->argument()
                                                 : nullptr;
  std::shared_ptr<void> argument;
  if (written) {
    if (!wanted) return fail(fmt::format("{} takes no argument", operation->name));
    if (!wanted->make) return fail(fmt::format("a {} can't be written here", wanted->name));
    // The deleter comes from the type, since a void pointer doesn't know how to free its value.
    // Without a written argument the pointer stays null.
    argument = std::shared_ptr<void>(wanted->make(), wanted->free);
    if (!Read(*written, *wanted, argument.get())) return false;
  }
  call = operation ? Call(node->GetRect(), *owner, *operation, std::move(argument))
                   : Call(std::move(property), std::move(argument));
  return true;
}

bool TemplateBuilder::ReadTemplate(const JsonValue& json, detail::AnyTemplate& value) {
  // Cleared first, so null and every failure leave no template behind.
  value.file = nullptr;
  if (json.IsNull()) return true;
  if (json.IsText()) {
    value.file = FindTemplate(json.AsText());
    if (!value.file) Fault(json, Path(), fmt::format("there is no template \"{}\"", json.AsText()));
  } else if (json.IsObject()) {
    // A template written in place gets a key made of the surrounding template's key and the field:
    // "menu" and "row" give "menu/row".
    value.file =
        TemplateFile::InPlace(_contents, json, fmt::format("{}/{}", _contents.key, _field));
  } else {
    return Wrong(json, "a template's key, or a node");
  }
  return value.file != nullptr;
}
