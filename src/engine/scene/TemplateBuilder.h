#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/reflect/Json.h"
#include "engine/scene/Template.h"

class TreeCopy;

/// The nodes that one file wrote, for the references in it, and those of the templates nested
/// there.
struct TemplateScope {
  struct Node {
    std::string name;
    Object* object;
    std::shared_ptr<TemplateScope> nested;  // of the file that made it, or null
  };
  std::vector<Node> nodes;

  struct Found {
    const Node* node = nullptr;
    int count = 0;  // only 1 is an answer
  };
  /// Nodes of this name: those at or below `near` if there are any, else all.
  Found Find(std::string_view name, const Object* near, bool onlyNear = false,
             bool anyLetters = false) const;
  /// The same scope for a copy of the nodes.
  std::shared_ptr<TemplateScope> In(const TreeCopy& copy) const;
};

struct TemplateFile::Contents {
  /// Shared with the templates that are written in place.
  struct Source {
    std::string path;
    std::string text;
    JsonDocument document;
  };

  std::string key;
  std::shared_ptr<const Source> source;
  const JsonValue* root = nullptr;
  std::vector<std::string> needs;

  // Since `Prepare`.
  Object* prototype = nullptr;
  TemplateScope scope;
  std::vector<std::string> faults;
  int nodes = 0;
  bool preparing = false;
};

/// Builds a template's objects from its text. References come last: they may point anywhere.
class TemplateBuilder : public JsonReader {
 public:
  explicit TemplateBuilder(TemplateFile::Contents& contents) : _contents(contents) {
    _handWritten = true;
  }
  /// Under a parent that is switched off for good.
  void Build(Object& shelf);

  /// The keys that a file names.
  static std::vector<std::string> FindNeeds(const JsonValue& root);
  /// "Text": [{...}, {...}] is two of them.
  static bool IsSeveral(const JsonValue& json);
  /// Where a component's own words stand in a node.
  static bool IsComponentName(std::string_view name) { return name[0] >= 'A' && name[0] <= 'Z'; }

 private:
  // A field that waits until all nodes are there.
  struct Waiting {
    const JsonValue* json;
    Component* component;
    const FieldInfo* field;  // null: for the `Rest` field
    std::string node;
  };
  // A component that this file adds, whose references may bind by name.
  struct Added {
    const JsonValue* json;
    Component* component;
    std::string node;
    std::vector<const FieldInfo*> written;
  };

  static std::string NoComponent(std::string_view name);

  Object* Make(const JsonValue& json, Object& parent);
  void Apply(const JsonValue& json, Object& object, const TemplateScope* inner);
  void ApplyInner(const JsonValue& json, const TemplateScope* inner);
  void ApplyComponents(const JsonValue& json, Object& object);
  void ApplyComponent(const JsonValue& json, Object& object, const ComponentType& type, int index);
  void ReadField(const JsonValue& json, Component& component, const FieldInfo* field);

  // What the fields refer to: TemplateLinks.cpp.

  void BindByName(const Added& added);
  /// "Name/Inner/Deeper", without the @; logs and returns null when there is none.
  const TemplateScope::Node* FindNode(const JsonValue& json, std::string_view path,
                                      const TemplateScope& scope);
  Object* Resolve(const JsonValue& json, std::string_view reference);
  bool ReadCall(const JsonValue& json, Call& call);
  bool ReadCalls(const JsonValue& json, std::vector<Call>& calls);
  bool ReadTemplate(const JsonValue& json, detail::AnyTemplate& value);

  bool ReadLink(const JsonValue& json, const TypeInfo& type, void* value) override;
  void Fault(const JsonValue& json, const std::string& where, const std::string& what) override;
  void NodeFault(const JsonValue& json, const std::string& what);

  TemplateFile::Contents& _contents;
  std::string _node;            // the path of the present one, for faults
  std::string_view _component;  // and its component
  std::string_view _field;
  Component* _owner = nullptr;  // whose field is being read
  std::vector<Waiting> _waiting;
  std::vector<Added> _added;
  std::vector<std::pair<int, std::string>> _faults;  // with their lines
};

/// A node's `rect`. False when it can't be read that way.
bool ReadRect(const JsonValue& json, Rect& rect, std::string& fault);
