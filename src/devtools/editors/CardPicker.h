#pragma once

#include <vector>

#include "engine/scene/Event.h"
#include "engine/scene/Task.h"

class CardDataSubject;
class CardDetailsEditor;
class Dropdown;

/// A list of all cards by name, and the chosen one's picture beside it: the way into the card
/// editor.
class CardPicker : public Component {
 public:
  void Started() override { Run(Fill()); }
  void Choose(int position);
  void Edit();
  /// The server's cards have changed; the chosen one is still chosen.
  void ListCards();
  /// It, too, may be another one now.
  void ReadAgain();

 private:
  Task Fill();

  // Set in the template.
  Ref<Dropdown> _cardList;
  Ref<CardDataSubject> _card;
  Ref<CardDetailsEditor> _editor;

  std::vector<int32_t> _cardIds;  // as in the list

  BOOST_DESCRIBE_CLASS(CardPicker, (Component), (Choose, Edit, ListCards, ReadAgain), (),
                       (_cardList, _card, _editor))
};
