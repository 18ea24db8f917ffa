/*
 * Opens sample popups, toasts and an overlay on demand. The popup methods build a Popup with
 * Message, adjust it and give it to Show, which waits for the asset loader before handing it to
 * NewsFeedService. Toasts wait the same way, then replace the counters in the toast screen's
 * banner, and each counter counts up to its gain when presented. The overlay opens at once,
 * without that wait.
 */
#include "devtools/GalleryScreens.h"

#include "core/assets/AssetLoader.h"
#include "core/scenes/ScreenManager.h"
#include "data/game/NewsFeedService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "net/ClientMetricService.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/screens/ToastScreen.h"

REGISTER_COMPONENT(GalleryScreens);
REGISTER_COMPONENT(GalleryToast);

namespace {
std::shared_ptr<Popup> Message(std::string title, std::string text,
                               std::vector<std::string> buttons) {
  auto popup = std::make_shared<Popup>();
  popup->Title = std::move(title);
  popup->Data.BodyText = std::move(text);
  popup->Data.ButtonTexts = std::move(buttons);
  return popup;
}
}  // namespace

void GalleryScreens::Created() {
  // Nobody wants to know how well the gallery runs.
  GetService<ClientMetricService>()->SetEnabled(false);
  GetService<AssetLoader>();
}

Until GalleryScreens::ContentIsThere() {
  // The loader is looked up once and kept in the lambda; its status is read anew each time the
  // condition is tested.
  return Until([loader = GetService<AssetLoader>()] {
    return loader->InitializationStatus() == AssetLoader::InitializeStatus::Ready;
  });
}

// Takes the pointer by value: the coroutine may still be waiting after its caller has returned,
// and its own copy keeps the popup alive.
Task GalleryScreens::Show(std::shared_ptr<Popup> popup) {
  co_await ContentIsThere();
  GetService<NewsFeedService>()->ShowArticle(popup);
}

void GalleryScreens::ShowPopUp() {
  Run(Show(Message("Invalid Deck",
                   "Your deck is invalid! Edit it in the deck builder and try again to proceed.",
                   {"Close", "Edit Deck"})));
}

void GalleryScreens::ShowPicture() {
  auto popup = Message("About the biscuits",
                       "The biscuits in the lab are for everybody. <b>Cookie</b> isn’t a biscuit.",
                       {"Why?", "Sorry, Cookie"});
  popup->PayloadPrefabKey = "PopUpPayload/PopUpImagePayload";
  popup->AssetKey = "CardSprites/Cookie";
  Run(Show(popup));
}

void GalleryScreens::ShowWarning() {
  auto popup = Message("", "Do you want to delete this deck? It won’t come back.", {"Delete"});
  popup->Data.ColorScheme = PopupData::ColorSchemeOptions::Warning;
  popup->Data.UsesFrameBorders = popup->Data.CloseButton = true;
  Run(Show(popup));
}

void GalleryScreens::ShowLongText() {
  std::string text;
  for (int i = 1; i <= 40; ++i) text += fmt::format("{} friends have moved in.\n", i);
  auto popup = Message("House rules", text, {"Read"});
  popup->Data.Scrollable = popup->Data.BodyLeftAligned = true;
  popup->Data.ColorScheme = PopupData::ColorSchemeOptions::CardsDiscoveredSummary;
  Run(Show(popup));
}

void GalleryScreens::ShowThree() {
  // Starts three coroutines without waiting for one popup to close before the next is handed over.
  for (const char* number : {"first", "second", "third"}) {
    Run(Show(Message(number, fmt::format("This is the {} of three.", number), {"Next"})));
  }
}

Task GalleryScreens::OpenToasts() {
  co_await ContentIsThere();
  GetService<ScreenManager>()->Get<ToastScreen>(
      [this](ToastScreen& toasts) { FillToasts(toasts); });
}

void GalleryScreens::FillToasts(ToastScreen& toasts) {
  Object& banner = *toasts.GetObject().FindByName("Banner");
  // Counters of an earlier opening go first, or they would pile up in the banner beside the new
  // ones.
  for (GalleryToast* old : banner.FindAll<GalleryToast>(Search::All)) old->GetObject().Destroy();
  ToastScreen::ToastsCommand command;
  for (int gain : {3, 25, 120}) {
    GalleryToast& toast = Instantiate(_toast, banner);
    // The gain is captured by value because the loop variable is gone when the action runs later;
    // the toast is a scene object and outlives the loop.
    command.Add(&toast, [&toast, gain] { toast.SetGain(gain); });
  }
  toasts.ShowToasts(std::move(command));
}

void GalleryScreens::OpenOverlay() {
  _overlay->GetObject().SetActive(true);
  _overlay->Open();
}

void GalleryScreens::CloseOverlay() {
  // Switches the object off only in the callback, as doing it right after the call could cut the
  // closing short.
  _overlay->Close([this] { _overlay->GetObject().SetActive(false); });
}

void GalleryToast::ShowAmount(int amount) {
  _label->SetText(fmt::format("+{} tokens", amount));
}

Task GalleryToast::PrepareRoutine() {
  ShowAmount(0);
  co_return;
}

Task GalleryToast::PresentRoutine() {
  for (int step = 1; step <= 20; ++step) {
    // Multiplies before dividing, as _gain / 20 would be 0 for small gains. A gain of 3 shows 0 up
    // to step 6, 1 from step 7 (21 / 20), 2 from step 14 and exactly 3 at step 20.
    ShowAmount(_gain * step / 20);
    co_await Pause(0.03);
  }
}
