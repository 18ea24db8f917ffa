/*
 * Builds a form for a card from field metadata and sends the edited fields back to the server.
 * CreateControls remembers the card and requests its metadata; the callback then spawns one row
 * per field, going down into objects and arrays, and a last row for the abilities. Controls write
 * each change into their row's FieldInfo, from which saving gathers the request. _currentCard and
 * _abilities say whether a form is open and built, and replies that no longer fit them are
 * dropped.
 */
#include "devtools/editors/CardDetailsEditor.h"

#include <charconv>

#include "cards/card/CardDataSubject.h"
#include "devtools/editors/CardEditorMetadataService.h"
#include "engine/draw/text/TextLayout.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/Toggle.h"
#include "net/Ask.h"
#include "protocol/devtools/CardEditorCommands.h"

REGISTER_COMPONENT(CardDetailsEditor);

namespace {
using FieldKind = FieldMetadata::FieldMetaType;
constexpr int kIndentationStep = 10;

// A field without a value gives an empty text, which CreateDropdown takes as the sign of a new
// element.
std::string FieldValueText(const FieldValue& value) {
  return std::visit(
      []<class T>(const T& held) {
        if constexpr (std::is_same_v<T, std::monostate>) {
          return std::string();
        } else {
          return fmt::format("{}", held);
        }
      },
      value);
}

template <class Number>
std::optional<Number> ParseFieldNumber(const std::string& text, const char* kind) {
  Number number = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  // The number must fill the whole text: "12a" stops at the "a" and fails. Reading *end is fine
  // even at the end, where a std::string has its terminator.
  if (error == std::errc() && !*end) return number;
  LogError("Unable to parse {} as {}", text, kind);
  return std::nullopt;
}

// Text that is no number, or is out of range, leaves the field's former value in place.
void StoreTypedText(FieldMetadata& field, const std::string& text) {
  if (field.Type == FieldKind::Integer) {
    if (const auto number = ParseFieldNumber<int32_t>(text, "int")) field.Value = int64_t(*number);
  } else if (field.Type == FieldKind::Float) {
    // By way of its shortest text: a float's 0.1 is 0.10000000149 as a double.
    if (const auto number = ParseFieldNumber<float>(text, "float"))
      field.Value = std::stod(fmt::format("{}", *number));
  } else {
    field.Value = text;
  }
}
}  // namespace

void CardDetailsEditor::CreateControls(CardDataSubject& card) {
  // Must be set before the metadata is requested, because the callback builds nothing without a
  // current card.
  _currentCard = card;
  _status->SetText("");
  GetObject().SetActive(true);
  CreateControlsForCard(card.GetCardDbRecord());
}

void CardDetailsEditor::Cancel() {
  GetObject().SetActive(false);
  // Makes replies still on their way find no card, so they neither build a form nor change the
  // status.
  _currentCard = {};
}

void CardDetailsEditor::CreateControlsForCard(const CardDbRecord& record) {
  RecycleAllWidgets();
  // Empty means that the form isn't built yet: the callback below may build it, and saving is
  // refused until then.
  _abilities = {};
  auto* service = GetService<CardEditorMetadataService>();
  const int32_t id = record.card_template_id;
  service->RequestCardData(id, *this, [this, service, id] {
    // Drops a reply when the form is already built, when editing was cancelled, or when another
    // card has been opened meanwhile.
    if (_abilities || !_currentCard || _currentCard->CardTemplateId() != id) return;
    CreateControlsFromMetadata(service->fieldMetadata, *_rootParent, 0);
    // Has to come after the card's fields: saving expects the abilities in the last row.
    CreateAbilityControlsFromMetadata(service->abilityMetadata);
  });
}

void CardDetailsEditor::CreateControlsFromMetadata(const std::vector<FieldMetadata>& fields,
                                                   Object& parent, int indentation) {
  for (const FieldMetadata& field : fields) CreateControlForField(field, parent, indentation);
}

MetadataWidgetProperty& CardDetailsEditor::CreateProperty(const FieldMetadata& field,
                                                          Object& parent, int indentation) {
  Property& row = Spawn(_templateProperty, parent);
  row.SetIndentation(indentation);
  row.FieldInfo = field;
  row.GetObject().SetName("Row_" + field.Name);
  row.Label->SetText(EscapeMarkup(field.Name));
  row.Label->GetObject().SetActive(!field.Name.empty());
  // A row starts with neither action; array elements, ability blocks and the rows that hold them
  // get theirs from the caller.
  return row.SetAddAction({}).SetDeleteAction({});
}

MetadataWidgetProperty& CardDetailsEditor::CreateControlForField(const FieldMetadata& field,
                                                                 Object& parent, int indentation) {
  Property& row = CreateProperty(field, parent, indentation);
  row.SetIsFoldout(field.Type == FieldKind::Array || field.Type == FieldKind::Object,
                   !field.Children.empty());
  // Tested before Metadata: an array with choices isn't a dropdown itself but passes the choices
  // on to its elements.
  if (field.Type == FieldKind::Array) {
    CreateControlsForArray(row);
  } else if (field.Type == FieldKind::Object) {
    CreateControlsFromMetadata(field.Children, *row.ParentForObjects,
                               indentation + kIndentationStep);
  } else if (field.Metadata) {
    CreateDropdown(row);
  } else {
    CreateControlForPrimitive(row);
  }
  return row;
}

void CardDetailsEditor::CreateDropdown(Property& row) {
  const std::vector<FieldValueMapping>& choices = *row.FieldInfo.Metadata;
  const std::string value = FieldValueText(row.FieldInfo.Value);
  std::vector<std::string> names;
  for (const FieldValueMapping& choice : choices) names.push_back(EscapeMarkup(choice.Name));
  // The value may be stored as a choice's value or as its name; the first choice that matches
  // either is taken.
  const auto chosen = std::ranges::find_if(
      choices, [&](const auto& choice) { return choice.Value == value || choice.Name == value; });

  Dropdown& list = Spawn(_templateDropdown, row.ParentForValue);
  list.SetOptions(names);
  // A value that matches no choice shows the first one, but being set silently it stays in the
  // field until somebody picks another.
  list.SetValueSilently(chosen == choices.end() ? 0 : int(chosen - choices.begin()));
  // A new element is what its list shows: the first choice can't be picked while it stands there.
  if (value.empty() && chosen == choices.end() && !choices.empty()) {
    row.FieldInfo.Value = choices.front().Value;
  }
  list.changed.Add(&row, [&field = row.FieldInfo](int position) {
    // The position serves as an index because the names were added in the order of the choices.
    field.Value = (*field.Metadata)[size_t(position)].Value;
  });
}

void CardDetailsEditor::CreateControlForPrimitive(Property& row) {
  FieldMetadata& field = row.FieldInfo;
  if (field.Type == FieldKind::Boolean) {
    Toggle& toggle = Spawn(_templateToggle, row.ParentForValue);
    // Anything but a true boolean shows as off, including the empty text of a new element.
    toggle.SetOnSilently(field.Value == FieldValue(true));
    return toggle.changed.Add(&row, [&field](bool on) { field.Value = on; });
  }
  const bool isText = field.Type == FieldKind::String;
  if (!isText && field.Type != FieldKind::Integer && field.Type != FieldKind::Float) {
    return LogError("Unknown control type: {0}", int(field.Type));
  }
  const bool isLong = isText && field.Name == "Description";
  InputField& input = Spawn(isLong ? _templateTextField : _templateInputField, row.ParentForValue);
  using enum InputField::Kind;
  input.SetKind(isText ? Any : field.Type == FieldKind::Integer ? Integer : Decimal);
  input.SetTextSilently(FieldValueText(field.Value));
  // Stores when editing ends rather than at each key, so a half-typed number such as "-" isn't
  // parsed.
  input.editEnded.Add(&row, [&field](const std::string& text) { StoreTypedText(field, text); });
}

void CardDetailsEditor::CreateControlsForArray(Property& row) {
  const FieldMetadata& array = row.FieldInfo;
  for (const FieldMetadata& element : array.Children) CreateElement(row, element);

  // The pattern for added elements. Its value is an empty text whatever the type, so a dropdown
  // made from it takes its first choice.
  FieldMetadata blank{.Type = array.ChildType, .Value = std::string(), .Metadata = array.Metadata};
  if (array.ChildType == FieldKind::Object) {
    const auto* service = GetService<CardEditorMetadataService>();
    if (service->defaultObjects.contains(array.DefaultObjectType)) {
      blank.Children = service->GetDefaultObjectCopy(array.DefaultObjectType);
    } else {
      LogWarning("JsonEditor Array Sub-Object has no default defined. type={}",
                 array.DefaultObjectType);
    }
  }
  // Keeps its own copy of blank, as the button is pressed long after this method has returned;
  // each press makes another element from it.
  row.SetAddAction([this, &row, blank] {
    CreateElement(row, blank);
    row.SetIsFoldout(true, true);
  });
}

void CardDetailsEditor::CreateElement(Property& array, const FieldMetadata& element) {
  Property& row = CreateControlForField(element, *array.ParentForObjects,
                                        array.Indentation() + kIndentationStep);
  row.SetDeleteAction([this, &row] { RecycleWidget(&row); });
}

void CardDetailsEditor::CreateAbilityControlsFromMetadata(
    const std::vector<AbilityMetadata>& abilities) {
  _abilities = CreateProperty({.Name = "Abilities"}, *_rootParent, 0).SetIsFoldout(true, true);
  _abilities->SetAddAction([this] {
    const auto& defaults = GetService<CardEditorMetadataService>()->defaultAbilities;
    if (defaults.empty()) return;
    // A new ability starts as the first one in the defaults, with that one's fields; the block's
    // dropdown can change it.
    CreateControlsForAbility({defaults.begin()->first, defaults.begin()->second});
  });
  for (const AbilityMetadata& ability : abilities) CreateControlsForAbility(ability);
}

void CardDetailsEditor::CreateControlsForAbility(const AbilityMetadata& ability) {
  // The block's own value is the ability's type.
  FieldMetadata type{.Value = ability.AbilityName, .Metadata = std::vector<FieldValueMapping>()};
  for (const auto& [name, fields] : GetService<CardEditorMetadataService>()->defaultAbilities) {
    type.Metadata->push_back({name, name});
  }
  // Made by hand instead of through CreateControlForField, which gives a row either a dropdown or
  // children, while a block needs both.
  Property& block = CreateProperty(type, *_abilities->ParentForObjects, kIndentationStep);
  block.GetObject().SetName("Ability");
  block.SetIsFoldout(true, false).SetDeleteAction([this, &block] { RecycleWidget(&block); });
  CreateDropdown(block);
  CreateControlsFromMetadata(ability.AbilityFields, *block.ParentForObjects, 2 * kIndentationStep);

  // A second listener beside the one from CreateDropdown. It relies on that one, added earlier,
  // having put the new type into FieldInfo; then it swaps the old type's fields for the defaults
  // of the new.
  block.ParentForValue->Find<Dropdown>(Search::All)->changed.Add(&block, [this, &block](int) {
    RecycleWidgetsInParent(_templateProperty, block.ParentForObjects);
    const auto fields = GetService<CardEditorMetadataService>()->GetDefaultAbilityCopy(
        FieldValueText(block.FieldInfo.Value));
    CreateControlsFromMetadata(fields, *block.ParentForObjects, 2 * kIndentationStep);
  });
}

void CardDetailsEditor::SendUpdatedCardToServerAndRefresh() {
  if (!_currentCard || !_abilities) return;  // an empty card would replace the real one
  AddOrUpdateCardRequest request{.CardMetadata = Property::FieldsBelow(*_rootParent)};
  // The last row is the abilities row and its children are the blocks: each gives its value as the
  // ability's name and its children as the fields. The row is then removed, so it isn't sent as a
  // field of the card.
  for (FieldMetadata& block : request.CardMetadata.back().Children) {
    request.AbilityMetadata.push_back({FieldValueText(block.Value), std::move(block.Children)});
  }
  request.CardMetadata.pop_back();

  _status->SetText("Saving...");
  const int32_t id = _currentCard->CardTemplateId();
  Ask<AddOrUpdateCardResponse>(*this, request, {.IsPatient = true})
      .Then(*this, [this, id](const auto& reply) {
        const std::string why = reply.Answer.Err.empty() ? "no answer" : reply.Answer.Err;
        // Logged before the check below, so a failure is recorded even if the card has been
        // closed.
        if (!reply) LogError("the card wasn't saved: {}", why);
        // Another card may have been opened since.
        if (!_currentCard || _currentCard->CardTemplateId() != id) return;
        if (reply) return OnUpdated(reply.Answer);
        _status->SetText("Not saved: " + EscapeMarkup(why));
      });
}

void CardDetailsEditor::OnUpdated(const AddOrUpdateCardResponse& answer) {
  const CardDbRecord& record = answer.CardDbRecord;
  // Works on a copy of the card's data and resets current health and cost to the saved record, so
  // a cost changed from 3 to 4 also shows as 4.
  CardData card = _currentCard->CardDataElement()->CardData();
  card.card_db_record = record;
  card.owner_id = PlayerId::P0;
  card.current_health = record.health;
  card.current_cost = record.cost;
  _currentCard->ParseCardData(card);
  _status->SetText("Saved");
  // Rebuilds the form from what the server returned. Unlike CreateControls this doesn't clear the
  // status, so "Saved" stays readable.
  CreateControlsForCard(record);
  saved.Raise();
}
