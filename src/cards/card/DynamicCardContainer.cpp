/*
 * Keeps one card view in a tile and refills it for card after card, replacing it only when the
 * next card needs another template file. SetSubjectData does this and then sets the marks for what
 * is new. ShownEvent goes out when the renderer runs the registered action, half a second after a
 * visible tile changes its card, or through TellIfShown.
 */
#include "cards/card/DynamicCardContainer.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/scrolling/SmartRenderer.h"

REGISTER_COMPONENT(DynamicCardContainer);

void DynamicCardContainer::Started() {
  if (smartRenderer) smartRenderer->RegisterRenderAction(this, [this] { TellThatItIsShown(); });
}

void DynamicCardContainer::TellThatItIsShown() {
  if (cardTemplateId > 0) DispatchEvent(ShownEvent{cardTemplateId});
}

Task DynamicCardContainer::TellOnceItIsLookedAt() {
  // Not of cards that flit by while the player types.
  co_await Pause(0.5);
  // The tile may have left the screen during the wait, so this asks again.
  TellIfShown();
}

void DynamicCardContainer::TellIfShown() {
  if (smartRenderer && smartRenderer->RenderOn()) TellThatItIsShown();
}

const Template<CardDataSubject>* DynamicCardContainer::TemplateFor(CardType type) const {
  switch (type) {
    case CardType::Friend:
      return &friendTemplate;
    case CardType::Power:
      return &powerTemplate;
    case CardType::Superpower:
      return &superPowerTemplate;
    default:
      return nullptr;
  }
}

void DynamicCardContainer::SetSubjectData(const CardData& data, bool isNewContent,
                                          bool cardLevelUnseen) {
  const CardDbRecord& card = data.card_db_record;
  const Template<CardDataSubject>* source = TemplateFor(card.card_type);
  const bool isAnother = cardTemplateId != card.card_template_id;
  // The same card again leaves a running wait alone, so repeated refreshes don't postpone its
  // event.
  if (isAnother) _look.Stop();
  // Most lists have one view for all types.
  if (!instantiatedSubject || !source ||
      source->file != TemplateFor(instantiatedSubject->GetCardType())->file) {
    if (instantiatedSubject) instantiatedSubject->GetObject().Destroy();
    instantiatedSubject = {};
    // Id 0 silences TellThatItIsShown, which matters if no view follows.
    cardTemplateId = 0;
    if (!source) return;  // no card, no view
    instantiatedSubject = Instantiate(*source, *this);
    // Lets a holder of CardSubject notice that its pointer belongs to an earlier view.
    ++version;
  }
  cardTemplateId = card.card_template_id;
  instantiatedSubject->ParseCardData(data);
  SetIsNew(isNewContent);
  // Comes after SetIsNew, which clears this mark for a card that isn't new: an old card with an
  // unseen level must end as true.
  SetCardLevelUnseen(cardLevelUnseen);
  if (isAnother && smartRenderer && smartRenderer->RenderOn()) _look = Run(TellOnceItIsLookedAt());
}

void DynamicCardContainer::SetIsNew(bool isNewContent) {
  if (!instantiatedSubject) return;
  DataSubject& view = *instantiatedSubject;
  view.Set(BoolDataElement(isNewContent), "New");
  // An old card loses the two dependent marks as well; NewTag keeps its text.
  if (!isNewContent) {
    view.Set(BoolDataElement(false), "CardLevelUnseen");
    view.Set(BoolDataElement(false), "NewlyActivated");
    return;
  }
  const auto flag = view.Get<BoolDataElement>("Activated");
  const bool isActivated = flag && flag->Value();
  view.Set(StringDataElement(isActivated ? "Activated" : "Researched"), "NewTag");
  view.Set(BoolDataElement(isActivated), "NewlyActivated");
}

void DynamicCardContainer::SetCardLevelUnseen(bool cardLevelUnseen) {
  if (instantiatedSubject) {
    instantiatedSubject->Set(BoolDataElement(cardLevelUnseen), "CardLevelUnseen");
  }
}
