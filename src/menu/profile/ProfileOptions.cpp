/*
 * Turns theme, title and favourite records into options that the player can tap. Each Init stores
 * the record's id, draws the option and ends in Refresh, which compares that id with the local
 * player's custom profile. A tap only passes the id to the customization service; the mark moves
 * when LocalPlayerInfoUpdated runs Refresh again.
 */
#include "menu/profile/ProfileOptions.h"

#include "cards/character/SpineCharacter.h"
#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/player/PlayerInfoService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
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
  // Has to follow the assignment of _id, because IsOn compares the profile with it.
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

void PlayerCardFavoriteOption::Init(FavoriteType type, int32_t recordId) {
  // A repeated Init with the same pair loads nothing again. A new option holds Pro and -1, so even
  // Init(Pro, 0) gets past this line the first time.
  if (type == _type && recordId == _recordId) return;
  _type = type;
  _recordId = recordId;
  _clearSign->SetActive(recordId == 0);
  const auto* cards = GetService<CardDatabaseService>();
  if (recordId == 0) {
    Show(CardClassNil, "");
  } else if (type == FavoriteType::Pro) {
    const auto& pro = GetService<ProfessionalDatabaseService>()->GetRecord(recordId);
    Show(pro.CardClass, AssetLoaderExtensionMethods::GetFavoritesPortraitAssetKey(pro.Name));
  } else if (type == FavoriteType::Skin) {
    const auto skin = GetService<CosmeticDatabaseService>()->GetCosmeticById(recordId).Record;
    const CardDbRecord& card = cards->GetRecord(skin.CardId);
    // Skins are the one kind with a scale of their own; the other branches leave it at 1.
    Show(card.card_class, skin.GetSpriteAssetPath(),
         GetService<CardCharacterSkinRedirector>()->GetScaleFactor(card.canonical_name));
  } else {
    const CardDbRecord& card = cards->GetRecord(recordId);
    Show(card.card_class, card.GetSpriteAssetPath());
  }
  Refresh();
}

void PlayerCardFavoriteOption::Show(CardClass cardClass, const std::string& picture, float scale) {
  _classBacking->SetColor(ClassColor(cardClass, cardClass == CardClassEnergy));
  // The shadow is the same picture behind the thumbnail, so both need the same key and scale.
  for (const Ref<Image>& image : {_thumbnail, _thumbnailShadow}) {
    AssetLoaderExtensionMethods::ShowWhenLoaded(*image, picture);
    image->GetRect().SetScale(scale);
  }
}

bool PlayerCardFavoriteOption::IsOn(const PlayerCustomProfile& profile) const {
  // FavoriteField picks the profile's member for this kind. The option made with 0 is therefore
  // marked while that member is 0.
  return profile.Favorites.*FavoriteField(_type) == _recordId;
}

void PlayerCardFavoriteOption::OnClickSelect() {
  GetService<PlayerProfileCustomizationService>()->SetFavorite(_type, _recordId);
}
