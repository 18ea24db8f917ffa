/*
 * Fills a tile with one skin and keeps its looks. NetworkInjectData is the way in: it clears the
 * former skin's effects, picture and ticks, shows the character or the still, and raises an event
 * at the end. ToggleLockAssets and GrayOut write some of the same tints, so the last call wins.
 * Effects can arrive after the tile has moved on to another skin, which the _fills counter
 * detects. The bar of pieces is optional and has to be built again after each new skin.
 */
#include "cards/skins/WidgetCosmetic.h"

#include "cards/CardViewBoard.h"
#include "cards/character/SpineCharacter.h"
#include "cards/skins/CardCosmeticDataSubject.h"
#include "cards/skins/CosmeticPackOpeningFragment.h"
#include "core/StringExtensions.h"
#include "core/audio/AudioManagerService.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "engine/draw/text/Look.h"
#include "engine/motion/Particles.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/kit/effects/EffectSlot.h"
#include "ui/text/TextAutoStyler.h"

REGISTER_COMPONENT(WidgetCosmetic);
REGISTER_COMPONENT(CosmeticHighlightFX);
REGISTER_COMPONENT(CosmeticWidgetLayoutWrapper);

namespace {
constexpr const char* kUnlockedEffect = "VFX/FX_CosmeticUnlocked";
constexpr const char* kUnlockedSound = "Shop/Unlock Friend Cosmetic";
constexpr float kLockedGrey = 0.3f;
constexpr Vec2 kStillShadowOffset{30, 10};

Color Grey(float value) {
  return {value, value, value, 1};
}

// The native size comes from the sprite, so the sprite has to be set before. With both anchors at
// (0.5, 0), the offset counts from the middle of the parent's lower edge.
void StandOnLowerEdge(Image& image, Vec2 offset) {
  image.SetNativeSize();
  image.GetRect().SetAnchors({0.5f, 0}, {0.5f, 0});
  image.GetRect().SetAnchoredPosition(offset);
}
}  // namespace

void WidgetCosmetic::Created() {
  Listen(&WidgetCosmetic::OnPurchased);
}

CardViewBoard& WidgetCosmetic::CardBoardView() const {
  return *_cardBoardView;
}

void WidgetCosmetic::NetworkInjectData(const CosmeticPlayerInfo& data, bool showName,
                                       bool initializeCharacterView) {
  // This raises _fills, so an effect still loading for the former skin is dropped when it arrives.
  ClearParticles();
  _still.Forget();
  _cosmetic = data;
  const CardCosmeticDbRecord& skin = _cosmetic.Record;
  const bool isEmpty = skin.CosmeticId == 0 && skin.CardId == 0;
  GetObject().SetActive(!isEmpty);
  // The listeners aren't called for an empty tile.
  if (isEmpty) return;

  const CardDbRecord& card = GetService<CardDatabaseService>()->GetRecord(skin.CardId);
  if (String_Extensions::Trim(skin.Name).empty()) {
    _nameText->SetText(card.name);
  } else {
    TruncateName(skin.Name, card.name, card.canonical_name);
  }
  showName ? ShowName() : HideName();
  ShowRarity();
  // Hidden until ShowStill has its picture, so that a used tile doesn't show the former skin's
  // still meanwhile, or after a failed load.
  _fallbackCardImg->GetObject().Parent()->SetActive(false);
  _cardBoardView->GetObject().SetActive(initializeCharacterView);
  initializeCharacterView ? ShowCharacter(card) : ShowStill(card);
  // Kept so that OnPurchased can fill the tile again in the same way.
  _showingName = showName;
  _usingCharacterView = initializeCharacterView;
  ToggleLockAssets(!_cosmetic.IsUnlocked);
  RemoveTicks();
  // Comes last, so that a listener finds the tile complete and its own changes aren't overwritten.
  _onReceivedData.Raise();
}

void WidgetCosmetic::TruncateName(const std::string& inCosmeticName, const std::string& inCardName,
                                  const std::string& inCardCanonicalName) {
  using namespace String_Extensions;
  if (inCosmeticName.empty()) return;
  // Both forms of the card's name are cut, the canonical one from what the first cut left. "Ice
  // Fox" on the card "Fox" leaves "Ice".
  _nameText->SetText(
      Trim(RemoveAll(Trim(RemoveAll(inCosmeticName, inCardName)), inCardCanonicalName)));
}

void WidgetCosmetic::ShowRarity() {
  const int32_t rarity = _cosmetic.Record.Rarity;
  // A negative value is cast to a huge one and fails here too. The platform then keeps its former
  // sprite.
  if (size_t(rarity) >= _rarityGraphics.size()) {
    return LogError("Rarity index out of bounds for sprite lookup! {}", rarity);
  }
  _rarityImage->SetSprite(_rarityGraphics[size_t(rarity)]);
}

void WidgetCosmetic::ShowCharacter(const CardDbRecord& card) {
  _cardBoardView->UpdateUI({.card_db_record = card, .Cosmetic = _cosmetic.Record});
  _cardBoardView->WhenReady([view = _cardBoardView] { view->AnimateSpawn(0); });
}

void WidgetCosmetic::ShowStill(const CardDbRecord& card) {
  const std::string& name =
      _cosmetic.Record.AssetName.empty() ? card.canonical_name : _cosmetic.Record.AssetName;
  const float scale =
      GetService<CardCharacterSkinRedirector>()->GetScaleFactor(card.canonical_name);
  // The callback holds copies of name and scale, as the picture can arrive after this method has
  // returned. The name serves only the warning; the picture's key comes from StillKeyOf.
  _still.Show(*this, *_fallbackCardImg, StillKeyOf(_cosmetic.Record, card), [=, this](bool shown) {
    if (!shown) return LogWarning("Failed to load cosmetic still for cosmetic skin: {}", name);
    _fallbackImgShadow->SetSprite(_fallbackCardImg->GetSprite());
    StandOnLowerEdge(*_fallbackCardImg, {});
    StandOnLowerEdge(*_fallbackImgShadow, kStillShadowOffset);
    Object& still = *_fallbackCardImg->GetObject().Parent();
    // With the default factor of 0.5, a character scale of 1.2 gives 0.6.
    still.GetRect().SetScale(_spriteScaleFactor * scale);
    still.SetActive(true);
  });
}

void WidgetCosmetic::OnPurchased(const CosmeticPurchased& event) {
  // What shows it as his already may be about to reveal it.
  if (event.Cosmetic.Record.CosmeticId != _cosmetic.Record.CosmeticId || _cosmetic.IsUnlocked)
    return;
  NetworkInjectData(event.Cosmetic, _showingName, _usingCharacterView);
  const auto cost = uint32_t(_cosmetic.PremiumCurrencyCost);
  _priceText->SetText(_cosmetic.IsUnlocked ? "SOLD OUT"
                                           : TextAutoStyler::FormatCost(cost, Currency::Premium));
}

// Looks.

void WidgetCosmetic::ToggleLockAssets(bool flag) {
  _lockImg->SetActive(flag);
  const Color tint = Grey(flag ? kLockedGrey : 1);
  _fallbackCardImg->SetColor(tint);
  _rarityImage->SetColor(tint);
  _cardBoardView->SetSkeletonColor(tint);
  if (!flag) _cardBoardView->SetShadowColor(ParseColor("ink"));
}

void WidgetCosmetic::SetIsSelected(bool inIsSelected) {
  if (_imageSelectedBackground) _imageSelectedBackground->SetEnabled(inIsSelected);
  if (_imageSelectedIcon) _imageSelectedIcon->SetEnabled(inIsSelected);
}

void WidgetCosmetic::GrayOut(float amount) {
  _cardBoardView->SetSkeletonColor(Grey(1 - amount));
  _rarityImage->SetColor(Grey(1 - amount));
}

void WidgetCosmetic::SetFriendShadow(bool enabledIn, Color colorIn) {
  _fallbackImgShadow->SetEnabled(enabledIn);
  _fallbackImgShadow->SetColor(colorIn);
}

void WidgetCosmetic::ShowName() {
  _nameText->GetObject().SetActive(true);
}

void WidgetCosmetic::HideName() {
  _nameText->GetObject().SetActive(false);
}

void WidgetCosmetic::ToggleUI(bool flag) {
  _cosmeticInfoRoot->SetActive(flag);
  _rarityImage->GetObject().SetActive(flag);
  _lockImg->SetActive(flag);
}

void WidgetCosmetic::DisplayPrice(int32_t priceIn, Currency currency) {
  _priceRoot->SetActive(true);
  _priceText->SetText(TextAutoStyler::FormatCost(uint32_t(priceIn), currency));
}

// The bar of pieces.

void WidgetCosmetic::RemoveTicks() {
  // The list is emptied as well, which is how AddFragment knows that there is no bar.
  for (const auto& tick : std::exchange(_progressBarTicks, {})) tick->GetObject().Discard();
  _progressBarRoot->SetActive(false);
}

void WidgetCosmetic::ShowFragments() {
  RemoveTicks();
  _progressBarRoot->SetActive(true);
  for (int32_t i = 0; i < _cosmetic.Record.MaxFragments; ++i) {
    CosmeticPackOpeningFragment& tick = Instantiate(_progressBarTickTemplate, _progressBarTickRoot);
    tick.Initialize(_cosmetic.Record.Rarity);
    // With 2 of 5 pieces, ticks 0 and 1 are full and 2 to 4 are empty.
    tick.SetIsFull(i < _cosmetic.NumFragments);
    _progressBarTicks.push_back(tick);
  }
  ShowFragmentCount();
}

void WidgetCosmetic::ShowFragmentCount() {
  const int32_t has = _cosmetic.NumFragments, most = _cosmetic.Record.MaxFragments;
  // 2 of 5 gives "2/5". A full count gives "MAX", and so does a maximum of 0.
  _progressBarText->SetText(has < most ? fmt::format("{}/{}", has, most) : "MAX");
}

bool WidgetCosmetic::AddFragment(bool animate, Seconds delay, bool enterHighlighted) {
  if (_progressBarTicks.empty()) {
    LogWarning(
        "Trying to call AddFragments but no progress bar ticks exist. Is this an unlocked cosmetic "
        "that's trying to overflow?");
    return false;
  }
  if (_cosmetic.NumFragments >= _cosmetic.Record.MaxFragments) return false;
  // Changes only this tile's copy of the record. The tick to fill is at the new count less one:
  // going from 2 to 3 fills index 2. The two max calls keep a negative count from giving a
  // negative index.
  _cosmetic.NumFragments = std::max(_cosmetic.NumFragments + 1, 0);

  // The bar has a tick for each piece that there can be.
  CosmeticPackOpeningFragment& tick =
      *_progressBarTicks[size_t(std::max(_cosmetic.NumFragments - 1, 0))];
  animate ? tick.AnimateFadeFill(delay) : tick.SetIsFull(true);
  if (enterHighlighted) tick.SetHighlight(true);
  ShowFragmentCount();
  // Only the piece that completes the bar gets here with equal counts, as a full bar has returned
  // above.
  if (_cosmetic.NumFragments == _cosmetic.Record.MaxFragments) StartUnlockableFX();
  return true;
}

// Effects.

void WidgetCosmetic::StartUnlockableFX() {
  SpawnEffect("VFX/FX_Cosmetic_Unlockable");
}

void WidgetCosmetic::StartUnlockFX() {
  GetService<AudioManagerService>()->PlaySfxUI(kUnlockedSound);
  SpawnEffect(kUnlockedEffect);
}

void WidgetCosmetic::SpawnEffect(const std::string& key) {
  // The lambda keeps the counter as it was at the request. If ClearParticles has raised it
  // meanwhile, say from 3 to 4, the effect was meant for an earlier state of the tile and isn't
  // made. The image is tested as well, since it may be gone by then.
  LoadEffect(*this, key, [this, fill = _fills](const Template<>& effect) {
    if (!_rarityImage || fill != _fills) return;
    Instantiate(effect, _rarityImage).GetRect().SetAnchoredPosition({});
  });
}

void WidgetCosmetic::ClearParticles() {
  ++_fills;
  for (Particles* effect : GetObject().FindAll<Particles>(Search::All)) {
    effect->StopAndClear();
    effect->GetObject().Destroy();
  }
}

void CosmeticHighlightFX::StartUnlockFX() {
  GetService<AudioManagerService>()->PlaySfxUI(kUnlockedSound);
  // There is no counter here, as this node isn't filled with one skin after another; only a
  // missing root stops the effect.
  LoadEffect(*this, kUnlockedEffect, [this](const Template<>& effect) {
    if (_root) Instantiate(effect, _root);
  });
}
