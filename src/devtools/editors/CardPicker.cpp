/*
 * Lists the cards by name once the tool is ready, loads the chosen one into the card's subject and
 * has the editor build its controls from that. A position in the list is also the index into
 * `_cardIds`, so both are filled in one pass from the same sorted cards.
 */
#include "devtools/editors/CardPicker.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardSubjectData.h"
#include "data/cards/CardDatabaseService.h"
#include "devtools/editors/CardDetailsEditor.h"
#include "devtools/editors/DeveloperTool.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Dropdown.h"

REGISTER_COMPONENT(CardPicker);

Task CardPicker::Fill() {
  co_await Until([this] { return DeveloperTool::IsReady(*this); });
  ListCards();
  Choose(0);
}

void CardPicker::ListCards() {
  std::vector<CardDbRecord> cards = GetService<CardDatabaseService>()->Cards();
  std::ranges::sort(cards, {}, &CardDbRecord::name);
  std::vector<std::string> names;
  _cardIds.clear();
  for (const CardDbRecord& card : cards) {
    names.push_back(card.name);
    _cardIds.push_back(card.card_template_id);
  }
  _cardList->SetOptions(names);
  // Looked up by id, since a renamed or added card shifts the positions; a card that is gone gives
  // way to the first.
  const auto chosen = std::ranges::find(_cardIds, _card->CardTemplateId());
  _cardList->SetValueSilently(chosen == _cardIds.end() ? 0 : int(chosen - _cardIds.begin()));
}

void CardPicker::ReadAgain() {
  ListCards();
  Choose(_cardList->Value());
}

void CardPicker::Choose(int position) {
  if (_cardIds.empty()) return;
  DataSubjectExtensions::ParseCardDataToSubjectByCardId(*_card, _cardIds[size_t(position)], *this);
  Edit();
}

void CardPicker::Edit() {
  if (!_cardIds.empty()) _editor->CreateControls(*_card);
}
