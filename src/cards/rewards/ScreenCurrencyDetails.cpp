/*
 * Explains a currency in an overlay: an icon, a title, and a body of facts with a remark below.
 * Show asks the screen manager for the screen, and in its callback first fills it with Init and
 * then opens it. The words come from a fixed table, while card bytes also get a bag and their
 * card's name. DetailsText is shared with the reward details, so both bodies are laid out alike.
 */
#include "cards/rewards/ScreenCurrencyDetails.h"

#include "core/ServiceLocator.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/currency/CurrencyService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/PriceElements.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(ScreenCurrencyDetails);

namespace {
// The views point to string literals, which last as long as the program. A text built at run time
// would be gone by the time Init reads it.
struct Explanation {
  std::string_view title, description, flavour;
};

Explanation Explain(Currency currency) {
  switch (currency) {
    case Currency::Tavo:
      return {"Tavo Juice",
              "Used to level up cards. When enough Card Bytes are collected, Tavo Juice is needed "
              "to complete the upgrade.",
              "A good source of Vitamin D."};
    case Currency::Premium:
      return {"Credits", "A digital currency to spend in the shop.",
              "Tavo Divuda thanks you for investing in its future!"};
    case Currency::CardByte:
      return {"Card Bytes",
              "Card Bytes are used to level up cards for rewards and to get Research Points! Bytes "
              "are card specific, and once enough are accrued, Tavo Juice is needed to level up.",
              "Available in tasty snack packs!"};
    case Currency::Activation:
      return {"Tavium",
              "Use Tavium to Activate cards after the research requirement has been met. A card "
              "can’t be added to your deck until it’s been Activated!",
              "Sustainably sourced!"};
    case Currency::Token:
      return {"Tokens", "Used in the Byte Zone to win Card Bytes and other prizes!",
              "Oooh, shiny!"};
    case Currency::WildByte:
      return {"Omnibytes",
              "Omnibytes, unlike Card Bytes, are not card specific and can be used to level up any "
              "card for rewards.",
              "Despite their yummy appearance, Tavo Tech does not recommend ingesting them."};
    // The empty title is a signal: Init then leaves the title text as it is.
    default:
      return {"", "Could not parse data.", "Unknown currency."};
  }
}
}  // namespace

std::string DetailsText(std::string_view facts, std::string_view remark) {
  // Each text goes through Texts::Say on its own and the tags are put around the results, so
  // callers pass plain words without markup.
  return fmt::format("<b>{}</b>\n\n<font-weight=200><i><color=#4C4C4C>{}</color></i></font-weight>",
                     Texts::Say(facts), Texts::Say(remark));
}

void ScreenCurrencyDetails::Show(const Component& context, Currency currency, int32_t cardId,
                                 UiRoot* below) {
  context.GetService<ScreenManager>()->Get<ScreenCurrencyDetails>(
      [currency, cardId](ScreenCurrencyDetails& details) {
        // Init comes before Open, so the screen never opens with words or a picture still to be
        // filled in.
        details.Init(currency, cardId);
        details.Open();
      },
      {.OriginCanvas = below});
}

void ScreenCurrencyDetails::Init(Currency currency, int currencySubTypeID) {
  const std::string icon = CurrencyService::GetIconFromCurrency(currency);
  // A currency without an icon switches the image off, and one with an icon switches it on again
  // before its sprite is set.
  _image->SetEnabled(!icon.empty());
  if (!icon.empty()) AssetLoaderExtensionMethods::SetSpriteWithAssetKey(*_image, icon);

  const Explanation words = Explain(currency);
  if (!words.title.empty()) _titleText->SetText(words.title);
  _bodyText->SetText(DetailsText(words.description, words.flavour));

  // Set for each currency, so the bag is also hidden when it isn't needed. Everything after the
  // next line is for card bytes only.
  _byteBag->SetActive(currency == Currency::CardByte);
  if (currency != Currency::CardByte) return;
  _subject->Set(CurrencyDataElement(currency, 0, currencySubTypeID), "ByteMaterial");
  // The title is already "Card Bytes" here. A card named Comet makes it "Comet Bytes"; if no
  // record is found, the general title stays.
  if (const CardDbRecord* card =
          GetService<CardDatabaseService>()->TryGetRecord(uint32_t(currencySubTypeID))) {
    _titleText->Say("{0} Bytes", {card->name});
  }
}

void ScreenCurrencyDetails::Open() {
  GetObject().SetActive(true);
  _screen->Open();
}

void ScreenCurrencyDetails::Close() {
  // The object is destroyed in the callback given to the overlay's Close, not before it, because
  // the overlay still needs it while closing.
  _screen->Close([this] { GetObject().Destroy(); });
}
