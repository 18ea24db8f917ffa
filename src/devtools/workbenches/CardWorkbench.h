#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"
#include "engine/scene/Template.h"

class CardAnimTester;
class CardDataSubject;
class Dropdown;
class Text;
class Toggle;

/// Lists the ability effects that were made for one card alone.
class CardAbilityVFXTester : public Component {
 public:
  /// Null empties the list.
  void CreateControls(CardDataSubject* card);
  void Refresh();
  void Collapse();

 private:
  // Set in the template.
  Ref<Text> _prompt;
  Ref<Object> _abilityButtonParent, _collapseButton;
  Template<Text> _abilityButtonTemplate;

  Ref<CardDataSubject> _currentCard;

  BOOST_DESCRIBE_CLASS(CardAbilityVFXTester, (Component), (Refresh, Collapse), (),
                       (_prompt, _abilityButtonParent, _collapseButton, _abilityButtonTemplate))
};

/// The settings of an export of the cards' pictures, kept on this device. The export has no
/// pictures to make yet.
class CardExporter : public Component {
 public:
  static constexpr const char* ExportWithNameTagKey = "CE_NameTag";
  static constexpr const char* ExportExpandedViewKey = "CE_ExpandedView";

  void Started() override;

 private:
  void Remember(Toggle& toggle, const char* key);

  Ref<Toggle> _toggleNameTag, _toggleExpandedView;

  BOOST_DESCRIBE_CLASS(CardExporter, (Component), (), (), (_toggleNameTag, _toggleExpandedView))
};

/// A house without a match: the chosen friend stands in it once for each player, for the testers.
class CardWorkbench : public Component {
 public:
  void Started() override { Run(SetUp()); }
  void Rebuild();

 private:
  Task SetUp();

  // Set in the template.
  Ref<Dropdown> _friendList;
  Ref<CardAnimTester> _animTester;
  Ref<CardAbilityVFXTester> _vfxTester;

  std::vector<int32_t> _friendIds;  // as in the list

  BOOST_DESCRIBE_CLASS(CardWorkbench, (Component), (Rebuild), (),
                       (_friendList, _animTester, _vfxTester))
};
