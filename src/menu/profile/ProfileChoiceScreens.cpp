/*
 * Lists what the player can choose for his theme, title or favourites. Each screen gathers its
 * choices and hands them to List, which stores how a cell is filled and then lets ShowOptions
 * build the cells and fit the window's height. The screens do this again when a service they
 * follow changes. The favourites screen also keeps the listed ids in _ids, whose order is that of
 * the cells, so that Opened can find the favourite's place and scroll to it.
 */
#include "menu/profile/ProfileChoiceScreens.h"

#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/filters/CardGroupingControl.h"
#include "data/player/PlayerInfoService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/EnumName.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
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
  _screen->Open([this] { Opened(); });
}

void ProfileChoiceScreen::Close() {
  _screen->Close([this] {
    GetObject().Destroy();
    if (_actionClosed) _actionClosed();
  });
}

void ProfileChoiceScreen::ShowOptions(int count) {
  // Wrapped in InPlace so that filling the list again keeps the place the player has scrolled to.
  _scroll->InPlace([this, count] {
    _scroll->Show(count,
                  [this](Rect& content) -> Component& { return Spawn(_btnTemplate, content); });
  });
  _noneYet->SetActive(count == 0);
  // What the frame needs besides the list. With a frame of 600 and a viewport of 400 that is 200,
  // so options 1000 high give a frame of 1200; beyond _greatestHeight it stops growing and the
  // list scrolls.
  const float around = _frame->Height() - _scroll->Viewport().Height();
  _frame->SetSize(Axis::Vertical, std::min(around + _scroll->Content()->Height(), _greatestHeight));
}

void ScreenSelectPlayerCardTheme::Enabled() {
  Follow<PlayerProfileCustomizationService>(*this, &ScreenSelectPlayerCardTheme::Init);
}

void ScreenSelectPlayerCardTheme::Init() {
  const auto& themes = GetService<PlayerProfileCustomizationService>()->PlayerThemes();
  // Themes that aren't there yet count as an empty list, and Init runs again when the service
  // changes.
  List<PlayerCardThemeOption>(themes.value_or(std::vector<PlayerThemeRecord>()),
                              &PlayerCardThemeOption::Init);
}

void ScreenSelectPlayerTitle::Enabled() {
  Follow<PlayerProfileCustomizationService>(*this, &ScreenSelectPlayerTitle::Init);
}

void ScreenSelectPlayerTitle::Init() {
  const auto& titles = GetService<PlayerProfileCustomizationService>()->Titles();
  List<PlayerCardTitleOption>(titles.value_or(std::vector<PlayerTitleRecord>()),
                              &PlayerCardTitleOption::Init);
}

void ScreenSelectPlayerFavorite::Enabled() {
  Follow<ProfessionalDatabaseService, CosmeticDatabaseService, CardDatabaseService>(
      *this, &ScreenSelectPlayerFavorite::Show);
}

void ScreenSelectPlayerFavorite::Init(FavoriteType type) {
  _screenTitle->SetText(fmt::format("Select Favorite {}", EnumName(type)));
  _type = type;
  Show();
}

void ScreenSelectPlayerFavorite::Show() {
  // Starts afresh with "none", so its cell is always the first and drawing again doubles nothing.
  _ids = {0};
  if (_type == FavoriteType::Pro) {
    ListPros();
  } else if (_type == FavoriteType::Skin) {
    ListSkins();
  } else {
    ListCards();
  }
  List<PlayerCardFavoriteOption>(_ids, [type = _type](PlayerCardFavoriteOption& option,
                                                      int32_t id) { option.Init(type, id); });
  // Must follow List: ShowOptions judges by a count of 0, which "none" rules out here. One entry
  // means that the player owns nothing of this kind.
  _noneYet->SetActive(_ids.size() == 1);
}

void ScreenSelectPlayerFavorite::ListPros() {
  const auto* service = GetService<ProfessionalDatabaseService>();
  for (const ProfessionalDbRecord& pro : service->Professionals()) {
    if (service->IsPurchased(pro.id)) _ids.push_back(pro.id);
  }
}

void ScreenSelectPlayerFavorite::ListSkins() {
  std::vector<CosmeticPlayerInfo> skins =
      GetService<CosmeticDatabaseService>()->Cosmetics().GetOwnedCosmetics();
  const auto* cards = GetService<CardDatabaseService>();
  std::ranges::stable_sort(skins, {}, [cards](const CosmeticPlayerInfo& skin) {
    const CardDbRecord& card = cards->GetRecord(skin.Record.CardId);
    // The minus puts the highest rarity first. Equal ones go by class, then by the card's name,
    // then by the skin's own.
    return std::tuple(-skin.Record.Rarity, ClassOrderOf(card), card.name, skin.Record.Name);
  });
  for (const CosmeticPlayerInfo& skin : skins) _ids.push_back(skin.Record.CosmeticId);
}

void ScreenSelectPlayerFavorite::ListCards() {
  // Show comes here for friends and powers only, so whatever isn't Friend means Power.
  const CardType kind = _type == FavoriteType::Friend ? CardType::Friend : CardType::Power;
  CardList cards = GetService<CardDatabaseService>()->ActivatedCards();
  // Works on a local list of pointers, so the service's cards stay as they are.
  std::erase_if(cards, [kind](const CardDbRecord* card) { return card->card_type != kind; });
  std::ranges::stable_sort(cards, {}, [](const CardDbRecord* card) {
    return std::tuple(ClassOrderOf(*card), card->cost, card->health, card->name);
  });
  for (const CardDbRecord* card : cards) _ids.push_back(card->card_template_id);
}

void ScreenSelectPlayerFavorite::Opened() {
  const auto& profile = GetService<PlayerInfoService>()->LocalPlayerInfo().Details.CustomProfile;
  // The position in _ids is also the cell's index. "None" is found too, as the first cell, when
  // the player has no favourite.
  const auto favorite = std::ranges::find(_ids, profile.Favorites.*FavoriteField(_type));
  if (favorite == _ids.end()) return;
  const float half = _scroll->CellSize().y / 2;
  // The favourite's middle, measured down from the top of the options; positions further down have
  // a lower y. With cells 100 high and a y of -900 it is 50 + 900 = 950.
  const float depth = half - _scroll->GetGridPos(int(favorite - _ids.begin())).y;
  const float window = _scroll->Viewport().Height();
  // One that is cut off by the window's lower edge counts as out of sight.
  if (depth + half <= window) return;
  Rect& options = *_scroll->Content();
  // Brings the middle to _scrollMargin below the window's upper edge, but not past the end of the
  // list. For a depth of 950, a margin of 55, a window of 800 and options 1200 high, it is the
  // lesser of 895 and 400, so 400.
  MoveTo(options, {0, std::min(depth - _scrollMargin, options.Height() - window)}, 0.3)
      .Along(Axis::Vertical);
}
