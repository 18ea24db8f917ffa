#pragma once

#include "cards/card/CardDataSubject.h"
#include "engine/scene/Template.h"

class SmartRenderer;

/// A tile that shows one card after the other while the player scrolls. It makes the view that the
/// card's type needs, keeps it for the next card of that type, and marks what is new to the player.
class DynamicCardContainer : public Component {
 public:
  /// The tile has come onto the screen, or has got another card there.
  struct ShownEvent {
    int32_t CardTemplateId = 0;
  };
  /// The player has seen what is new about the card.
  struct MarkSeenEvent {
    int32_t CardTemplateId = 0;
  };

  void Started() override;

  void SetSubjectData(const CardData& data, bool isNewContent, bool cardLevelUnseen);
  void SetIsNew(bool isNewContent);
  void SetCardLevelUnseen(bool cardLevelUnseen);
  /// Says again that it is on the screen, for listeners that are only now interested; nothing if it
  /// isn't.
  void TellIfShown();

  /// Null before the first card.
  CardDataSubject* CardSubject() const { return instantiatedSubject.Get(); }
  /// How many views there have been.
  int Version() const { return version; }

 private:
  const Template<CardDataSubject>* TemplateFor(CardType type) const;
  void TellThatItIsShown();
  Task TellOnceItIsLookedAt();

  // Set in the template.
  Template<CardDataSubject> friendTemplate;
  Template<CardDataSubject> powerTemplate;
  Template<CardDataSubject> superPowerTemplate;
  Ref<SmartRenderer> smartRenderer = MayBeMissing;

  int32_t cardTemplateId = 0;
  Ref<CardDataSubject> instantiatedSubject;
  int version = 0;
  TaskHandle _look;

  BOOST_DESCRIBE_CLASS(DynamicCardContainer, (Component), (), (),
                       (friendTemplate, powerTemplate, superPowerTemplate, smartRenderer))
};
