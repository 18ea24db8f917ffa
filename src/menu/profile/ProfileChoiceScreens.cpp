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

void ScreenSelectPlayerCardTheme::Enabled() {
  Follow<PlayerProfileCustomizationService>(*this, &ScreenSelectPlayerCardTheme::Init);
}

void ScreenSelectPlayerCardTheme::Init() {
  const auto& themes = GetService<PlayerProfileCustomizationService>()->PlayerThemes();
  SpawnEach(_btnTemplate, _options, themes.value_or(std::vector<PlayerThemeRecord>()),
            &PlayerThemeRecord::ID, &PlayerCardThemeOption::Init);
  FitWindow();
}

void ScreenSelectPlayerTitle::Enabled() {
  Follow<PlayerProfileCustomizationService>(*this, &ScreenSelectPlayerTitle::Init);
}

void ScreenSelectPlayerTitle::Init() {
  const auto& titles = GetService<PlayerProfileCustomizationService>()->Titles();
  SpawnEach(_btnTemplate, _options, titles.value_or(std::vector<PlayerTitleRecord>()),
            &PlayerTitleRecord::title_id, &PlayerCardTitleOption::Init);
  FitWindow();
}

void ScreenSelectPlayerFavorite::Enabled() {
  Follow<ProfessionalDatabaseService, CosmeticDatabaseService, CardDatabaseService>(
      *this, &ScreenSelectPlayerFavorite::Show);
}

void ScreenSelectPlayerFavorite::Init(FavoriteType type) {
  _screenTitle->SetText(fmt::format("Select Favorite {}", EnumName(type)));
  _type = type;
  RecycleAllWidgets();
  Spawn(_btnTemplate, _options).InitClear(type);
  Show();
}

void ScreenSelectPlayerFavorite::Show() {
  if (_type == FavoriteType::Pro) {
    ListPros();
  } else if (_type == FavoriteType::Skin) {
    ListSkins();
  } else {
    ListCards();
  }
  FitWindow();
}

void ScreenSelectPlayerFavorite::ListPros() {
  const auto* service = GetService<ProfessionalDatabaseService>();
  std::vector<ProfessionalDbRecord> pros = service->Professionals();
  std::erase_if(pros, [&](const auto& pro) { return !service->IsPurchased(pro.id); });
  SpawnEach(_btnTemplate, _options, pros, &ProfessionalDbRecord::id,
            [](auto& option, const auto& pro) { option.Init(pro); });
}

void ScreenSelectPlayerFavorite::ListSkins() {
  std::vector<CosmeticPlayerInfo> skins =
      GetService<CosmeticDatabaseService>()->Cosmetics().GetOwnedCosmetics();
  const auto* cards = GetService<CardDatabaseService>();
  std::ranges::stable_sort(skins, {}, [cards](const CosmeticPlayerInfo& skin) {
    const CardDbRecord& card = cards->GetRecord(skin.Record.CardId);
    return std::tuple(-skin.Record.Rarity, ClassOrderOf(card), card.name, skin.Record.Name);
  });
  SpawnEach(
      _btnTemplate, _options, skins, [](const auto& skin) { return skin.Record.CosmeticId; },
      [](auto& option, const auto& skin) { option.Init(skin.Record); });
}

void ScreenSelectPlayerFavorite::ListCards() {
  const CardType kind = _type == FavoriteType::Friend ? CardType::Friend : CardType::Power;
  CardList cards = GetService<CardDatabaseService>()->ActivatedCards();
  std::erase_if(cards, [kind](const CardDbRecord* card) { return card->card_type != kind; });
  std::ranges::stable_sort(cards, {}, [](const CardDbRecord* card) {
    return std::tuple(ClassOrderOf(*card), card->cost, card->health, card->name);
  });
  SpawnEach(_btnTemplate, _options, cards, &CardDbRecord::card_template_id,
            [](auto& option, const CardDbRecord* card) { option.Init(*card); });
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
