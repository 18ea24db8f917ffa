/*
 * Turns records into form fields and back by their type descriptions alone, without knowing any of
 * the types. Show and ShowValue call each other to get through nested records and lists, and Take
 * and TakeValue do the same on the way back. Both ways ask BlankOf, so a member that Show leaves
 * out is one that Take refuses. Take writes straight into the record: when it throws, the fields
 * before the bad one are already changed, so callers should fill an object they can throw away.
 */
#include "server/tools/Forms.h"

#include <fmt/format.h>

namespace server::forms {
namespace {
using Kind = TypeInfo::Kind;
using FieldKind = FieldMetadata::FieldMetaType;
// Stands for an optional choice that is missing. ShowValue also uses it for a number that has no
// name in its enumeration.
constexpr const char* kNoChoice = "None";

/// The type whose values are the choices of such a field, or null.
const TypeInfo* ChoicesOf(const TypeInfo& type) {
  // Looks through one optional. An optional of anything but an enumeration gives null, and BlankOf
  // then finds no control for it.
  const TypeInfo& held = type.kind == Kind::Optional ? type.holder->item() : type;
  return held.kind == Kind::Enum ? &held : nullptr;
}

/// Without its value. None: the editor has no control for it.
std::optional<FieldMetadata> BlankOf(const TypeInfo& type) {
  if (const TypeInfo* choices = ChoicesOf(type)) {
    std::vector<FieldValueMapping> names;
    // The pointers differ only when an optional was looked through, and only then may the value be
    // missing.
    if (choices != &type) names.push_back({kNoChoice, kNoChoice});
    for (const EnumValue& each : choices->values) {
      names.push_back({std::string(each.name), std::string(each.name)});
    }
    return FieldMetadata{.Type = FieldKind::String, .Metadata = std::move(names)};
  }
  static const std::map<Kind, FieldKind> kinds{
      {Kind::Bool, FieldKind::Boolean},     {Kind::Int, FieldKind::Integer},
      {Kind::Unsigned, FieldKind::Integer}, {Kind::Text, FieldKind::String},
      {Kind::List, FieldKind::Array},       {Kind::Record, FieldKind::Object}};
  const auto found = kinds.find(type.kind);
  return found == kinds.end() ? std::nullopt : std::optional(FieldMetadata{.Type = found->second});
}

// Declared early because it and ShowList call each other.
std::optional<FieldMetadata> ShowValue(const TypeInfo& type, const void* value, Defaults& defaults);

void ShowList(FieldMetadata& field, const TypeInfo::List& list, const void* value,
              Defaults& defaults) {
  const TypeInfo& item = list.item();
  // Describes the items without needing one, so an empty list still tells the editor their type
  // and choices.
  const FieldMetadata blank = BlankOf(item).value();
  field.ChildType = blank.Type;
  field.Metadata = blank.Metadata;
  if (item.kind == Kind::Record) {
    // A fresh item is made just to read its defaults. Behind void* its type is lost, so the type's
    // own free has to release it.
    const std::shared_ptr<void> fresh(item.make(), item.free);
    field.DefaultObjectType = item.name;
    defaults[item.name] = Show(item, fresh.get(), defaults);
  }
  for (size_t i = 0; i < list.size(value); ++i) {
    // The cast is only there because at() takes a pointer that isn't const; the item is just read.
    field.Children.push_back(*ShowValue(item, list.at(const_cast<void*>(value), i), defaults));
  }
}

std::optional<FieldMetadata> ShowValue(const TypeInfo& type, const void* value,
                                       Defaults& defaults) {
  std::optional<FieldMetadata> field = BlankOf(type);
  if (!field) return field;
  if (const TypeInfo* choices = ChoicesOf(type)) {
    // A plain enumeration is read in place; get gives null for an empty optional, which then shows
    // as kNoChoice.
    const void* held = choices == &type ? value : type.holder->get(value);
    const EnumValue* chosen = held ? choices->Value(ReadInteger(*choices, held)) : nullptr;
    field->Value = std::string(chosen ? chosen->name : kNoChoice);
  } else if (type.kind == Kind::Bool) {
    field->Value = *static_cast<const bool*>(value);
  } else if (type.kind == Kind::Text) {
    field->Value = *static_cast<const std::string*>(value);
  } else if (type.kind == Kind::Record) {
    field->Children = Show(type, value, defaults);
  } else if (type.kind == Kind::List) {
    ShowList(*field, *type.list, value, defaults);
  } else {
    field->Value = ReadInteger(type, value);
  }
  return field;
}

template <class T>
const T& ValueIn(const FieldMetadata& field, const std::string& name, const char* expected) {
  // Nothing is converted: the number 5 sent as the text "5" is refused where a whole number is
  // expected.
  const T* value = std::get_if<T>(&field.Value);
  if (!value) throw Refusal(fmt::format("{} has to be {}.", name, expected));
  return *value;
}

void TakeValue(const FieldMetadata& field, const std::string& name, const TypeInfo& type,
               void* value) {
  if (const TypeInfo* choices = ChoicesOf(type)) {
    const auto& text = ValueIn<std::string>(field, name, "one of its choices");
    if (choices != &type && text == kNoChoice) return type.holder->reset(value);
    const EnumValue* chosen = choices->Value(text);
    if (!chosen) throw Refusal(fmt::format("{} can't be \"{}\".", name, text));
    // Only here, with the name known to be good, does fill give an empty optional its value. A bad
    // name has thrown before that and left the optional alone.
    StoreInteger(*choices, choices == &type ? value : type.holder->fill(value), chosen->value);
  } else if (type.kind == Kind::Bool) {
    *static_cast<bool*>(value) = ValueIn<bool>(field, name, "yes or no");
  } else if (type.kind == Kind::Text) {
    *static_cast<std::string*>(value) = ValueIn<std::string>(field, name, "a text");
  } else if (type.kind == Kind::Record) {
    Take(field.Children, type, value);
  } else if (type.kind == Kind::List) {
    // Going through 0 drops the old items. Otherwise a list of three cut to two would keep two old
    // items, and fields that the form leaves out would show their former values instead of
    // defaults.
    type.list->resize(value, 0);
    type.list->resize(value, field.Children.size());
    for (size_t i = 0; i < field.Children.size(); ++i) {
      TakeValue(field.Children[i], name, type.list->item(), type.list->at(value, i));
    }
  } else if (!StoreInteger(type, value, ValueIn<int64_t>(field, name, "a whole number"))) {
    throw Refusal(fmt::format("{} is out of its range.", name));
  }
}
}  // namespace

std::vector<FieldMetadata> Show(const TypeInfo& type, const void* record, Defaults& defaults) {
  std::vector<FieldMetadata> form;
  for (const FieldInfo& member : type.fields) {
    std::optional<FieldMetadata> field = ShowValue(member.Type(), member.In(record), defaults);
    if (!field) continue;
    field->Name = member.name;
    // The member "cost" is shown as "Cost", and the form comes back with that spelling for Take to
    // look up.
    field->Name[0] = char(std::toupper(field->Name[0]));
    form.push_back(std::move(*field));
  }
  return form;
}

void Take(const std::vector<FieldMetadata>& form, const TypeInfo& type, void* record) {
  for (const FieldMetadata& field : form) {
    const FieldInfo* member = type.Field(field.Name);
    // A field that exists but has no control is refused like an unknown one, so a form can't reach
    // what Show doesn't offer.
    if (!member || !BlankOf(member->Type())) throw Refusal("There is no field " + field.Name + ".");
    TakeValue(field, field.Name, member->Type(), member->In(record));
  }
}

}  // namespace server::forms
