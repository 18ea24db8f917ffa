#pragma once

#include <vector>

#include "engine/scene/Template.h"
#include "protocol/collection/CosmeticPlayerInfo.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"

class CardCosmeticDataSubject;
class CardDataSubject;
class SmartScrollRect;

/// The skins of the card with this id, in a row below it: first those that the player owns. A tap
/// puts one on, or tells how to get it. While the subject says "globalInventory" the card wears it
/// everywhere; else in the deck that is open, and the row begins with "Default Skin", with which
/// the deck follows the choice for everywhere.
class CardCosmeticInventory : public DataObserver<IntDataElement> {
 public:
  /// At the next redraw the row goes to this skin, which sparkles. -1: to none.
  void SetHighlightedCosmetic(int32_t cosmeticId) { _focusCosmetic = cosmeticId; }
  void ScrollTo(int32_t cosmeticId);
  void HighlightCosmetic(int32_t cosmeticId);
  /// Null when it is out of sight.
  CardCosmeticDataSubject* GetWidgetWithCosmeticId(int32_t cosmeticId) const;
  SmartScrollRect* ScrollRect() const { return _scrollRect.Get(); }

 private:
  void ObserverAwake() override;
  void UpdateState() override;
  /// The card's skins have changed, or it wears another one.
  void ShowAnew();
  /// Gives the entries before which a separator stands.
  std::vector<int> ListSkins(int32_t cardId);
  void PlaceSeparators(const std::vector<int>& places);
  void UpdateSubjectData(int index, Rect& cell);
  void OnTap(CardCosmeticDataSubject& tile, int index);
  void Wear(const CosmeticPlayerInfo& skin, bool isGlobalChoice);
  void TellHowToGet(const CosmeticPlayerInfo& skin);
  bool IsGlobalInventory() const;
  /// "Default Skin", the first one in a deck.
  bool IsGlobalChoice(int index) const { return index == 0 && !IsGlobalInventory(); }
  bool IsWorn(int index) const;
  CardDataSubject& Preview() const;

  // Set in the template.
  Template<CardCosmeticDataSubject> _cellTemplate;
  Template<> _separatorTemplate;
  Ref<SmartScrollRect> _scrollRect;

  std::vector<Ref<CardCosmeticDataSubject>> _cosmeticDataSubjects;
  std::vector<CosmeticPlayerInfo> _cosmeticInfos;
  std::vector<Ref<Object>> _separators;
  int32_t _shownCard = 0;
  int32_t _focusCosmetic = -1;

  BOOST_DESCRIBE_CLASS(CardCosmeticInventory, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _cellTemplate, _separatorTemplate, _scrollRect))
};
