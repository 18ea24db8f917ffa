/*
 * Fills the frame of a mode's screen and carries a press of its main button through to a match
 * request. `GameModePayload` keeps the request it gets in `InjectData` and, on a click, hands it
 * to the `GameModeScreen` beside it, whose `Play` marks the buttons busy and asks
 * `PresenceManager` for the game. `TeamBuilderScreen` follows `GameModeDatabaseService` and
 * injects the offer anew on its changes. Until the first `InjectData` a click does nothing.
 */
#include "modes/entry/GameModeScreen.h"

#include "core/assets/AssetLoader.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/game/GameModeDatabaseService.h"
#include "data/player/PlayerInfoService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "net/presence/PresenceManager.h"
#include "protocol/lobby/MatchRequests.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(GameModeScreen);
REGISTER_COMPONENT(TeamBuilderScreen);

namespace {
void SetLabel(const Button& button, const std::string& text) {
  if (auto* label = button.Find<Text>()) label->SetText(text);
}
}  // namespace

bool ShowModeLock(Button& mainButton, GameType type) {
  const auto [isUnlocked, lockedText] =
      mainButton.GetService<PlayerInfoService>()->IsGameTypeUnlocked(type);
  if (!isUnlocked) SetLabel(mainButton, lockedText);
  mainButton.SetInteractable(isUnlocked);
  return isUnlocked;
}

void GameModeScreen::NetworkInjectData(const std::string& title, const std::string& subtitle,
                                       const std::string& description,
                                       const std::string& bannerAssetKey) {
  AssetLoaderExtensionMethods::ShowWhenLoaded(*_bannerImg, bannerAssetKey);
  _titleText->SetText(title);
  _subTitleText->SetText(subtitle);
  _descriptionText->SetText(description);
}

Button& GameModeScreen::CreatePrimaryButton(const std::string& text, Action onClick) {
  return CreateButton(_primaryButtonTemplate, text, std::move(onClick));
}

Button& GameModeScreen::CreatePrimaryButtonWithPrice(const std::string& text,
                                                     const std::string& price, Action onClick) {
  Button& button = CreateButton(_primaryButtonWithPriceTemplate, text, std::move(onClick));
  // The price label is told apart by its object's name alone, so a template without a label named
  // "Price" shows no price and raises no error here.
  for (Text* label : button.GetObject().FindAll<Text>(Search::All)) {
    if (label->GetObject().Name() == "Price") label->SetText(price);
  }
  return button;
}

Button& GameModeScreen::CreateSecondaryButton(const std::string& text, Action onClick) {
  return CreateButton(_secondaryButtonTemplate, text, std::move(onClick));
}

Button& GameModeScreen::CreateButton(const Template<Button>& source, const std::string& text,
                                     Action onClick) {
  Button& button = Instantiate(source, _buttonLayout);
  // An empty action is not connected, since calling an empty `std::function` would throw.
  if (onClick) button.clicked.Add(this, std::move(onClick));
  SetLabel(button, text);
  // Comes last, so that the layout is done with the new button in place and its text set.
  _screen->LayoutButtons();
  return button;
}

void GameModeScreen::ClearButtons() {
  for (Object* button : _buttonLayout->Children()) button->Discard();
}

void GameModeScreen::Play(const AnyCommand& matchRequest) {
  auto* buttons = _buttonLayout->Get<BusyGroup>();
  buttons->End();  // of what had to be known first, such as whether the deck is saved
  buttons->Begin();
  // If the request is refused, the buttons are freed at once and the player can press again;
  // otherwise they stay busy.
  if (!GetService<PresenceManager>()->PlayGame(matchRequest)) buttons->End();
}

// Can be called again for a newer offer: the stored request is replaced, so a click sends the
// latest one.
void GameModePayload::InjectData(const CarouselMessage& offer, const AnyCommand& matchRequest,
                                 GameType gameType) {
  _matchRequest = matchRequest;
  _gameType = gameType;
  _header->SetText(offer.Header);
  _title->SetText(offer.Title);
  _body->SetText(offer.Body);
  AssetLoaderExtensionMethods::ShowWhenLoaded(
      *_image, GetService<AssetLoader>()->TryToGetValidAssetKeyForSprite(offer.AssetKeyArt));
  // Reads `_gameType`, so it has to follow the assignment above.
  UpdateButtonStatus();
}

void GameModePayload::UpdateButtonStatus() {
  ShowModeLock(*_mainButton, _gameType);
}

// Writes the same label that `ShowModeLock` uses for its lock text, so a call while the mode is
// locked replaces that text.
void GameModePayload::SetMainButtonText(const std::string& text) {
  SetLabel(*_mainButton, text);
}

void GameModePayload::Open() {
  _screen->Open();
}

void GameModePayload::Close() {
  // The action is a member of this component, so it runs before the object is destroyed.
  _screen->Close([this] {
    if (_actionClosed) _actionClosed();
    GetObject().Destroy();
  });
}

void TeamBuilderScreen::Enabled() {
  Follow<GameModeDatabaseService>(*this, &TeamBuilderScreen::OnCarousel);
}

void TeamBuilderScreen::OnCarousel() {
  InjectData(GetService<GameModeDatabaseService>()->GetCarouselMessage(GameMode::TeamBuilder),
             MatchPlayTeamBuilderRequest{}, GameType::TeamBuilder);
}

void GameModePayload::OnClick() {
  if (_matchRequest) Get<GameModeScreen>()->Play(*_matchRequest);
}
