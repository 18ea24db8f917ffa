/*
 * Draws a deck's banner from a DeckModel. NetworkInjectData stores the model first, because the
 * steps after it read `_deckModel` rather than take arguments. Later events redo only a part: a
 * new selection moves the marks, a change of language rewrites the name. Where a template may lack
 * a group of parts, one member is tested for the whole group: `_professionalImage`,
 * `_selectedBacking` or `_lockedScreen`.
 */
#include "collection/decks/Deck.h"

#include "cards/card/CardDataSubject.h"
#include "collection/decks/DeckButtons.h"
#include "collection/decks/DeckStatistics.h"
#include "collection/decks/ShowCardsScreen.h"
#include "collection/grid/DisplayCard.h"
#include "core/ListenToAny.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardUtilities.h"
#include "data/cards/ColorPalette.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/decks/DeckEvents.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Texts.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/InputField.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(Deck);

namespace {
// Of a deck without a pro.
constexpr Color kNoProBackingColor{214 / 255.f, 214 / 255.f, 214 / 255.f, 1};
constexpr Color kNoProBannerColor{0.4f, 0.4f, 0.4f, 1};
}  // namespace

Color Deck::ColorBehind(const ProfessionalDbRecord& pro) {
  return pro.id == 0 ? kNoProBannerColor : ColorPalette::GetColorFromCardClass(pro.CardClass);
}

void Deck::Enabled() {
  ListenToAny<DeckSelected>(*this, &Deck::ShowWhetherCurrent);
  Texts::Changed().Add(this, &Deck::ShowName);
  // With Id 0 there is no deck to draw, and NetworkInjectData does it all later. The listeners
  // above are added in either case.
  if (_deckModel.Id == 0) return;
  ShowWhetherCurrent();
  ShowName();
}

void Deck::NetworkInjectData(const DeckModel& deck) {
  // Has to come before the assignment, which would make the two equal. For another deck the old
  // mark is forgotten, so ToggleCurrentDeck sets the rim without motion; the same deck injected
  // again keeps it, and a change of selection is still animated.
  if (!_deckModel.Equals(deck)) _isCurrent.reset();
  _deckModel = deck;
  LoadProfessionalImageAsync();
  _functionsGraph->InjectData(deck.CardIds, deck.ProfessionalId);
  ShowWhetherCurrent();
  SetSuperpowers();
  ShowName();
  _favoriteButton->Set(deck.Metadata.IsFavorite);
  ShowKind();
}

void Deck::ShowName() {
  const std::string name = GetService<DeckDatabaseService>()->ShownName(_deckModel);
  if (_deckNameStatic) _deckNameStatic->SetText(name);
  // While the player is typing, his text stays; a refresh or a change of language would otherwise
  // overwrite it.
  if (_deckNameInputField && !_deckNameInputField->IsEditing()) {
    _deckNameInputField->SetTextSilently(name);
  }
}

void Deck::InitializeAsButton(bool isButton, bool showFavoriteButton) {
  _button->SetInteractable(isButton);
  // Kept for ShowKind, which applies the same rule when another deck is injected. The star
  // therefore comes out right whether this is called before or after NetworkInjectData.
  _showsFavoriteButton = showFavoriteButton;
  _favoriteButton->GetObject().SetActive(showFavoriteButton && !IsLocked());
}

void Deck::OnClick() {
  // The model is captured by value, as the banner may show another deck, or be gone, by the time
  // the screen is handed over.
  GetService<ScreenManager>()->Get<ShowCardsScreen>([deck = _deckModel](ShowCardsScreen& preview) {
    preview.Initialize(deck, false);
    Explain(preview, StateKeys::kFtuePreviewDeck);
  });
}

void Deck::OnClickFavorite() {
  _favoriteButton->Flip(_deckModel);
}

void Deck::ShowWhetherCurrent() {
  ToggleCurrentDeck(GetService<DeckDatabaseService>()->CachedSelectedDeckInfo().Equals(_deckModel));
}

void Deck::ToggleCurrentDeck(bool isCurrent) {
  const std::optional<bool> before = std::exchange(_isCurrent, isCurrent);
  // An empty `before` equals neither true nor false, so a newly injected deck gets its marks drawn
  // even when it is not the selected one. Only a repeated state is skipped.
  if (!_selectedBacking || before == isCurrent) return;
  _selectedFrame->SetEnabled(isCurrent);
  _selectedTag->SetAlpha(isCurrent ? 1 : 0);
  // Two changes within 0.6 seconds would otherwise leave two tweens pulling at the same scale.
  StopTweens(*_selectedBacking);
  const Tween rim = isCurrent ? ScaleTo(*_selectedBacking, 1.f, 0.6).Ease(Ease::OutElastic)
                              : ScaleTo(*_selectedBacking, 0.5f, 0.3);
  // A banner that scrolls in with another deck has it at once.
  if (!before) rim.Complete();
  if (auto* layout = Get<LayoutElement>()) {
    PreferTo(*layout, {0, isCurrent ? _selectedHeight : _defaultHeight}, 0.3);
  }
}

void Deck::LoadProfessionalImageAsync() {
  if (!_professionalImage) return;
  const auto& pro = GetService<ProfessionalDatabaseService>()->GetRecord(_deckModel.ProfessionalId);
  const bool isKnown = pro.id != 0;
  const std::string key = !isKnown ? _defaultProfessionalSprite
                          : _useLargeProPortrait
                              ? AssetLoaderExtensionMethods::GetFavoritesPortraitAssetKey(pro.Name)
                              : AssetLoaderExtensionMethods::GetDeckPortraitAssetKey(pro.Name);
  _portrait.Show(*this, *_professionalImage, key);
  // The shadow is the portrait's own picture, tinted below with the second colour.
  _portraitShadow.Show(*this, *_professionalShadow, key);
  const Color second =
      isKnown ? ColorPalette::GetAlternateColorFromCardClass(pro.CardClass) : kNoProBackingColor;
  _professionalBackground->SetColor(ColorBehind(pro));
  _professionalShadow->SetColor(second);
  _superpowerBacking->SetColor(second);
}

void Deck::SetSuperpowers() {
  std::vector<int32_t> ids;
  if (_deckModel.ProfessionalId != 0) {
    const auto* pros = GetService<ProfessionalDatabaseService>();
    // Only a deck that holds no list takes its pro's defaults. A list that is there but empty
    // stays empty, and no medal is shown.
    ids = _deckModel.SuperpowerIds.value_or(
        pros->GetRecord(_deckModel.ProfessionalId).DefaultSuperpowers);
  }
  // The last id goes to the first widget: 7, 8, 9 are shown as 9, 8, 7.
  std::ranges::reverse(ids);
  auto medals = GetWidgets(_superpowerTemplate);
  // Medals are reused from deck to deck. Missing ones are spawned, and the loop below switches off
  // the surplus: with four medals and two ids, the last two are hidden.
  while (medals.size() < ids.size()) {
    medals.push_back(&Spawn(_superpowerTemplate, _superpowerParent));
  }
  for (size_t i = 0; i < medals.size(); ++i) {
    medals[i]->GetObject().SetActive(i < ids.size());
    if (i >= ids.size()) continue;
    medals[i]->ParseCardData(
        DisplayCard(*this, GetService<CardDatabaseService>()->GetRecord(ids[i])));
  }
}

void Deck::ShowKind() {
  const bool isReadyMade = _deckModel.DeckType == DeckType::Pro, isLocked = IsLocked();
  // Comes before the return, since a template without the lock's parts still has a star.
  _favoriteButton->GetObject().SetActive(_showsFavoriteButton && !isLocked);
  if (!_lockedScreen) return;
  _deckIncompleteRoot->SetActive(!isReadyMade && !_deckModel.IsValid);
  _brandBanner->SetActive(isReadyMade && !isLocked);
  // Lock and outline are set for unlocked decks too, because a banner in a scrolling list may have
  // shown a locked one before.
  _lockedScreen->SetActive(isLocked);
  _outline->SetColor(isLocked ? _lockedOutlineColor : Color());
  // The rest only fills the lock screen, which is hidden now, so what an earlier deck left there
  // doesn't show.
  if (!isLocked) return;
  _lockedText->SetText(
      std::to_string(GetService<MilestoneService>()->GetLevelForProDeckUnlock(_deckModel.Id)));
  const auto& pro = GetService<ProfessionalDatabaseService>()->GetRecord(_deckModel.ProfessionalId);
  _pattern.Show(
      *this, *_lockedClassPattern,
      "ClassIconTile/" + CardUtilities::GetNameFromCardClass(pro.CardClass) + "_Transparent");
  _proIcon.Show(*this, *_lockedProIcon, AssetLoaderExtensionMethods::GetProIconAssetKey(pro.Name));
}
