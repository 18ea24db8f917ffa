#pragma once

#include "core/scenes/CoversMenu.h"
#include "data/filters/Filter.h"
#include "ui/screens/WidgetOwner.h"

class CardCosmeticDataSubject;
class OverlayScreen;
class Text;

/// All skins of a set, or whatever else a filter lets through: the player's first, then by class
/// and card. A tap shows one large, with the way to the shop when that has it.
///
///     inventory.Initialize(Filter().AddFilter(FilterType::Set, setId));
///     inventory.Open();
class CosmeticInventory : public WidgetOwner, public ICoversMenu {
 public:
  void Initialize(const ::Filter& filter) { _filter.CopyFilters(filter); }
  const ::Filter& Filter() const { return _filter; }
  void Open();
  void Close() override;

  void Started() override;

 private:
  void ShowSkins();
  void ShowHeader();
  void Inspect(int32_t cosmeticId);

  // Set in the template.
  Ref<OverlayScreen> _screen;
  Template<CardCosmeticDataSubject> _cosmeticTemplate;
  Ref<Rect> _container;
  Ref<Text> _header, _count;

  ::Filter _filter;

  BOOST_DESCRIBE_CLASS(CosmeticInventory, (WidgetOwner), (Close), (),
                       (_screen, _cosmeticTemplate, _container, _header, _count))
};
