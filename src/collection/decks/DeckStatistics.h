#pragma once

#include <span>
#include <vector>

#include "collection/decks/PipGraphs.h"
#include "protocol/collection/CardDbRecord.h"

class Deck;
class Text;
struct DeckModel;
struct UpdateEditableDeckUI;

// The figures of a deck. All of them are worked out here, from the catalogue; a card that is named
// twice counts once, and one that the catalogue lacks doesn't count.

/// A figure that follows from a deck's cards alone.
class ICardTemplateInjectable {
 public:
  virtual ~ICardTemplateInjectable() = default;
  virtual void InjectData(std::span<const int32_t> cardIds) = 0;
};

/// How many cards cost 1, 2 and so on, on the `PipGraphWidget` beside it. The last column takes all
/// dearer ones.
class CardsByCostGraph : public Component, public ICardTemplateInjectable {
 public:
  static std::vector<PipGraphColumnData> Columns(const CardList& cards, int count);
  void InjectData(std::span<const int32_t> cardIds) override;

 private:
  BOOST_DESCRIBE_CLASS(CardsByCostGraph, (Component), (), (), ())
};

/// What a card costs on average: "2.6".
class DeckBuilderAvgCostCounter : public Component, public ICardTemplateInjectable {
 public:
  void InjectData(std::span<const int32_t> cardIds) override;

 private:
  Ref<Text> _textMesh;

  BOOST_DESCRIBE_CLASS(DeckBuilderAvgCostCounter, (Component), (), (), (_textMesh))
};

/// How many cards are of one type.
class DeckBuilderCardCounter : public Component, public ICardTemplateInjectable {
 public:
  void InjectData(std::span<const int32_t> cardIds) override;

 private:
  Ref<Text> _textMesh;
  CardType _filterType = CardType::Friend;

  BOOST_DESCRIBE_CLASS(DeckBuilderCardCounter, (Component), (), (), (_textMesh, _filterType))
};

/// Keeps the figures below it in step with the deck that is being built.
class DeckBuilderWidgetEventManager : public Component {
 public:
  void Created() override;

 private:
  void OnEdited(const UpdateEditableDeckUI& event);

  BOOST_DESCRIBE_CLASS(DeckBuilderWidgetEventManager, (Component), (), (), ())
};

/// Gives a deck to all figures below it.
class DeckPreviewerWidgetEventManager : public Component {
 public:
  void InjectData(const DeckModel& deck);

 private:
  BOOST_DESCRIBE_CLASS(DeckPreviewerWidgetEventManager, (Component), (), (), ())
};

/// What a deck is good at, in four rows of pips. The pro's default superpowers count, too.
class DeckFunctionsGraph : public Component {
 public:
  void InjectData(std::span<const int32_t> cardIds, int32_t proId);

  void Created() override;

 private:
  void OnEdited(const UpdateEditableDeckUI& event);

  // Set in the template.
  Ref<PipRatingsGraphWidgetRow> _collectionWidget, _damageWidget, _drawWidget, _wtfWidget;
  /// With a banner, it follows that one's deck while it is being built.
  Ref<Deck> _deck = MayBeMissing;

  BOOST_DESCRIBE_CLASS(DeckFunctionsGraph, (Component), (), (),
                       (_collectionWidget, _damageWidget, _drawWidget, _wtfWidget, _deck))
};
