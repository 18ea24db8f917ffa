#include "menu/profile/ProfileChoiceScreens.h"

#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/filters/CardGroupingControl.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "menu/profile/ProfileOptions.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(ProfileChoiceScreen);
REGISTER_COMPONENT(ScreenSelectPlayerCardTheme);
REGISTER_COMPONENT(ScreenSelectPlayerTitle);
REGISTER_COMPONENT(ScreenSelectPlayerFavorite);

namespace {
int ClassOrderOf(const CardDbRecord& card) {
  return CardGroupingControl::DesignedCardClassFunction(int32_t(card.card_class));
}
}  // namespace

void ProfileChoiceScreen::Open() {
  FitWindow();
  _screen->Open([this] { Opened(); });
}

void ProfileChoiceScreen::Close() {
  _screen->Close([this] {
    GetObject().Destroy();
    if (_actionClosed) _actionClosed();
  });
}

void ProfileChoiceScreen::FitWindow() {
  _noneYet->SetActive(!HasChoice());
  const float around = _frame->Height() - _options->GetObject().Parent()->GetRect().Height();
  _frame->SetSize(Axis::Vertical, std::min(around + _options->Height(), _greatestHeight));
}

Task ScreenSelectPlayerCardTheme::Fill() {
  const auto& themes = GetService<PlayerProfileCustomizationService>()->PlayerThemes();
  co_await Until([&themes] { return themes && !themes->empty(); });
  RecycleAllWidgets();
  for (const PlayerThemeRecord& theme : *themes) Spawn(_btnTemplate, _options).Init(theme);
  FitWindow();
}

Task ScreenSelectPlayerTitle::Fill() {
  const auto& titles = GetService<PlayerProfileCustomizationService>()->Titles();
  co_await Until([&titles] { return titles && !titles->empty(); });
  RecycleAllWidgets();
  for (const PlayerTitleRecord& title : *titles) Spawn(_btnTemplate, _options).Init(title);
  FitWindow();
}

void ScreenSelectPlayerFavorite::Init(FavoriteType type) {
  _screenTitle->SetText(fmt::format("Select Favorite {}", EnumName(type)));
  RecycleAllWidgets();
  AddOption().InitClear(type);
  if (type == FavoriteType::Pro) {
    ListPros();
  } else if (type == FavoriteType::Skin) {
    ListSkins();
  } else {
    ListCards(type);
  }
}

PlayerCardFavoriteOption& ScreenSelectPlayerFavorite::AddOption() {
  return Spawn(_btnTemplate, _options);
}

void ScreenSelectPlayerFavorite::ListPros() {
  const auto* pros = GetService<ProfessionalDatabaseService>();
  for (const ProfessionalDbRecord& pro : pros->Professionals()) {
    if (pros->IsPurchased(pro.id)) AddOption().Init(pro);
  }
}

void ScreenSelectPlayerFavorite::ListSkins() {
  std::vector<CosmeticPlayerInfo> skins =
      GetService<CosmeticDatabaseService>()->Cosmetics().GetOwnedCosmetics();
  const auto* cards = GetService<CardDatabaseService>();
  std::ranges::stable_sort(skins, {}, [cards](const CosmeticPlayerInfo& skin) {
    const CardDbRecord& card = cards->GetRecord(skin.Record.CardId);
    return std::tuple(-skin.Record.Rarity, ClassOrderOf(card), card.name, skin.Record.Name);
  });
  for (const CosmeticPlayerInfo& skin : skins) AddOption().Init(skin.Record);
}

void ScreenSelectPlayerFavorite::ListCards(FavoriteType type) {
  const CardType kind = type == FavoriteType::Friend ? CardType::Friend : CardType::Power;
  CardList cards = GetService<CardDatabaseService>()->ActivatedCards();
  std::erase_if(cards, [kind](const CardDbRecord* card) { return card->card_type != kind; });
  std::ranges::stable_sort(cards, {}, [](const CardDbRecord* card) {
    return std::tuple(ClassOrderOf(*card), card->cost, card->health, card->name);
  });
  for (const CardDbRecord* card : cards) AddOption().Init(*card);
}

void ScreenSelectPlayerFavorite::Opened() {
  const PlayerCardFavoriteOption* favorite =
      GetWidgetWhere(_btnTemplate, [](PlayerCardFavoriteOption& each) { return each.IsChosen(); });
  if (!favorite) return;
  const float depth = -favorite->GetRect().LocalPosition().y;
  const float window = _scroll->Viewport().Height();
  // One that is cut off by the window's lower edge counts as out of sight.
  if (depth + favorite->GetRect().Height() / 2 <= window) return;
  const float target = std::min(depth - _scrollMargin, _options->Height() - window);
  MoveTo(*_options, {0, target}, 0.3).Along(Axis::Vertical);
}
