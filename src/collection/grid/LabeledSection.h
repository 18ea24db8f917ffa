#pragma once

#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "protocol/collection/CardCosmeticDatabase.h"
#include "ui/binding/PictureLoad.h"

class Image;
class Text;

/// The heading of one section in a grid of cards or skins. Template: `Collection/Section`.
class LabeledSection : public Component {
 public:
  /// White, without icon or filter mark, and about nothing.
  void Reset();
  /// An empty key: it has none.
  void SetIcon(const std::string& assetKey);
  void SetColor(Color color, bool includeLabel = false);
  void SetLabelText(const std::string& main, const std::string& sub = {});
  void SetFiltered(bool filtered);
  /// It and its `Dependents` are there while any of the `AssociatedObjects` is.
  void UpdateVisibility();

  void SetCosmeticSet(const ::CosmeticSet& set) { _cosmeticSet = set; }
  const ::CosmeticSet& CosmeticSet() const { return _cosmeticSet; }

  std::vector<Ref<Object>> AssociatedObjects;
  std::vector<Ref<Object>> Dependents;

 private:
  // Set in the template.
  Ref<Image> _icon, _backing, _filterIcon;
  Ref<Text> _label, _subLabel;

  ::CosmeticSet _cosmeticSet;
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(LabeledSection, (Component), (), (),
                       (_icon, _backing, _filterIcon, _label, _subLabel))
};
