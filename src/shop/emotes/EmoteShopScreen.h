#pragma once

#include <memory>

#include "ui/screens/WidgetOwner.h"

class DataSubject;
struct EmoteShopProduct;

/// An emote on the shelf, with its price; a dark shape once the player has it. A tap shows it
/// large.
class EmoteShopItemView : public Component {
 public:
  void Initialize(std::shared_ptr<const EmoteShopProduct> offer);
  void OnClick();

 private:
  Ref<DataSubject> _dataSubject;

  std::shared_ptr<const EmoteShopProduct> _emoteShopProduct;

  BOOST_DESCRIBE_CLASS(EmoteShopItemView, (Component), (OnClick), (), (_dataSubject))
};

/// The shop's emotes, in the server's order; one that is new to the game once that knows it.
class EmoteShopScreen : public WidgetOwner {
 public:
  void UpdateInventory();

  void Enabled() override;

 private:
  Task Fill();

  Template<EmoteShopItemView> _shopItemTemplate;
  Ref<Rect> _layoutRoot;
  Ref<Object> _noEmotes;

  TaskHandle _filling;

  BOOST_DESCRIBE_CLASS(EmoteShopScreen, (WidgetOwner), (), (),
                       (_shopItemTemplate, _layoutRoot, _noEmotes))
};
