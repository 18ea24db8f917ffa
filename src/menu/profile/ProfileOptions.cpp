#include "menu/profile/ProfileOptions.h"

#include "cards/character/SpineCharacter.h"
#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/cards/CardDatabaseService.h"
#include "data/player/PlayerInfoService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "menu/profile/PlayerFavoriteView.h"
#include "protocol/collection/CardCosmeticDbRecord.h"
#include "protocol/collection/ProfessionalDbRecord.h"
#include "ui/binding/ClassColors.h"

REGISTER_COMPONENT(PlayerCardThemeOption);
REGISTER_COMPONENT(PlayerCardTitleOption);
REGISTER_COMPONENT(PlayerCardFavoriteOption);

void ProfileOption::Created() {
  ListenToAny<LocalPlayerInfoUpdated>(*this, &ProfileOption::Refresh);
}

bool ProfileOption::IsChosen() const {
  return IsOn(GetService<PlayerInfoService>()->LocalPlayerInfo().Details.CustomProfile);
}

void ProfileOption::Refresh() {
  _selectedBacking->SetActive(IsChosen());
}

void PlayerCardThemeOption::Init(const PlayerThemeRecord& theme) {
  _id = theme.ID;
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_thumbnail, theme.AssetKey);
  Refresh();
}

void PlayerCardThemeOption::OnClickSelectTheme() {
  GetService<PlayerProfileCustomizationService>()->SetTheme(_id);
}

void PlayerCardTitleOption::Init(const PlayerTitleRecord& title) {
  _id = title.title_id;
  _titleText->SetText(title.title);
  Refresh();
}

void PlayerCardTitleOption::OnClickSelectTitle() {
  GetService<PlayerProfileCustomizationService>()->SetTitle(_id);
}

void PlayerCardFavoriteOption::Init(const ProfessionalDbRecord& pro) {
  Show(FavoriteType::Pro, pro.id, pro.CardClass,
       AssetLoaderExtensionMethods::GetFavoritesPortraitAssetKey(pro.Name));
}

void PlayerCardFavoriteOption::Init(const CardCosmeticDbRecord& skin) {
  const CardDbRecord& card = GetService<CardDatabaseService>()->GetRecord(skin.CardId);
  Show(FavoriteType::Skin, skin.CosmeticId, card.card_class, skin.GetSpriteAssetPath());
  const float scale =
      GetService<CardCharacterSkinRedirector>()->GetScaleFactor(card.canonical_name);
  _thumbnail->GetRect().SetScale(scale);
  _thumbnailShadow->GetRect().SetScale(scale);
}

void PlayerCardFavoriteOption::Init(const CardDbRecord& card) {
  Show(card.card_type == CardType::Friend ? FavoriteType::Friend : FavoriteType::Power,
       card.card_template_id, card.card_class, card.GetSpriteAssetPath());
}

void PlayerCardFavoriteOption::InitClear(FavoriteType type) {
  _type = type;
  _recordId = 0;
  _clearSign->SetActive(true);
  Refresh();
}

void PlayerCardFavoriteOption::Show(FavoriteType type, int32_t recordId, CardClass cardClass,
                                    const std::string& picture) {
  _type = type;
  _recordId = recordId;
  _classBacking->SetColor(ClassColor(cardClass, cardClass == CardClassEnergy));
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_thumbnail, picture);
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_thumbnailShadow, picture);
  Refresh();
}

bool PlayerCardFavoriteOption::IsOn(const PlayerCustomProfile& profile) const {
  const CustomProfileFavorites& favorites = profile.Favorites;
  switch (_type) {
    case FavoriteType::Pro:
      return favorites.Pro == _recordId;
    case FavoriteType::Skin:
      return favorites.Skin == _recordId;
    case FavoriteType::Friend:
      return favorites.Friend == _recordId;
    case FavoriteType::Power:
      return favorites.Power == _recordId;
  }
  return false;
}

void PlayerCardFavoriteOption::OnClickSelect() {
  GetService<PlayerProfileCustomizationService>()->SetFavorite(_type, _recordId);
}
