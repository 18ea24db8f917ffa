// Whether what stands on the screen is what the services have. Views follow them within the same
// call, so this holds at any moment.

#include "tests/harness/verbs/Truth.h"

#include "cards/card/CardDataSubject.h"
#include "cards/skins/CardCosmeticDataSubject.h"
#include "collection/builder/DeckBuilder.h"
#include "collection/decks/Deck.h"
#include "collection/decks/ShowCardsScreen.h"
#include "collection/details/CardDetailsLevel.h"
#include "collection/pros/ProSelectScreen.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckDatabaseService.h"
#include "engine/reflect/Json.h"
#include "engine/scene/World.h"
#include "progression/rewards/RevealWidgets.h"
#include "shop/currency/WidgetCurrency.h"
#include "tests/harness/Flow.h"
#include "tests/harness/Sight.h"
#include "ui/binding/CardElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/scrolling/SmartRenderer.h"
#include "ui/screens/OverlayScreen.h"

namespace harness {
namespace {
std::string Differ(const Component& view, const std::string& shown, const std::string& real) {
  return shown == real ? ""
                       : fmt::format("{} shows {}, not {}", PathOf(view.GetObject()), shown, real);
}

std::string OldCard(Phone& phone, const CardDataSubject& view) {
  const auto own = view.Get<PlayerCardDataElement>();
  // Those on the board, and prizes, show a moment.
  if (!own || own->TutorialSimulation() || view.MatchController() || view.FindAbove<RevealWidget>())
    return "";
  return Differ(view, ToJson(own->PlayerCardData()),
                ToJson(phone.Service<CardDatabaseService>().GetPlayerCardData(
                    uint32_t(view.CardTemplateId()))));
}

/// What a screen says of a card, as one that offers its next level.
std::string OldSubject(Phone& phone, const DataSubject& view) {
  const auto own = view.Get<PlayerCardDataElement>();
  const auto* screen = view.Get<OverlayScreen>();
  // On the way in it can't be answered, and may only wait for its end.
  if (!own || own->TutorialSimulation() || !screen || screen->IsOpening() || screen->IsClosing())
    return "";
  const PlayerCardData& shown = own->PlayerCardData();
  return Differ(view, ToJson(shown),
                ToJson(phone.Service<CardDatabaseService>().GetPlayerCardData(shown.CardId)));
}

/// A list keeps the cells that it has no entry for far outside, as they are.
bool IsParked(const Component& view) {
  const auto* cell = view.FindAbove<SmartRenderer>();
  return cell && std::abs(cell->GetRect().AnchoredPosition().x) > 5000;
}

/// Other people's decks are in no service.
std::string OldDeck(Phone& phone, const Component& view, DeckModel shown) {
  if (IsParked(view)) return "";
  const auto* builder = view.FindAbove<DeckBuilder>();
  DeckModel real = builder ? builder->getEditableDeck()
                           : phone.Service<DeckDatabaseService>().GetDeck(shown.DeckType, shown.Id);
  if (real.Id == 0 || !real.Equals(shown)) return "";
  for (DeckModel* deck : {&shown, &real}) std::ranges::sort(deck->CardIds);
  return Differ(view, ToJson(shown), ToJson(real));
}

/// The builder also keeps what couldn't be saved.
std::string OldPro(Phone& phone, const ProSelectScreen& page) {
  const DeckModel& shown = page.EditedDeck();
  if (shown.Id == 0) return "";  // opened to look at the pros
  const auto facts = [](const DeckModel& deck) {
    return fmt::format("pro {} with {}", deck.ProfessionalId,
                       fmt::join(deck.ChosenSuperpowers(), ", "));
  };
  const auto* builder = phone.GetWorld().Find<DeckBuilder>();
  if (builder && facts(builder->getEditableDeck()) == facts(shown)) return "";
  return Differ(page, facts(shown),
                facts(phone.Service<DeckDatabaseService>().GetDeck(shown.DeckType, shown.Id)));
}

/// A deck's card wears the deck's skin, or else the one that it wears everywhere.
std::string OldDetails(Phone& phone, const CardDetailsLevel& details) {
  const auto* builder = phone.GetWorld().Find<DeckBuilder>();
  if (!builder || !builder->IsActiveAndEnabled() || !details.Get<CardDetailsDeckBuilder>())
    return "";
  const int32_t card = details.CardDataSubject()->CardTemplateId();
  const DeckCosmetic skin = builder->getEditableDeck().GetDeckCosmetic(card);
  const auto& skins = phone.Service<CosmeticDatabaseService>();
  const int32_t worn = skin.IsValid()
                           ? skin.CosmeticId
                           : skins.GetGloballyEquippedCosmeticForCard(card).Record.CosmeticId;
  const int32_t shown =
      details.CardDataSubject()->Get<CardDataElement>()->CardData().Cosmetic.CosmeticId;
  return Differ(details, fmt::format("skin {}", shown), fmt::format("skin {}", worn));
}

std::string OldSkin(Phone& phone, const CardCosmeticDataSubject& view) {
  const auto& skins = phone.Service<CosmeticDatabaseService>();
  const auto locked = view.Get<BoolDataElement>("Locked");
  if (!locked || !skins.HasCosmeticWithId(view.CosmeticID())) return "";
  return Differ(view, locked->Value() ? "a lock" : "a skin",
                skins.GetCosmeticById(view.CosmeticID()).IsUnlocked ? "a skin" : "a lock");
}

std::string OldBalance(Phone& phone, const WidgetCurrency& view) {
  if (!view.IsActiveAndEnabled() || !view.IsDone() ||
      !CurrencyService::HasBalance(view.CurrencyType()))
    return "";
  const auto& currencies = phone.Service<CurrencyService>();
  const int32_t balance = currencies.GetCurrencyBalance(view.CurrencyType());
  // Some are only asked for when they are about to be shown.
  if (balance == CurrencyService::kNotKnown) return "";
  return Differ(view, std::to_string(view.Shown()),
                std::to_string(balance - currencies.Unseen(view.CurrencyType())));
}

const Verb viewsAreTrue("views are true", "",
                        "no view shows an older card, deck, skin or balance than its service has",
                        [](Flow& flow, Step&) {
                          const std::string old = OldView(flow.GetPhone());
                          if (!old.empty()) flow.GetGame().Fail(old);
                        });
}  // namespace

std::string OldView(Phone& phone) {
  const World& world = phone.GetWorld();
  std::string old;
  const auto note = [&](std::string found) {
    if (old.empty()) old = std::move(found);
  };
  for (const auto* view : world.FindAll<CardDataSubject>()) note(OldCard(phone, *view));
  for (const auto* view : world.FindAll<DataSubject>()) note(OldSubject(phone, *view));
  for (const auto* view : world.FindAll<Deck>()) note(OldDeck(phone, *view, view->GetDeckData()));
  for (const auto* view : world.FindAll<ShowCardsScreen>())
    note(OldDeck(phone, *view, view->ShownDeck()));
  for (const auto* view : world.FindAll<CardCosmeticDataSubject>()) note(OldSkin(phone, *view));
  for (const auto* view : world.FindAll<ProSelectScreen>()) note(OldPro(phone, *view));
  for (const auto* view : world.FindAll<CardDetailsLevel>()) note(OldDetails(phone, *view));
  for (const auto* view : world.FindAll<WidgetCurrency>()) note(OldBalance(phone, *view));
  return old;
}
}  // namespace harness
