#pragma once

#include <string>
#include <vector>

#include "devtools/editors/MetadataWidgetProperty.h"
#include "ui/screens/WidgetOwner.h"

struct AddOrUpdateCardResponse;
struct CardDbRecord;
class CardDataSubject;
class Dropdown;
class InputField;

/// Edits what the server holds of one card: a row for each field, to any depth, and a block for
/// each ability. Confirm sends it all; the card on the screen takes what the server has made of it,
/// and a refusal is reported and leaves everything as it was typed.
class CardDetailsEditor : public WidgetOwner {
 public:
  void CreateControls(CardDataSubject& card);
  void SendUpdatedCardToServerAndRefresh();
  void Cancel();
  /// The server's cards are other ones now.
  Event<> saved;

 private:
  using Property = MetadataWidgetProperty;

  void CreateControlsForCard(const CardDbRecord& record);
  void CreateControlsFromMetadata(const std::vector<FieldMetadata>& fields, Object& parent,
                                  int indentation);
  Property& CreateProperty(const FieldMetadata& field, Object& parent, int indentation);
  Property& CreateControlForField(const FieldMetadata& field, Object& parent, int indentation);
  void CreateDropdown(Property& row);
  void CreateControlForPrimitive(Property& row);
  void CreateControlsForArray(Property& row);
  void CreateElement(Property& array, const FieldMetadata& element);
  void CreateAbilityControlsFromMetadata(const std::vector<AbilityMetadata>& abilities);
  void CreateControlsForAbility(const AbilityMetadata& ability);
  void OnUpdated(const AddOrUpdateCardResponse& answer);

  // Set in the template.
  Template<Property> _templateProperty;
  Template<InputField> _templateInputField, _templateTextField;
  Template<Toggle> _templateToggle;
  Template<Dropdown> _templateDropdown;
  Ref<Object> _rootParent;
  Ref<Text> _status;

  Ref<CardDataSubject> _currentCard;
  /// The last of the top rows; none until the current card's rows stand.
  Ref<Property> _abilities;

  BOOST_DESCRIBE_CLASS(CardDetailsEditor, (WidgetOwner),
                       (saved, SendUpdatedCardToServerAndRefresh, Cancel), (),
                       (_templateProperty, _templateInputField, _templateTextField, _templateToggle,
                        _templateDropdown, _rootParent, _status))
};
