/*
 * Turns each pack command into a count of cards left and a panel of card views. The views are
 * rebuilt only when the pack holds other ids than before, while the dark marks are set anew on
 * every command for this side. Both steps run while the panel is switched on, after which it is
 * shut again. Taps on the button, the close button and the backdrop open and close the panel, and
 * the end of the match closes it too.
 */
#include "match/hud/player/MatchDeckView.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardRegularView.h"
#include "cards/card/CardTouchController.h"
#include "core/ListenToAny.h"
#include "data/cards/CardDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/touch/Pointers.h"
#include "protocol/board/DrawnAndPlayedCards.h"
#include "protocol/match/GameOver.h"
#include "protocol/match/ProsAndColors.h"
#include "ui/kit/controls/ControlEvents.h"
#include "ui/widgets/PlayerOwner.h"

REGISTER_COMPONENT(MatchDeckView);

namespace {
/// No pack is nearly that large; each card is a view of its own.
constexpr size_t kMostPackCards = 100;

// Takes out a single copy, so that duplicates are matched one for one: taking 5 from {5, 5, 9}
// leaves {5, 9}. Returns false and changes nothing if the id is absent.
bool TakeOne(std::vector<int32_t>& ids, int32_t id) {
  const auto found = std::ranges::find(ids, id);
  if (found == ids.end()) return false;
  ids.erase(found);
  return true;
}
}  // namespace

void MatchDeckView::Created() {
  _button->clicked.Add(this, &MatchDeckView::Open);
  _closeButton->clicked.Add(this, &MatchDeckView::Close);
  _backdrop->GetOrAdd<ClickListener>().OnClick.Add(this, &MatchDeckView::CloseAndPassthrough);
}

void MatchDeckView::Enabled() {
  Listen(&MatchDeckView::OnSetPackTrackerWidgetCommand);
  Listen(&MatchDeckView::OnProsAndColors);
  // The friends on the board cheer, or hang their heads.
  ListenToAny<GameOverCommandV2>(*this, &MatchDeckView::Close);
}

void MatchDeckView::Open() {
  _packDisplayer->SetActive(true);
}

// Only triggers the animation and does not switch the panel off itself. The check lets callers
// such as the game over listener call it with the panel shut.
void MatchDeckView::Close() {
  if (_packDisplayer->IsActive()) _packDisplayer->Get<Animator>()->Trigger("Out");
}

void MatchDeckView::CloseAndPassthrough(PointerEvent& tap) {
  Close();
  const std::vector<Object*> touched = Pointers::Of(GetWorld()).ObjectsAt(GetWorld(), tap.position);
  // Close has not switched the panel off, so its own objects can still be under the finger and
  // have to be passed over.
  const auto beneath = std::ranges::find_if(
      touched, [this](const Object* each) { return !each->IsBelow(*_packDisplayer); });
  Object* pressed = beneath == touched.end() ? nullptr : FindHandler<PressHandler>(*beneath);
  if (!pressed) return;
  Send(*pressed, &PressHandler::OnPointerDown, tap);
  // The finger has left already: without this it would stay pressed.
  Send(*pressed, &PressHandler::OnPointerUp, tap);
}

void MatchDeckView::OnProsAndColors(const SetPlayerProfessionalsAndColor& pros) {
  _background->SetColor(PlayerOwner::ProColorOf(*this, pros));
}

void MatchDeckView::OnSetPackTrackerWidgetCommand(const SetPackTrackerWidgetCommand& command) {
  if (command.player_id != PlayerOwner::IdOf(*this)) return;
  // With 20 cards in the pack and 23 drawn, 23 % 20 = 3 are gone and 17 are left; with exactly 20
  // drawn it reads 20, not 0. An empty pack must not reach the modulo.
  const auto all = std::ssize(command.cards_in_pack);
  // Once all are drawn, the pack is shuffled anew.
  const auto left = all > 0 ? all - std::ssize(command.cards_drawn_from_pack) % all : 0;
  for (const Ref<Text>& count : _numCardsRemainingTexts) count->SetText(std::to_string(left));

  // The sorted copy is only for comparing, so a pack that arrives in another order does not cause
  // a rebuild.
  std::vector<int32_t> pack = command.cards_in_pack;
  std::ranges::sort(pack);
  // Cards come to life only in a panel that is on.
  const bool wasOpen = _packDisplayer->IsActive();
  Open();
  if (pack != _cardTemplates) {
    _cardTemplates = std::move(pack);
    InstantiateCards(command.cards_in_pack, command.cards_drawn_from_pack);
  }
  SetCardsAsPlayed(command.cards_drawn_from_pack);
  wasOpen ? Close() : _packDisplayer->SetActive(false);
}

void MatchDeckView::InstantiateCards(std::vector<int32_t> pack, const std::vector<int32_t>& drawn) {
  RecycleAllWidgets();
  _cards.clear();
  const auto& catalogue = *GetService<CardDatabaseService>();
  const auto costOf = [&](int32_t id) { return catalogue.GetRecord(id).cost; };
  std::vector<int32_t> gone;
  for (int32_t id : drawn) {
    if (TakeOne(pack, id)) gone.push_back(id);  // of the opponent's hand only the number is known
  }
  // Undrawn cards come first and drawn ones after them, each part by cost: costs 3, 1, 2 with the
  // 1 drawn give 2, 3, 1. Later draws only darken cards and do not move them, until the pack
  // itself changes.
  std::ranges::stable_sort(pack, {}, costOf);
  std::ranges::stable_sort(gone, {}, costOf);
  pack.insert(pack.end(), gone.begin(), gone.end());
  pack.resize(std::min(pack.size(), kMostPackCards));

  for (int32_t id : pack) {
    const CardDbRecord& record = catalogue.GetRecord(id);
    const bool isFriend = record.card_type == CardType::Friend;
    CardDataSubject& card = Spawn(isFriend ? _friendTemplate : _powerTemplate, _cardContainer);
    card.ParseCardData({.card_db_record = record});
    card.GetObject().GetOrAdd<CardTouchController>().SetupDefault();
    _cards.emplace_back(card);
  }
}

// Works on its own copy of the list, because each match uses up an id: with two equal cards and
// one of them drawn, only the first view goes dark. Views without a match are set back to bright.
void MatchDeckView::SetCardsAsPlayed(std::vector<int32_t> drawn) {
  for (const Ref<CardDataSubject>& card : _cards) {
    card->GetObject().Get<CardRegularView>()->ToggleDarken(TakeOne(drawn, card->CardTemplateId()));
  }
}
