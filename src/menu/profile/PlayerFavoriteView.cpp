/*
 * Draws one favourite from an id, a database record or a published value. Each way in ends in
 * Draw, which remembers the id and type that the next call by id is compared with. The observer
 * passes its value and tag on to the tile on the same object.
 */
#include "menu/profile/PlayerFavoriteView.h"

#include "core/ServiceLocator.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/ColorPalette.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(PlayerFavoriteView);
REGISTER_COMPONENT(ProfileFavoriteDataObserver);

namespace {
// The order must match the values of FavoriteType: Draw takes the name at the type's value, and
// Init turns a found position back into a type. "Friend" is found at 2 and becomes
// FavoriteType(2).
constexpr std::string_view kFavoriteTypeNames[] = {"Pro", "Skin", "Friend", "Power"};
}

void PlayerFavoriteView::Init(const ProfessionalDbRecord& record) {
  Draw(FavoriteType::Pro, record.id, record.CardClass, record.DisplayName,
       AssetLoaderExtensionMethods::GetFavoritesPortraitAssetKey(record.Name));
}

void PlayerFavoriteView::Init(const CardCosmeticDbRecord& record) {
  Draw(FavoriteType::Skin, record.CosmeticId,
       GetService<CardDatabaseService>()->GetRecord(record.CardId).card_class, record.Name,
       record.GetSpriteAssetPath());
}

void PlayerFavoriteView::Init(const CardDbRecord& record, FavoriteType favoriteType) {
  Draw(favoriteType, record.card_template_id, record.card_class, record.name,
       record.GetSpriteAssetPath());
}

void PlayerFavoriteView::Init(int32_t recordId, FavoriteType type) {
  // Only calls by id stop here. The overloads that take a record go straight to Draw and always
  // draw.
  if (recordId == _recordId && type == _type) return;
  switch (type) {
    case FavoriteType::Pro:
      return Init(GetService<ProfessionalDatabaseService>()->GetRecord(recordId));
    case FavoriteType::Skin:
      return Init(GetService<CosmeticDatabaseService>()->GetCosmeticById(recordId).Record);
    case FavoriteType::Friend:
    case FavoriteType::Power:
      return Init(GetService<CardDatabaseService>()->GetRecord(recordId), type);
  }
  // Reached only by a value outside the four types, since each case returns.
  LogError("PlayerFavoriteView init with unsupported type - {}", int(type));
}

void PlayerFavoriteView::Init(int32_t recordId, std::string_view typeString) {
  const auto* found = std::ranges::find(kFavoriteTypeNames, typeString);
  if (found == std::end(kFavoriteTypeNames)) {
    return LogError("Unable to init PlayerFavoriteView with given type tag - {}", typeString);
  }
  Init(recordId, FavoriteType(found - kFavoriteTypeNames));
}

void PlayerFavoriteView::Draw(FavoriteType type, int32_t recordId, CardClass cardClass,
                              const std::string& name, const std::string& pictureKey) {
  _type = type;
  _recordId = recordId;
  _typeText->SetText(kFavoriteTypeNames[size_t(type)]);
  _nameText->SetText(name.empty() ? "None" : name);
  _classBacking->SetColor(
      cardClass == CardClassNil ? _emptyColor : ColorPalette::GetColorFromCardClass(cardClass));
  // An empty name is the sign for no favourite: it brings "None" and the plus, and no picture is
  // asked for.
  _plusIcon->SetActive(name.empty());
  // Off until the new picture is there, so that the former one isn't seen beside the new name. If
  // loading fails, it stays off.
  _image->SetEnabled(false);
  if (name.empty()) return _picture.Forget();
  _picture.Show(*this, *_image, pictureKey, [this](bool shown) { _image->SetEnabled(shown); });
}

void ProfileFavoriteDataObserver::UpdateState() {
  if (auto* tile = Get<PlayerFavoriteView>()) tile->Init(TypedData()->Value(), _dataTag);
}
