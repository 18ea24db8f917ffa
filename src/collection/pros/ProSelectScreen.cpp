/*
 * Lets the player page through the pros, choose one for a deck and swap its superpowers.
 * `Initialize` takes a copy of the deck, `ShowPros` builds a page per pro, and `ChangePro`
 * publishes the pro of one page to the whole screen, with superpowers, stats and lighting.
 * `OnSelect` and `ReplaceSuperpowerInDeck` alter `_editDeck`, hand it to `_onChoice` and refresh
 * the marks through `MarkEquipped`. Pages are matched to pros by index, so they must keep the
 * order of `Professionals()`.
 */
#include "collection/pros/ProSelectScreen.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardExpandedView.h"
#include "cards/card/CardTouchController.h"
#include "collection/builder/DeckSwapCardScreen.h"
#include "collection/pros/CardSubjectGroup.h"
#include "collection/pros/ProFigure.h"
#include "core/ServiceLocator.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/decks/CardStatsCalculator.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/PageScrollView.h"
#include "ui/binding/LookElements.h"
#include "ui/kit/animation/TurnPage.h"
#include "ui/screens/FadesAway.h"

REGISTER_COMPONENT(ProSelectScreen);

namespace {
constexpr size_t kSuperpowersInDeck = 3;
constexpr Color kLockedProShade{0.07f, 0.07f, 0.07f, 0.77f};

std::vector<int32_t> FirstSuperpowersOf(const ProfessionalDbRecord& pro) {
  std::vector<int32_t> ids = pro.superpower_card_templates;
  // The smaller size is taken because `resize` would pad a short list with zeros: 5 superpowers
  // become 3, but 2 stay 2.
  ids.resize(std::min(ids.size(), kSuperpowersInDeck));
  return ids;
}
}  // namespace

void ProSelectScreen::Initialize(const DeckModel& deck, OnChoice onChoice) {
  _editDeck = deck;
  // 0 stands for no pro, so `ChangePro` turns no page for the first one it shows.
  _currentPro = 0;
  _onChoice = std::move(onChoice);
  // Without pages, `ShowPros` builds them anew and goes to this deck's pro instead of staying
  // where the former visit ended.
  _scrollSnap->DestroyPages();
  GetObject().SetActive(true);
  ShowPros();
}

void ProSelectScreen::Enabled() {
  Follow<ProfessionalDatabaseService, CardDatabaseService, MilestoneService>(
      *this, &ProSelectScreen::ShowPros);
  Follow<DeckDatabaseService>(*this, &ProSelectScreen::ShowLatest);
}

void ProSelectScreen::ShowPros() {
  const auto& pros = GetService<ProfessionalDatabaseService>()->Professionals();
  // As many as before keep their pages, and the player the one that he looks at.
  const bool areNew = _scrollSnap->PageCount() != int(pros.size());
  if (areNew) _scrollSnap->DestroyPages();
  for (int i = 0; i < int(pros.size()); ++i) {
    if (areNew) _scrollSnap->AddPage(Instantiate(_pageTemplate, *this).GetObject());
    ParseProOnStage(Page(i), pros[size_t(i)], "ProImage");
  }
  if (pros.empty()) return;
  if (!areNew) return ChangePro(_scrollSnap->CurrentPage());
  // A deck without a pro begins with the first of all.
  const auto decks = std::ranges::find(pros, _editDeck.ProfessionalId, &ProfessionalDbRecord::id);
  _scrollSnap->GoToPage(decks == pros.end() ? 0 : int(decks - pros.begin()));
  _scrollSnap->EndChange();
}

DataSubject& ProSelectScreen::Page(int index) const {
  return *_scrollSnap->Page(index).Get<DataSubject>();
}

void ProSelectScreen::Close() {
  FadesAway::Begin(GetObject());
}

void ProSelectScreen::ShowLatest() {
  const DeckModel now =
      GetService<DeckDatabaseService>()->GetDeck(_editDeck.DeckType, _editDeck.Id);
  // A deck that isn't found has the `Id` 0 and leaves the edited copy as it is; without pages
  // there is nothing to mark.
  if (now.Id == 0 || _scrollSnap->PageCount() == 0) return;
  _editDeck = now;
  MarkEquipped();
}

void ProSelectScreen::ChangePro(int pageIndex) {
  const auto* pros = GetService<ProfessionalDatabaseService>();
  DataSubject& page = Page(pageIndex);
  DataSubject& screen = *_screenSubject;
  const int32_t before = std::exchange(_currentPro, pros->Professionals().at(size_t(pageIndex)).id);
  if (before != 0 && before != _currentPro) {
    // The side on which the new page lies gives the direction: 1 if it is to the right of the
    // screen's own position, otherwise -1.
    const float way = page.GetRect().WorldPosition().x - GetRect().WorldPosition().x;
    TurnPage(*_about, way > 0 ? 1 : -1);
  }
  const bool isPurchased = pros->IsPurchased(_currentPro);

  // Copied first, so that the values set below overrule those of the page.
  screen.CopyData(&page);
  screen.Set(BoolDataElement(pageIndex == 0), "SelectedFirstItem");
  screen.Set(BoolDataElement(pageIndex + 1 == _scrollSnap->PageCount()), "SelectedLastItem");
  screen.Set(BoolDataElement(isPurchased), "Unlocked");
  screen.Set(ColorDataElement({1, 1, 1, isPurchased ? 1.f : 0.f}), "SpotlightColor");
  const int level = GetService<MilestoneService>()->GetLevelForProUnlock(_currentPro);
  // A level of 0 counts as none: a locked pro with level 12 has an unlock level, one with 0
  // hasn't.
  screen.Set(BoolDataElement(!isPurchased && level > 0), "HasUnlockLevel");
  if (!isPurchased) {
    screen.Set(IntDataElement(level), "UnlockLevel");
    screen.Set(ColorDataElement({0.22f, 0.22f, 0.22f, 1}), "ColorA");
  }
  ShowSuperpowers();
  LightPages(pageIndex, isPurchased);
  page.GetObject().SetSiblingIndex(-1);
}

void ProSelectScreen::ShowSuperpowers() {
  const auto& pro = GetService<ProfessionalDatabaseService>()->GetRecord(_currentPro);
  _superpowers->InitializeSuperpowers(pro.superpower_card_templates);
  for (CardDataSubject* card : _superpowers->GetCards()) {
    // Assigned, not added, so a card that is filled again still has a single handler.
    card->Get<CardTouchController>()->OnShortPress = [this, card] { Inspect(*card); };
  }
  MarkEquipped();
  // For the deck's own pro, `MarkEquipped` has just set the stats from the chosen superpowers;
  // another pro is judged by his first three.
  if (!ShowsDecksPro()) SetProStats(FirstSuperpowersOf(pro));
}

void ProSelectScreen::MarkEquipped() {
  _screenSubject->Set(BoolDataElement(ShowsDecksPro()), "Selected");
  for (CardDataSubject* card : _superpowers->GetCards()) {
    const int32_t id = card->CardTemplateId();
    // The button needs all three: the pro is the deck's, the card is unlocked, and there is
    // something to swap it with.
    const bool canSwap = ShowsDecksPro() && card->Get<BoolDataElement>("Unlocked")->Value() &&
                         !SwapCandidates(id).empty();
    card->Set(BoolDataElement(IsEquipped(id)), "Equipped");
    card->Set(BoolDataElement(canSwap), "ShowEquipButton");
  }
  if (!ShowsDecksPro()) return;
  _superpowers->ReSort();
  SetProStats(_editDeck.ChosenSuperpowers());
}

void ProSelectScreen::Inspect(CardDataSubject& superpower) {
  auto& controller = *superpower.Get<CardExpandedViewController>();
  CardExpandedView& view = controller.ShowExpandedView(CardExpandedView::kSortingLayer, 0, true);
  // The id is copied into the handler, but the controller is held by reference and has to outlive
  // the button.
  view.Find<Button>()->clicked.Add(this, [this, &controller, id = superpower.CardTemplateId()] {
    OnOpenSuperpowerSwap(id);
    controller.HideExpandedView();
  });
}

void ProSelectScreen::LightPages(int pageIndex, bool isPurchased) {
  const auto& pros = *GetService<ProfessionalDatabaseService>();
  const Color stage = pros.GetRecord(_currentPro).GetColor(true, true);
  constexpr float rest = 0.67f;
  const Color dim = isPurchased
                        ? Color{stage.r * rest, stage.g * rest, stage.b * rest, stage.a * rest}
                        : Color{0.28f, 0.28f, 0.28f, 0.77f};
  for (int index = 0; index < _scrollSnap->PageCount(); ++index) {
    DataSubject& page = Page(index);
    const bool isCurrent = index == pageIndex;
    // The order of the cases matters: a locked pro gets the dark shade even on the current page,
    // an owned one there is almost uncovered, and the rest are dimmed.
    const Color shade = !pros.IsPurchased(pros.Professionals()[size_t(index)].id) ? kLockedProShade
                        : isCurrent ? Color{1, 1, 1, 0.01f}
                                    : dim;
    const float scale = isCurrent ? 1 : 0.8f;
    page.Set(ColorDataElement(shade), "Overlay");
    page.Set(Vector3DataElement({scale, scale, 1}), "Scale");
  }
}

void ProSelectScreen::SetProStats(std::span<const int32_t> cardIds) {
  using namespace CardStatsCalculator;
  const CardList cards = GetService<CardDatabaseService>()->GetRecords(cardIds);
  for (const auto& [tag, rating] :
       {std::pair("StatsDmg", &GetDamageRating), std::pair("StatsDraw", &GetDrawRating),
        std::pair("StatsHp", &GetCollectionRating), std::pair("StatsWtf", &GetWtfRating)}) {
    // Scaled to hundredths, with the fraction cut off: a rating of 0.678 becomes 67 of 100.
    _screenSubject->Set(ProgressDataElement(int(rating(cards, RATING_MAX) * 100), 100), tag);
  }
}

void ProSelectScreen::OnSelect() {
  const auto& pros = *GetService<ProfessionalDatabaseService>();
  // A pro who is unknown or not owned leaves the deck untouched.
  if (!pros.HasRecord(_currentPro) || !pros.IsPurchased(_currentPro)) return;
  _editDeck.ProfessionalId = _currentPro;
  _editDeck.SuperpowerIds = FirstSuperpowersOf(pros.GetRecord(_currentPro));
  _onChoice(_editDeck);
  MarkEquipped();
  Page(_scrollSnap->CurrentPage()).Get<Animator>()->Trigger("Chosen");
}

bool ProSelectScreen::IsEquipped(int32_t superpowerId) const {
  return std::ranges::count(_editDeck.ChosenSuperpowers(), superpowerId) > 0;
}

// For a superpower in the deck, these are the owned ones of its pro that aren't in it; for
// another, those in the deck that could leave. With 1, 2 and 3 in the deck and 4 but not 5 owned,
// 2 can give way to 4, and 4 can replace 1, 2 or 3, if they are alike in `is_legendary`.
std::vector<int32_t> ProSelectScreen::SwapCandidates(int32_t superpowerId) const {
  const auto& cards = *GetService<CardDatabaseService>();
  std::vector<int32_t> candidates = _editDeck.ChosenSuperpowers();
  if (IsEquipped(superpowerId)) {
    const auto& pro = GetService<ProfessionalDatabaseService>()->GetOwningPro(superpowerId);
    candidates = pro.superpower_card_templates;
    std::erase_if(candidates, [&](int32_t id) {
      return IsEquipped(id) || !cards.IsCardPurchased(uint32_t(id));
    });
  }
  // Gold is exchanged for gold alone, so a swap doesn't change how many the deck has.
  std::erase_if(candidates, [&](int32_t id) {
    return cards.GetRecord(id).is_legendary != cards.GetRecord(superpowerId).is_legendary;
  });
  return candidates;
}

void ProSelectScreen::OnOpenSuperpowerSwap(int32_t superpowerId) {
  const bool isGold = GetService<CardDatabaseService>()->GetRecord(superpowerId).is_legendary;
  const bool leaves = IsEquipped(superpowerId);
  // If the tapped card leaves the deck, the picked one enters it, otherwise the reverse. The `Ref`
  // is checked because this screen can be gone by the time of the pick.
  const auto onPick = [screen = Ref(*this), leaves](int32_t picked, int32_t tapped) {
    if (screen) screen->ReplaceSuperpowerInDeck(leaves ? tapped : picked, leaves ? picked : tapped);
  };
  const char* question = isGold   ? "Replace Gold Superpower?"
                         : leaves ? "Replace Silver Superpower?"
                                  : "Which Silver Superpower do you want to replace?";
  GetService<ScreenManager>()->Get<DeckSwapCardScreen>(
      [=, candidates = SwapCandidates(superpowerId)](DeckSwapCardScreen& swap) {
        swap.Initialize(candidates, superpowerId, onPick, question);
        swap.Open();
      });
}

void ProSelectScreen::ReplaceSuperpowerInDeck(int32_t cardToReplace, int32_t replacement) {
  // Checked again at the pick, as the deck may have changed while the swap screen was open; it
  // also keeps a superpower from entering twice.
  if (!IsEquipped(cardToReplace) || IsEquipped(replacement)) return;
  std::erase(*_editDeck.SuperpowerIds, cardToReplace);
  // The newcomer goes to the end: {1, 2, 3} with 2 replaced by 4 becomes {1, 3, 4}.
  _editDeck.SuperpowerIds->push_back(replacement);
  _onChoice(_editDeck);
  MarkEquipped();
}
