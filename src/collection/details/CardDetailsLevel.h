#pragma once

#include "engine/scene/Component.h"

class CardDataSubject;
struct CardDbRecord;
struct DeckModel;

/// All about one card, over the screen. It grows out of `parent`, the card that was tapped.
class CardDetailsLevel : public Component {
 public:
  static void OpenDetails(Component& context, const CardDbRecord& cardRecord, Rect* parent,
                          CardDataSubject* sourceSubject, const DeckModel& deckModel);
  static void OpenDetailsShop(Component& context, const CardDbRecord& cardRecord, Rect* parent,
                              CardDataSubject* sourceSubject, const DeckModel& deckModel);
  static void OpenDetailsDeckEditor(Component& context, const CardDbRecord& cardRecord,
                                    Rect* parent, CardDataSubject* sourceSubject,
                                    const DeckModel& deckModel);
};
