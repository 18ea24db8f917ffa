#pragma once

#include "cards/skins/SkinScreens.h"
#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "protocol/collection/CardDbRecord.h"
#include "protocol/collection/DeckModel.h"

class CardCosmeticInventory;
class CardDataSubject;
class Text;
struct CosmeticPurchased;

/// A card with its skins, of which the player chooses one: for the deck that he is looking at or
/// building, else for everywhere.
class CardCosmeticSelectionScreen : public Component, public ICoversMenu, public ISkinSelection {
 public:
  /// Gets the screen, and opens it.
  static void Show(Component& context, int32_t cardId, int32_t cosmeticId);

  /// The list begins at that skin; -1: at none.
  void Initialize(const CardDbRecord& inCardRecord, int32_t inCosmeticId) override;
  /// The card's skins count as seen, and `WardrobeCosmeticChangedEvent` tells what it wears.
  void OnClickClose();
  void Close() override { OnClickClose(); }

  void Created() override;

 private:
  void OnCosmeticPurchased(const CosmeticPurchased& event);
  /// Without an id when none is.
  DeckModel DeckBeingDressed() const;

  Ref<Text> _cardNameText = MayBeMissing;
  Ref<CardDataSubject> _screenSubject;
  Ref<CardCosmeticInventory> _cosmeticInventory;

  BOOST_DESCRIBE_CLASS(CardCosmeticSelectionScreen, (Component), (OnClickClose), (),
                       (_cardNameText, _screenSubject, _cosmeticInventory))
};
