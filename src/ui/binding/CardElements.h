/*
 * Wraps card records, levels, slots, classes and flavor texts as data elements that can be handed
 * to the interface. Each takes its data in the constructor, keeps it as a member and gives it out
 * through const getters; only the flavor texts have open fields. DataToString is private in them,
 * so it is reached through the base class.
 */
#pragma once

#include "protocol/board/CardData.h"
#include "protocol/collection/CardLevelData.h"
#include "protocol/collection/PlayerCardData.h"
#include "ui/binding/DataElement.h"
#include "ui/binding/SharedList.h"

// Cards, and what is known of them.

/// A whole card. The getters are short ways into its record.
class CardDataElement : public DataElementOf<CardDataElement> {
 public:
  explicit CardDataElement(::CardData cardData) : _cardData(std::move(cardData)) {}
  // The getter has the same name as its type and hides it inside the class. That is why the type
  // is written with a leading `::` here.
  const ::CardData& CardData() const { return _cardData; }

  // The values come from different depths: this one from the database record, the cosmetic from
  // its own part, and owner and FX level from the card itself.
  int32_t CardTemplateID() const { return Record().card_template_id; }
  int32_t CosmeticID() const { return _cardData.Cosmetic.CosmeticId; }
  PlayerId OwnerID() const { return _cardData.owner_id; }
  // A reference into this element, like the other getters that return one. It must not outlive the
  // element.
  const std::vector<TrackLevelType>& Tracks() const { return Record().PlayableTrackLevels; }
  int32_t StartingHealth() const { return Record().health; }
  int32_t StartingCost() const { return Record().cost; }
  int32_t CardFXLevel() const { return _cardData.CardFXLevel; }
  const std::string& Name() const { return Record().name; }
  const std::string& CanonicalName() const { return Record().canonical_name; }
  const std::vector<ClientCardAbilityInformation>& AbilityData() const {
    return Record().AbilityData;
  }
  ::CardType CardType() const { return Record().card_type; }
  ::CardClass CardClass() const { return Record().card_class; }
  const std::string& Description() const { return Record().description; }

 private:
  const CardDbRecord& Record() const { return _cardData.card_db_record; }
  std::string DataToString() const override;
  ::CardData _cardData;
};

// The id is kept beside the level data and comes from the caller; nothing here checks that the two
// belong together.
class CardLevelDataElement : public DataElementOf<CardLevelDataElement> {
 public:
  CardLevelDataElement(int32_t cardId, CardLevelData levelData)
      : _cardId(cardId), _levelData(std::move(levelData)) {}
  int32_t CardId() const { return _cardId; }
  const CardLevelData& LevelData() const { return _levelData; }

 private:
  std::string DataToString() const override;
  int32_t _cardId;
  CardLevelData _levelData;
};

class CardSlotDataElement : public DataElementOf<CardSlotDataElement> {
 public:
  explicit CardSlotDataElement(::CardSlotData cardSlotData) : _cardSlotData(cardSlotData) {}
  const ::CardSlotData& CardSlotData() const { return _cardSlotData; }

 private:
  std::string DataToString() const override;
  ::CardSlotData _cardSlotData;
};

class ClassDataElement : public DataElementOf<ClassDataElement> {
 public:
  explicit ClassDataElement(CardClass cardClass) : _class(cardClass) {}
  CardClass Class() const { return _class; }

 private:
  std::string DataToString() const override;
  CardClass _class;
};

/// The player's copy of a card.
class PlayerCardDataElement : public DataElementOf<PlayerCardDataElement> {
 public:
  // Balance and simulation flag are stored as they are given, a snapshot: when the balance
  // changes, a new element is needed to show it.
  PlayerCardDataElement(::PlayerCardData cardData, int32_t wildByteBalance, bool tutorialSimulation)
      : _cardData(std::move(cardData)),
        _wildByteBalance(wildByteBalance),
        _tutorialSimulation(tutorialSimulation) {}
  const ::PlayerCardData& PlayerCardData() const { return _cardData; }
  int32_t WildByteBalance() const { return _wildByteBalance; }
  bool TutorialSimulation() const { return _tutorialSimulation; }

 private:
  std::string DataToString() const override;
  ::PlayerCardData _cardData;
  int32_t _wildByteBalance;
  bool _tutorialSimulation;
};

/// What a card or a pro has to say. New texts don't change whose they are.
class FlavorTextDataElement : public DataElementOf<FlavorTextDataElement> {
 public:
  enum class Type { Card, Pro };

  // The only place where the type can be chosen freely; copying takes it from the other element,
  // and assignment leaves it alone.
  FlavorTextDataElement(Type type, SharedList<std::string> texts)
      : DataType(type), FlavorTexts(std::move(texts)) {}
  // Spelled out because the assignment below is custom. A copy takes over the type as well as the
  // texts.
  FlavorTextDataElement(const FlavorTextDataElement&) = default;
  // Takes the texts alone. If a Card element is assigned from a Pro one, it shows the pro's texts
  // and its DataType is still Card.
  FlavorTextDataElement& operator=(const FlavorTextDataElement& other) {
    FlavorTexts = other.FlavorTexts;
    return *this;
  }

  Type DataType;
  SharedList<std::string> FlavorTexts;

 private:
  std::string DataToString() const override;
};
