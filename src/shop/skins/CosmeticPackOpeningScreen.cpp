/*
 * Reveals the skins of a purchase one after another and then shows them together. Show queues the
 * screen as a celebration; Initialize starts a coroutine that, for each pull, awaits the reveal, a
 * tap and the move to the summary. Taps reach the coroutine through one flag, which Skip raises,
 * the waits watch and WaitForTap lowers. The list of pulls shrinks as they are presented, so
 * whatever is left when the screen is disabled can be shown again.
 */
#include "shop/skins/CosmeticPackOpeningScreen.h"

#include "cards/skins/CosmeticRevealWidget.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/rewards/Celebrate.h"
#include "engine/Log.h"
#include "engine/device/Format.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Layout.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/controls/ScrollView.h"
#include "ui/ways/GoTo.h"

REGISTER_COMPONENT(CosmeticPackOpeningScreen);

void CosmeticPackOpeningScreen::Show(const Component& context,
                                     std::vector<ShopPurchaseResultCardCosmetics> pulls,
                                     const std::string& backButtonText) {
  const auto* skins = context.GetService<CosmeticDatabaseService>();
  // After a log-out they are nobody's.
  if (!skins || !skins->IsLoaded() || pulls.empty()) return;
  const auto open = [pulls = std::move(pulls), backButtonText](CosmeticPackOpeningScreen& screen) {
    screen.Initialize(pulls, backButtonText);
  };
  Celebrate(*skins, [screens = skins->GetService<ScreenManager>(), open] {
    screens->Get<CosmeticPackOpeningScreen>(open, {.Registered = false});
  });
}

void CosmeticPackOpeningScreen::Disabled() {
  // The remaining pulls go to a new screen. Once all have been presented the list is empty and
  // Show does nothing.
  if (!_isClosing) Show(*this, std::move(_cosmeticPackPulls));
}

void CosmeticPackOpeningScreen::Initialize(std::vector<ShopPurchaseResultCardCosmetics> results,
                                           const std::string& backButtonText) {
  GetObject().SetActive(true);
  if (!backButtonText.empty()) _backButton->Find<Text>()->SetText(backButtonText);
  _cosmeticPackPulls = std::move(results);
  // Needs the full list for its sums and counts, so it must come before OpenPack, which empties
  // it.
  FitSummary();
  Run(OpenPack());
}

void CosmeticPackOpeningScreen::FitSummary() {
  int32_t credits = 0;
  for (const auto& pull : _cosmeticPackPulls) credits += pull.PackOverflowCurrencyGained;
  _creditsRefundedTag->GetObject().SetActive(credits > 0);
  _creditsRefundedText->Say("You got <style=CreditsCost>{0}</style>",
                            {Format::Number(credits, "N0")});

  const float width = _rootSummary->GetObject().Parent()->GetRect().Width();
  const float cell = _rootSummary->CellSize().x;
  // As many columns as fit with about the wanted gap, and at least one, which also keeps the
  // division below from being by zero. With width 1100, cells of 180 and a gap of 70, 1100 / 250 =
  // 4.4 gives 4 columns, and the spacing becomes (1100 - 720) / 4 = 95.
  const float columns = std::max(std::nearbyint(width / (cell + _summaryGap)), 1.f);
  _rootSummary->SetConstraintCount(std::min(int(columns), int(_cosmeticPackPulls.size())));
  _rootSummary->SetSpacing({(width - columns * cell) / columns, _rootSummary->Spacing().y});
  // Fewer than a row take its room, as far as a short screen has any.
  auto& layout = *_rootSummary->Get<LayoutElement>();
  layout.SetMinHeight(std::min(layout.MinHeight(), _summaryScrollView->GetRect().Height()));
  const float row = _rootSummary->CellSize().y + _rootSummary->GetPadding().top;
  const float count = float(std::max<size_t>(_cosmeticPackPulls.size(), 1));
  // Two skins in 4 columns could double in size, but with a minimum height of 600 and a row of 400
  // they grow only to 1.5. Five skins would give 0.8, which is raised to 1.
  _rootSummary->GetRect().SetScale(
      std::clamp(std::min(columns / count, layout.MinHeight() / row), 1.f, 2.f));
}

void CosmeticPackOpeningScreen::Skip() {
  LogInfo("SKIP REQUESTED");
  // A tap that cuts a movement short doesn't raise the flag, or it would also dismiss the skin it
  // has just brought to rest.
  if (IsAnimating()) return _currentCosmeticWidget->RequestSkip();
  _skipRequested = true;
}

bool CosmeticPackOpeningScreen::IsAnimating() const {
  return _currentCosmeticWidget && _currentCosmeticWidget->IsAnimating();
}

Task CosmeticPackOpeningScreen::Linger(Seconds length) {
  Pause pause(length);
  // The flag stays raised after this wait, so one tap during the pause in Present also passes both
  // waits in WaitForTap.
  co_await Until([&] { return _skipRequested || pause.Over(); });
}

Task CosmeticPackOpeningScreen::OpenPack() {
  _buttonFullscreen->GetObject().SetActive(true);
  _screenAnim->Trigger("Reveal");
  _screenAnim->Trigger("Continue");
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Unlock Screen Appear");
  co_await Pause(1);

  while (!_cosmeticPackPulls.empty()) {
    co_await Present(_cosmeticPackPulls.front());
    // Removed only once it has been presented, so a skin interrupted in mid-reveal is still in the
    // list that Disabled passes on.
    _cosmeticPackPulls.erase(_cosmeticPackPulls.begin());
    co_await WaitForTap();
    co_await MoveToSummary();
  }
  co_await ShowSummary();
}

// The pull is taken by value, because Disabled may move the list away while this coroutine is
// suspended.
Task CosmeticPackOpeningScreen::Present(ShopPurchaseResultCardCosmetics pull) {
  const int32_t credits = pull.PackOverflowCurrencyGained;
  _currentCosmeticWidget = Instantiate(_cosmeticTemplate, _stage);
  _currentCosmeticWidget->Initialize(pull.Cosmetic);
  _currentCosmeticWidget->Reveal(credits <= 0);
  co_await Until([this] { return !IsAnimating(); });
  if (credits > 0) _currentCosmeticWidget->AddCredits(credits);
  ShowName(pull.Cosmetic.Record);
  co_await Linger(1.83);
}

void CosmeticPackOpeningScreen::ShowName(const CardCosmeticDbRecord& skin) {
  _cosmeticNameText->SetText(skin.Name);
  _friendText->SetText(GetService<CardDatabaseService>()->GetRecord(skin.CardId).name);
  _rarityText->SetText(
      GetService<CosmeticDatabaseService>()->Cosmetics().GetRarityName(skin.Rarity));
  // Rarities beyond the list take its last colour: with 3 colours, rarity 5 uses index 2. The list
  // must have at least one entry, since size() - 1 would wrap around on an empty one.
  const size_t rarity = std::min(size_t(skin.Rarity), _rarityColors.size() - 1);
  for (const Ref<Graphic>& image : _rarityImages) image->SetColor(_rarityColors[rarity]);
  _screenAnim->Trigger("NameIn");
}

Task CosmeticPackOpeningScreen::WaitForTap() {
  co_await Linger(2);
  if (!_skipRequested) FadeTo(*_continueText, 1, 0.3);
  co_await Until([this] { return _skipRequested; });
  // The tap is used up here; left raised, the flag would rush the next skin through as well.
  _skipRequested = false;
  CompleteTweens(_stage->GetObject());
  // The prompt may still be fading in, and that has to end before the fade out starts on the same
  // text.
  CompleteTweens(*_continueText);
  FadeTo(*_continueText, 0, 0.1);
}

Task CosmeticPackOpeningScreen::MoveToSummary() {
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Swipe To Next Cosmetic");
  _currentCosmeticWidget->Exit();
  _screenAnim->Trigger("NameOut");
  co_await Until([this] { return !IsAnimating(); });

  // From here the tile belongs to the summary. With the pointer cleared, IsAnimating is false and
  // Skip no longer reaches it.
  CosmeticRevealWidget& tile = *std::exchange(_currentCosmeticWidget, nullptr);
  tile.StopParticles();
  tile.OnMoveToSummary();
  tile.GetObject().SetParent(&_rootSummary->GetObject());
  // Each newcomer goes to the front, so the last skin revealed stands first.
  tile.GetObject().SetSiblingIndex(0);
  tile.GetRect().SetScale(_summaryScale);
}

Task CosmeticPackOpeningScreen::ShowSummary() {
  _screenAnim->Trigger("Summary");
  GetService<AudioManagerService>()->PlaySfxUI("Shop/Pack Summary Screen Appear");
  for (Object* tile : _rootSummary->GetObject().Children()) {
    // The tiles pop up in turn by their place: the first after 0.06 seconds, the third after 0.18.
    ScaleTo(tile->GetRect(), _summaryScale, 0.3)
        .From(0.f)
        .Delay(0.06 * (tile->SiblingIndex() + 1))
        .Ease(Ease::OutBack);
  }
  co_await Pause(0.75);

  // Until here the whole screen has taken the taps of whoever still taps on.
  _buttonFullscreen->GetObject().SetActive(false);
  _screenAnim->Trigger("Button");
  _backButton->SetInteractable(true);
  _collectionButton->SetInteractable(true);
  _summaryScrollView->SetEnabled(true);
  FadeTo(*_creditsRefundedTag, 1, 0.3);
}

void CosmeticPackOpeningScreen::OnClickCollection() {
  GoToSkins(*this);
  Close();
}

void CosmeticPackOpeningScreen::Close() {
  // The flag is set before the animation starts, so Disabled won't reopen a screen that is
  // closing, and a second call doesn't trigger the animation again.
  if (!std::exchange(_isClosing, true)) _screenAnim->Trigger("Close");
}
