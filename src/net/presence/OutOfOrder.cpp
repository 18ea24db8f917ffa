/*
 * Fills in a new warning pop-up on each call, so a caller may change its buttons before it is
 * shown.
 */
#include "net/presence/OutOfOrder.h"

std::shared_ptr<Popup> OutOfOrderPopup() {
  auto popup = std::make_shared<Popup>();
  popup->Title = "Out Of Order!";
  popup->Data.ColorScheme = PopupData::ColorSchemeOptions::Warning;
  popup->Data.BodyText =
      "This part of Tavo Divuda couldn't be loaded. Please check your connection and try again.";
  popup->Data.ButtonTexts = {"Retry"};
  popup->Data.IsAlert = true;
  return popup;
}
