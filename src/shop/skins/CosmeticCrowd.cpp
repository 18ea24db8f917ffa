/*
 * Shows a group of cosmetic skins in two rows, one behind the other. Show clears the old crowd,
 * drops the skins it can't display, and adds each of the others as an animated widget if there is
 * a template for that, or else as a still with a shadow. Stagger then pads the rows so that those
 * behind stand in the gaps.
 */
#include "shop/skins/CosmeticCrowd.h"

#include "cards/skins/CardCosmeticDataSubject.h"
#include "core/ServiceLocator.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/Log.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutGroup.h"

REGISTER_COMPONENT(CosmeticCrowd);

void ShowCosmeticStill(Image& image, const std::string& assetName,
                       std::function<void(const Sprite&)> onShown) {
  // Hidden until the sprite has arrived. If loading fails the image stays hidden, and onShown
  // isn't called.
  image.SetEnabled(false);
  AssetLoaderExtensionMethods::SetSpriteWithAssetKey(
      image, fmt::format("CosmeticCharacterStills[{}]", assetName),
      [assetName] { LogWarning("Failed to load cosmetic still for cosmetic skin: {}", assetName); },
      [image = Ref(image), onShown = std::move(onShown)](const Sprite& still) {
        if (!image) return;
        image->SetEnabled(true);
        if (onShown) onShown(still);
      });
}

void CosmeticCrowd::Show(const std::vector<int32_t>& cosmeticIds) {
  for (const Ref<Row>& row : _friendRows) {
    for (Object* each : row->GetObject().Children()) each->Discard();
  }
  _themedBannerFriends.clear();
  _themedBannerFriendShadows.clear();

  const auto* cosmetics = GetService<CosmeticDatabaseService>();
  std::vector<CardCosmeticDbRecord> skins;
  for (const int32_t id : cosmetics->FilterToKnownCardCosmeticIds(cosmeticIds)) {
    skins.push_back(cosmetics->GetCosmeticById(id).Record);
    // A skin without an asset name is taken out again before the rows are counted, so it leaves no
    // gap.
    if (!skins.back().AssetName.empty()) continue;
    LogError("Unable to locate cosmetic data for content id {}", id);
    skins.pop_back();
  }
  // With an odd number the extra one stands in front: 5 skins give 2 behind and 3 in front. The
  // first in the list fill the front row.
  const int behind = int(skins.size()) / 2, inFront = int(skins.size()) - behind;
  for (int place = 0; const CardCosmeticDbRecord& skin : skins) {
    if (_animatedCosmeticWidgetTemplate) {
      AddLiving(skin.CosmeticId, place < inFront, place);
    } else {
      AddStill(skin.AssetName, place < inFront);
    }
    ++place;
  }
  Stagger(inFront, behind);
}

void CosmeticCrowd::AddLiving(int32_t cosmeticId, bool inFront, int place) {
  auto& view = Instantiate(_animatedCosmeticWidgetTemplate, _friendRows[inFront ? Front : Back]);
  view.ParseData(GetService<CosmeticDatabaseService>()->GetCosmeticById(cosmeticId));
  // Each grows from nothing to the scale it has in the template. The place counts on through both
  // rows, so they land one after another, the first after one interval and those behind last.
  ScaleTo(view, view.GetRect().Scale().x, 0.3)
      .From(0.f)
      .Delay(_landingInterval * (place + 1))
      .Ease(Ease::OutBack);
}

void CosmeticCrowd::AddStill(const std::string& assetName, bool inFront) {
  Image& picture = Instantiate(_templateFriend, _friendRows[inFront ? Front : Back]);
  Image& shadow =
      Instantiate(_templateFriendShadow, _friendRows[inFront ? FrontShadows : BackShadows]);
  _themedBannerFriends.push_back(picture);
  _themedBannerFriendShadows.push_back(shadow);
  shadow.SetEnabled(false);
  ShowCosmeticStill(picture, assetName, [shadow = Ref(shadow)](const Sprite& still) {
    if (!shadow) return;
    shadow->SetSprite(still);
    shadow->SetEnabled(true);
  });
}

void CosmeticCrowd::Stagger(int inFront, int behind) {
  // As many in front as behind: each row leaves half a place free, at opposite ends.
  const bool isEven = inFront == behind;
  const float width = _friendRows[Back]->GetRect().Width();
  // With 2 in each row and a width of 500, 500 / 5 leaves 100 free, half of a 200 wide place: on
  // the left in front, on the right behind. With 3 in front of 2 and a width of 480, 480 / 8
  // leaves 60 on both sides of the row behind, and none in front. A single skin has nobody behind
  // it, and the check for 0 avoids the division.
  const float free = behind == 0 ? 0
                     : isEven    ? width / float(2 * behind + 1)
                                 : std::nearbyint(width / float(4 * behind));
  for (size_t index = 0; index < _friendRows.size(); ++index) {
    const bool isBehind = index % 2 == Back;
    _friendRows[index]->SetPadding(
        {.left = isBehind == isEven ? 0 : free, .right = isBehind ? free : 0});
  }
}

void CosmeticCrowd::Tint(Color friends, Color shadows) {
  // Reaches only the stills that the last Show added; animated widgets aren't in these lists. A
  // new crowd has to be tinted again.
  for (const Ref<Image>& picture : _themedBannerFriends) picture->SetColor(friends);
  for (const Ref<Image>& shadow : _themedBannerFriendShadows) shadow->SetColor(shadows);
}
