/*
 * Shows a whole profile and the small banner of its deck. Init stores the player, and Show draws
 * everything from that copy; it runs again when one of the followed services changes or a fetched
 * deck arrives. For the local player Show first takes the newest record and the selected deck from
 * the services. For others the record stays as given, and the deck is asked from the server and
 * kept here. The figures and the theme go out through _playerData, while rank, name, deck and
 * favourites are set directly.
 */
#include "menu/profile/PlayerStatsFullScreen.h"

#include "collection/decks/Deck.h"
#include "collection/decks/ShowCardsScreen.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/modes/CentralCircuitService.h"
#include "data/player/PlayerInfoService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "menu/people/WidgetPlayerStats.h"
#include "menu/profile/CustomizeProfileScreen.h"
#include "menu/profile/PlayerProfileDataSubject.h"
#include "progression/ranks/WidgetRanking.h"
#include "protocol/collection/DeckCommands.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(DeckCardThumb);
REGISTER_COMPONENT(DeckBannerSimple);
REGISTER_COMPONENT(PlayerStatsFullScreen);

void DeckBannerSimple::Init(const DeckModel& record, const std::string& playerName) {
  using namespace AssetLoaderExtensionMethods;
  // Kept for OpenPreview, which runs at a later tap.
  _deck = record;
  _playerName = playerName;
  const ProfessionalDbRecord& pro =
      GetService<ProfessionalDatabaseService>()->GetRecord(record.ProfessionalId);
  ShowWhenLoaded(*_proThumbnail, pro.Name.empty() ? "" : GetDeckPortraitAssetKey(pro.Name));
  _classColorBacking->SetColor(Deck::ColorBehind(pro));

  const std::vector<DeckCardThumb*> thumbs = _deckCards->FindAll<DeckCardThumb>(Search::All);
  // The shorter of the two ends the loop: a deck may have fewer cards than the banner has places,
  // or more.
  for (size_t i = 0; i < std::min(thumbs.size(), record.CardIds.size()); ++i) {
    const CardDbRecord& card = GetService<CardDatabaseService>()->GetRecord(record.CardIds[i]);
    ShowWhenLoaded(*thumbs[i]->CardImage, card.name.empty() ? "" : card.GetSpriteAssetPath());
    // Whatever isn't a friend gets the backing for powers.
    thumbs[i]->BG->SetSprite(card.card_type == CardType::Friend ? _friendBacking : _powerBacking);
  }
  _button->SetInteractable(!record.CardIds.empty());
}

void DeckBannerSimple::OpenPreview() {
  // The callback holds copies of deck and name, so it doesn't depend on what the banner shows, or
  // whether it still exists, when the screen is ready.
  GetService<ScreenManager>()->Get<ShowCardsScreen>(
      [deck = _deck, owner = _playerName](ShowCardsScreen& cards) {
        cards.Initialize(deck, true);
        cards.InitializeDeckName(owner);
      });
}

void PlayerStatsFullScreen::Enabled() {
  // Names, pictures and the own deck come from these services, so a change in one of them draws
  // the whole screen again.
  Follow<PlayerInfoService, DeckDatabaseService, CardDatabaseService, CosmeticDatabaseService,
         ProfessionalDatabaseService>(*this, &PlayerStatsFullScreen::Show);
}

void PlayerStatsFullScreen::Init(const PlayerInfoAndStats& playerInfo) {
  _player = playerInfo;
  // Must be emptied before Show: otherwise the former player's deck would appear under the new
  // name, and no new one would be fetched.
  _othersDeck = {};
  Show();
  if (IsLocalPlayer()) Explain(*this, StateKeys::kFtuePlayerProfile);
}

void PlayerStatsFullScreen::Open() {
  _screen->Open();
}

void PlayerStatsFullScreen::Close() {
  _screen->Close([this] { GetObject().Destroy(); });
}

bool PlayerStatsFullScreen::IsLocalPlayer() const {
  return _player.PlayerId == GetService<PlayerInfoService>()->LocalPlayerInfo().PlayerId;
}

void PlayerStatsFullScreen::Show() {
  // The copy from Init grows old when the player edits his profile, so his own is read afresh each
  // time.
  if (IsLocalPlayer()) _player = GetService<PlayerInfoService>()->LocalPlayerInfo();
  _rankingWidget->ShowRating(_player.Details.Stats.Rating);
  _playerName->SetText(_player.NameAndHash.ToString());
  ShowTheme();
  PublishFigures();
  SetFavorites(_player.Details.CustomProfile.Favorites);
  _editProfileButton->SetActive(IsLocalPlayer());
  _currentDeck->Init(
      IsLocalPlayer() ? GetService<DeckDatabaseService>()->SelectedDeck() : _othersDeck,
      _player.NameAndHash.GetDisplayName());
  // The line may have been cut while it was on its way.
  if (!IsLocalPlayer() && _othersDeck.CardIds.empty()) FetchDeck();
}

void PlayerStatsFullScreen::ShowTheme() {
  const PlayerCustomProfile& profile = _player.Details.CustomProfile;
  _playerData->SetPlayerData(_player);
  const Color theme = PlayerProfileDataSubject::ColorOf(profile.Theme);
  // Moves each channel towards white and keeps 35% of its distance from it: 0 becomes 0.65, 0.2
  // becomes 0.72, and 1 stays 1.
  const auto pale = [](float channel) { return Lerp(1.f, channel, 0.35f); };
  _playerData->Set(ColorDataElement({pale(theme.r), pale(theme.g), pale(theme.b), 1}),
                   "profileBackground");

  const CardCosmeticDbRecord skin =
      GetService<CosmeticDatabaseService>()->GetCosmeticById(profile.Favorites.Skin).Record;
  _playerData->Set(AssetKeyDataElement(skin.Name.empty() ? "" : skin.GetSpriteAssetPath()),
                   "favoriteSkin");
}

void PlayerStatsFullScreen::PublishFigures() {
  const PlayerDetails& details = _player.Details;
  // Each tag must be the one that an observer in the template listens to; a figure is published as
  // plain digits.
  const std::pair<const char*, int32_t> figures[] = {
      {"bestRating", details.HighestRating},
      {"rankedWins", int32_t(details.Stats.Wins)},
      {"tavosCollectedToday", details.TavosToday},
      {"tavosCollectedLifetime", details.TavosAllTime},
      {"dailyChallengeWins", details.DailyChallengeWins},
      {"dailyChallengeCurrentStreak", details.DailyChallengeCurrentStreak},
      {"dailyChallengeLongestStreak", details.DailyChallengeHighestStreak},
      {"teamBuilderWins", details.PVPChallengeCompletions},
      {"centralCircuitRunsCompleted", details.CCCompletions},
      {"centralCircuitHighScore", details.CCHighestScore},
      {"cardsCollected", details.CardsPurchased},
      {"skinsCollected", details.SkinsCollected},
  };
  for (const auto& [tag, figure] : figures)
    _playerData->Set(StringDataElement(std::to_string(figure)), tag);
  // Apart from the table because it is a duration and needs its own format.
  _playerData->Set(
      StringDataElement(CentralCircuitService::FormatRunDuration(details.CCFastestTime)),
      "centralCircuitBestTime");
}

void PlayerStatsFullScreen::SetFavorites(const CustomProfileFavorites& favorites) {
  // Without any favourite the whole section goes, so its tiles and height can stay as they are.
  _favoritesSectionRoot->SetActive(!favorites.Empty());
  if (favorites.Empty()) return;
  SetFavorite(favorites.Pro, FavoriteType::Pro);
  SetFavorite(favorites.Friend, FavoriteType::Friend);
  SetFavorite(favorites.Power, FavoriteType::Power);
  SetFavorite(favorites.Skin, FavoriteType::Skin);
  SizeFavoritesArea();
}

void PlayerStatsFullScreen::SetFavorite(int32_t recordId, FavoriteType type) {
  // The first use of a type puts an empty reference into the map, and the tile is spawned then.
  // Later calls reuse it, so drawing again adds no second tile.
  Ref<PlayerFavoriteView>& view = _favoriteViews[type];
  if (!view) view = Spawn(_favoriteTemplate, _favoritesLayout);
  // A favourite that was taken away leaves its tile hidden, not destroyed, and it is neither drawn
  // nor counted for the height.
  view->GetObject().SetActive(recordId > 0);
  if (recordId > 0) view->Init(recordId, type);
}

void PlayerStatsFullScreen::SizeFavoritesArea() {
  // Counts the tiles that SetFavorite has just switched on, so it must run after all four calls.
  // Two tiles at a scale of 1 give 150 + 25 * 2 = 200.
  const auto shown = std::ranges::count_if(
      _favoriteViews, [](const auto& entry) { return entry.second->GetObject().IsActive(); });
  _favoritesArea->SetPreferredHeight((150 + 25 * float(shown)) * _favoritesScale);
}

void PlayerStatsFullScreen::FetchDeck() {
  const SelectedDeckInfo selected = _player.Details.SelectedDeckInfo;
  const GetDeckRequest request{
      .PlayerId = _player.PlayerId, .DeckId = selected.Id, .DeckType = selected.Type};
  // He may have chosen another deck since his profile was read, and that one comes.
  const AskOptions<GetDeckResponse> options{.IsMine = [request](const GetDeckResponse& answer) {
    // A ready-made deck may come as nobody's.
    const DeckModel& deck = answer.Deck;
    // For player 7 and deck 12, any deck of player 7 is accepted, but one with player 0 only if
    // its id is 12.
    return deck.PlayerId == request.PlayerId || (deck.PlayerId == 0 && deck.Id == request.DeckId);
  }};
  Ask(*this, request, options).Then(*this, [this](const Reply<GetDeckResponse>& reply) {
    // Returning before Show matters: with the deck still empty, Show would ask again at once, and
    // an empty answer would repeat that without end.
    if (!reply || reply.Answer.Deck.CardIds.empty()) return;
    _othersDeck = reply.Answer.Deck;
    // A deck that came as nobody's is given to the player shown here.
    _othersDeck.PlayerId = _player.PlayerId;
    // The deck has cards now, so this Show doesn't fetch again.
    Show();
  });
}

void PlayerStatsFullScreen::CopyPlayerIDToClipboard() {
  CopyHandle(_player.NameAndHash, _IDCopiedConfirmation);
}

void PlayerStatsFullScreen::OnClickEditProfile() {
  GetService<ScreenManager>()->Get<CustomizeProfileScreen>([](CustomizeProfileScreen& editor) {
    editor.GetObject().SetActive(true);
    // The editor gets the service's record, not this screen's copy.
    editor.Init(editor.GetService<PlayerInfoService>()->LocalPlayerInfo());
    editor.Open();
    AnalyticsWrapper::PublishAnalyticsEvent(editor, AnalyticsWrapper::EditProfile);
  });
}
