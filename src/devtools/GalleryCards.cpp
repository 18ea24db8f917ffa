/*
 * Shows invented cards in a scrolling list, split evenly into titled sections by class. Created
 * places the titles and gives the list its callbacks; ShowCard then works out class and number
 * from the index alone, so a cell can be refilled for any card.
 */
#include "devtools/GalleryCards.h"

#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/PageScrollView.h"
#include "engine/ui/controls/Scrollbar.h"
#include "ui/kit/scrolling/DragRouting.h"
#include "ui/kit/scrolling/SmartScrollRect.h"

BOOST_DESCRIBE_STRUCT(GalleryCardClass, (), (Title, Art, Frame, Emblem, Friends))
REGISTER_RECORD(GalleryCardClass);
REGISTER_COMPONENT(GalleryCard);
REGISTER_COMPONENT(GalleryCards);

void GalleryCard::Show(const GalleryCardClass& look, int number) {
  _art->SetSprite(look.Art);
  _frame->SetSprite(look.Frame);
  _emblem->SetSprite(look.Emblem);
  // Guards the remainder against an empty list; the cell then keeps the friend it had.
  if (!look.Friends.empty()) _friend->SetSprite(look.Friends[size_t(number) % look.Friends.size()]);
  _name->SetText("No. " + std::to_string(number + 1));
  _costLabel->SetText(std::to_string(1 + number % 7));
  _healthLabel->SetText(std::to_string(1 + number % 9));
}

int GalleryCards::SectionLength() const {
  // Rounds up so that the last cards still fall into the last class: 2000 cards in 3 classes give
  // 667, and 1999 / 667 is 2.
  return (_count + int(_classes.size()) - 1) / int(_classes.size());
}

void GalleryCards::Created() {
  if (_classes.empty()) return;
  // Sideways the gallery turns its pages.
  if (auto* pager = FindAbove<PageScrollView>()) {
    _list->GetObject().Add<PassOnPointerHorizontalDrag>().Initialize(pager->GetObject());
  }
  SmartScrollRect::Headers headers;
  for (size_t i = 0; i < _classes.size(); ++i) {
    Object& title = Instantiate(_title, *_list->Content());
    if (Object* label = title.FindByName("Label")) label->Get<Text>()->SetText(_classes[i].Title);
    // Header positions count the titles before them: with sections of 667 they are 0, 668 and
    // 1336. The index in ShowCard leaves titles out.
    headers[int(i) * (SectionLength() + 1)] = title.GetRect();
  }
  _list->RepositionAction = [this](int index, Rect& cell) { ShowCard(index, cell); };
  _list->Show(
      _count, [this](Rect& content) -> Component& { return Instantiate(_card, content); },
      std::move(headers));
}

void GalleryCards::ShowCard(int index, Rect& cell) {
  // With sections of 667, index 700 is number 33 of class 1, shown as "No. 34".
  cell.Get<GalleryCard>()->Show(_classes[size_t(index / SectionLength())], index % SectionLength());
}
