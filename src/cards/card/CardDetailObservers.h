#pragma once

#include <vector>

#include "engine/scene/Template.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"

class CardDataSubject;
class FlavorText;

// What the large views of cards and pros show beyond name and text.

/// Of three bodies, that of the card's type is on.
class ExpandedViewCardTypeObserver : public DataObserver<CardDataElement> {
  void UpdateState() override { ShowBodyOf(TypedData()->CardType()); }
  void ObserverOnDestroy() override { ShowBodyOf(CardType::Nil); }
  void ShowBodyOf(CardType type);

  Ref<Object> _friendBody, _powerBody, _superpowerBody;

  BOOST_DESCRIBE_CLASS(ExpandedViewCardTypeObserver, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _friendBody, _powerBody, _superpowerBody))
};

/// Lights the floors on which a card can be played: all, if it names none.
class PlayabilityDataObserver : public DataObserver<CardDataElement> {
  void UpdateState() override;

  /// From the basement up, the business line included.
  std::vector<Ref<Object>> _trackLevelTabs;

  BOOST_DESCRIBE_CLASS(PlayabilityDataObserver, (DataObserver<CardDataElement>), (), (),
                       (_dataTag, _trackLevelTabs))
};

/// The field notes of a card or a pro, each behind the lock of its level.
class FlavorTextObserver : public DataObserver<FlavorTextDataElement> {
  void UpdateState() override;

  Template<FlavorText> _flavorTemplate;
  Ref<Object> _container = MayBeMissing;

  BOOST_DESCRIBE_CLASS(FlavorTextObserver, (DataObserver<FlavorTextDataElement>), (), (),
                       (_dataTag, _flavorTemplate, _container))
};

/// The first superpowers of the pro with this id, as cards that a long press expands.
class ProSuperPowersGroupObserver : public DataObserver<IntDataElement> {
  void UpdateState() override;

  int _maxDisplay = 3;
  Template<CardDataSubject> _cardTemplate;
  Ref<Object> _container = MayBeMissing;
  std::string _expandedViewLayer;

  std::vector<Ref<CardDataSubject>> _cards;

  BOOST_DESCRIBE_CLASS(ProSuperPowersGroupObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _maxDisplay, _cardTemplate, _container, _expandedViewLayer))
};
