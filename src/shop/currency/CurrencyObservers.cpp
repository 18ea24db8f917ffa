/*
 * Turns bound currency and reward data into icons, bags of bytes and numbers. UpdateState of each
 * observer reads the typed data and passes the picture to a CurrencyPicture, which deals with
 * loading and late results. CurrencyDataObserver also counts: Count starts a tween on
 * _currentValue, whose steps redraw the text and play a tick. Its work on card bytes and numbers
 * waits until the object is active in the hierarchy, and ObserverOnEnable makes up for what was
 * left out.
 */
#include "shop/currency/CurrencyObservers.h"

#include "core/ServiceLocator.h"
#include "core/audio/AudioManagerService.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "engine/Log.h"
#include "engine/device/Format.h"
#include "engine/draw/Material.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "ui/binding/PictureLoad.h"
#include "ui/text/TextAutoStyler.h"

REGISTER_COMPONENT(CurrencyDataObserver);
REGISTER_COMPONENT(ByteMaterialDataObserver);
REGISTER_COMPONENT(BytesSupplementalCurrencyObserver);
REGISTER_COMPONENT(RewardAssetDataObserver);

namespace {
/// The sound of counting; its parameter rises with the count.
struct Tick {
  Currency currency;
  const char* sound;
  const char* parameter;
  // The parameter is clamped to this, however far the count goes.
  int32_t max;
};
constexpr Tick kTicks[] = {
    {Currency::Tavo, "Get Tavos", "Tavo Gain", 50},
    {Currency::Premium, "Shop/Premium Currency Tick Up", "Premium currency Tick", 1000},
    {Currency::CardByte, "Vending Machine/Byte Tick Up", "Byte Tick", 300},
    {Currency::WildByte, "Vending Machine/Byte Tick Up", "Byte Tick", 300},
};

bool IsBytes(Currency currency) {
  return currency == Currency::CardByte || currency == Currency::WildByte;
}

/// Lets others grey the picture out.
std::shared_ptr<Material> Grayscale() {
  return std::make_shared<Material>("Grayscale");
}
}  // namespace

void CurrencyDataObserver::UpdateState() {
  if (_deactivateOnZero) {
    GetObject().SetActive(TypedData()->Amount() > 0);
    // An amount of 0 or less has just switched the object off, so neither icon nor number is
    // brought up to date.
    if (!GetObject().IsActive()) return;
  }
  ShowIcon();
  if (GetObject().IsActiveInHierarchy()) Count();
}

void CurrencyDataObserver::ObserverOnEnable() {
  if (!TypedData() || (_deactivateOnZero && TypedData()->Amount() <= 0)) return;
  // Switching off has ended the wait for the cards.
  if (TypedData()->Type() == Currency::CardByte) ShowIcon();
  Count();
}

void CurrencyDataObserver::ShowIcon() {
  if (!_icon) return;
  // Otherwise a wait begun for an earlier card could end later and put its bag over the new icon.
  _awaitingCards.Stop();
  const Currency currency = TypedData()->Type();
  if (currency == Currency::CardByte) {
    if (GetObject().IsActiveInHierarchy()) {
      _awaitingCards = Run(ShowCardBytes(TypedData()->SubtypeId()));
    }
  } else if (currency == Currency::Unknown) {
    LogWarning("CurrencyDataObserver received unknown currency type.");
    // A load still on its way would otherwise replace the default material when it arrives.
    _picture.Forget();
    _icon->SetMaterial(_defaultIconMaterial);
  } else {
    _picture.ShowSprite(*this, *_icon, CurrencyService::GetIconFromCurrency(currency),
                        _defaultIconMaterial);
  }
}

Task CurrencyDataObserver::ShowCardBytes(int32_t cardId) {
  // Before the cards are loaded the record may not be found, and ShowBytes would then log an error
  // and switch the icon off.
  co_await Until([this] { return GetService<CardDatabaseService>()->IsLoaded(); });
  _picture.ShowBytes(*this, *_icon, Currency::CardByte, cardId);
}

void CurrencyDataObserver::Count() {
  if (!_countText) return;
  _counting.Stop();
  const int32_t amount = TypedData()->Amount();
  // Without a duration the number jumps, and the comparison below ends the method. With one, Draw
  // first shows the old value and the tween leads from there to the amount; a count that was
  // interrupted goes on from where it stood.
  if (_animateDuration <= 0) _currentValue = amount;
  Draw();
  if (_currentValue == amount) return;
  _counting = Animate(this, &CurrencyDataObserver::_currentValue, amount, _animateDuration)
                  .Ease(Ease::Linear)
                  .OnStep(this, [this, start = _currentValue] {
                    // The start is copied when the tween is made, because _currentValue itself
                    // moves with each step.
                    Draw();
                    PlayTick(start);
                  });
}

void CurrencyDataObserver::Draw() {
  std::string text = Format::Number(_currentValue, "N0");
  // The icon is added before the format string is applied, so that it stands next to the number
  // inside the "{0}".
  if (_inline) text = TextAutoStyler::FormatCost(text, TypedData()->Type());
  if (_formatString.empty()) return _countText->SetText(text);
  _countText->Say(_formatString, {text});
}

void CurrencyDataObserver::PlayTick(int32_t start) const {
  const Tick* tick = std::ranges::find(kTicks, TypedData()->Type(), &Tick::currency);
  if (tick == std::end(kTicks)) return;
  GetService<AudioManagerService>()
      ->PlaySfxUI(tick->sound)
      .SetParameter(tick->parameter, float(std::clamp(_currentValue + 1 - start, 0, tick->max)));
}

void ByteMaterialDataObserver::UpdateState() {
  if (!HasTarget(_icon)) return;
  const CurrencyDataElement& data = *TypedData();
  if (IsBytes(data.Type())) return _picture.ShowBytes(*this, *_icon, data.Type(), data.SubtypeId());
  // Forgetting comes first, or a bag still loading would later set its own material over the grey
  // one.
  _picture.Forget();
  _icon->SetMaterial(Grayscale());
}

void BytesSupplementalCurrencyObserver::UpdateState() {
  const auto bag = ByteBag::Of(TypedData()->Type(), TypedData()->SubtypeId(), *this);
  // Omnibytes use "Bytes_WildBytesTop" and "Bytes_WildBytesOpen". The friend is printed on the
  // lower part alone; the top gets an empty friend key and so loads one sprite.
  if (bag) {
    _topPicture.ShowBag(*this, *_top, {"", bag->BagKey + "Top", bag->Color});
    _bottomPicture.ShowBag(*this, *_bottom, {bag->FriendKey, bag->BagKey + "Open", bag->Color});
    return;
  }
  _topPicture.Forget();
  _bottomPicture.Forget();
  // Forget leaves the images as they are, so both have to be switched off here.
  _top->SetEnabled(false);
  _bottom->SetEnabled(false);
}

void RewardAssetDataObserver::ObserverAwake() {
  // A bag shows its card, and the server may have failed to send the cards at first.
  GetService<CardDatabaseService>()->changed.Add(this, &RewardAssetDataObserver::Redraw);
}

void RewardAssetDataObserver::UpdateState() {
  Image& image = Target(_image);
  const RewardAssetDataElement& data = *TypedData();
  image.SetKeepAspect(true);
  // A key of the reward's own goes before the bag, even when the reward is bytes.
  if (data.AssetKey().empty() && IsBytes(data.CurrencyType())) {
    return _picture.ShowBytes(*this, image, data.CurrencyType(), data.SubtypeId());
  }
  const std::string key = data.AssetKey().empty()
                              ? CurrencyService::GetIconFromCurrency(data.CurrencyType())
                              : PictureLoad::ValidKey(data.AssetKey());
  if (key.empty()) {
    _picture.Forget();
    return image.SetEnabled(false);
  }
  // The native size depends on the sprite, so it is set in the callback, which runs once the new
  // sprite is in the image.
  _picture.ShowSprite(*this, image, key, Grayscale(), [this] {
    if (_setNativeSize) _image->SetNativeSize();
  });
}
