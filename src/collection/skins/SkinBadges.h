#pragma once

#include <vector>

#include "engine/scene/Component.h"

class Text;
class WidgetCosmetic;

/// Marks skins that the player hasn't looked at yet: all of them on a tab, or those of one tile.
class WidgetUnseenWardrobeItems : public Component {
 public:
  /// `Card` and `Cosmetic` are for a tile: any skin of its card, or its own.
  enum class UnseenItemsStyle { Count, Alert, Card, Cosmetic };

  void Created() override;
  void Enabled() override;

 private:
  void Update();
  bool IsTileUnseen(const std::vector<int32_t>& unseen) const;

  // Set in the template.
  Ref<Object> _notificationObject;
  Ref<Text> _count;
  UnseenItemsStyle _style = UnseenItemsStyle::Count;
  Ref<WidgetCosmetic> _explicitCosmetic = MayBeMissing;

  BOOST_DESCRIBE_CLASS(WidgetUnseenWardrobeItems, (Component), (), (),
                       (_notificationObject, _count, _style, _explicitCosmetic))
};

/// Marks the tile of a skin that the shop sells and the player doesn't have.
class WidgetAvailableInShop : public Component {
 public:
  void Created() override;

 private:
  void Update();
  bool IsOnSale() const;

  // Set in the template.
  Ref<WidgetCosmetic> _cosmetic;
  Ref<Object> _shopIconObject;
  bool _checkAllFriendSkins = false;  // the first of its card's skins that is on sale counts

  BOOST_DESCRIBE_CLASS(WidgetAvailableInShop, (Component), (), (),
                       (_cosmetic, _shopIconObject, _checkAllFriendSkins))
};
