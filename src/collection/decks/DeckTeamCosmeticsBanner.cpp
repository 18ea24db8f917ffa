/*
 * Stands a deck's friends in rows as live board views behind the portrait of its pro. `UpdateDeck`
 * keeps a copy of the deck and starts `Refresh`, which picks a view for each friend, waits until
 * all are ready, sorts them into rows and lets the new ones land one after another. A `GroupFade`
 * alpha of 0 is the mark by which `CastFriends` tells `Refresh` who has to land.
 * `_refreshOnEnable` stays set until a refresh has run to its end, so that `Enabled` can start it
 * over.
 */
#include "collection/decks/DeckTeamCosmeticsBanner.h"

#include <cmath>

#include "cards/CardViewBoard.h"
#include "collection/decks/DeckEditingEvents.h"
#include "core/GameEventDispatcher.h"
#include "core/Logger.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/assets/AssetLoaderExtensionMethods.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/ColorPalette.h"
#include "data/cosmetics/CosmeticDatabaseService.h"
#include "data/player/PlayerInfoService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/draw/Material.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"

REGISTER_COMPONENT(DeckTeamCosmeticsBanner);
REGISTER_COMPONENT(StyleSelectSection);

namespace {
constexpr int kFriendsInRow = 4;
/// Between two landings: each friend calls its name.
constexpr Seconds kBetweenLandings = 0.08;

constexpr Color TeamGrey(float of255) {
  return {of255 / 255, of255 / 255, of255 / 255, 1};
}

// A view is known only by the card data it was last given. Once `UpdateUI` gives it another card,
// searches find it under that one.
int32_t CardShownBy(const CardViewBoard& view) {
  return view.GetCardData().card_db_record.card_template_id;
}
}  // namespace

// The old skin comes off before the new one goes on, so the card doesn't hold two. Only the passed
// deck changes; the caller has to store it.
void WearInDeck(const Component& context, DeckModel& deck, const DeckCosmetic& cosmetic) {
  const auto* skins = context.GetService<CosmeticDatabaseService>();
  AnalyticsWrapper::LogPerDeckSkinChange(
      context, context.GetService<CardDatabaseService>()->GetRecord(cosmetic.CardId).name,
      cosmetic.IsDefault() ? "default" : skins->GetCosmeticById(cosmetic.CosmeticId).Record.Name);
  deck.UnequipCosmetics(cosmetic.CardId);
  deck.EquipCosmetic(cosmetic);
}

void DeckTeamCosmeticsBanner::Created() {
  Listen(&DeckTeamCosmeticsBanner::OnWardrobeChanged);
  Follow<CosmeticDatabaseService>(*this, &DeckTeamCosmeticsBanner::OnSkinsChanged);
  // The template's paddings are copied before `Arrange` changes any. It looks them up by row
  // number, so both lists must keep the same length and order.
  for (const auto& row : _friendRows) _rowPadding.push_back(row->GetPadding());
}

void DeckTeamCosmeticsBanner::Enabled() {
  if (_refreshOnEnable) StartRefresh();
}

void DeckTeamCosmeticsBanner::Disabled() {
  if (_resetProPortraitOnDisable) Reset();
}

void DeckTeamCosmeticsBanner::UpdateDeck(const DeckModel& deck) {
  if (_cachedDeck.Equals(deck) && _cachedDeck.DoesMatchPlayerFeaturewise(deck)) return;
  // The pro comes first: it sets `_shadowColor`, which `CastFriends` then gives to the views.
  OnSelectProfessional(deck.ProfessionalId);
  _cachedDeck = deck;
  StartRefresh();
}

void DeckTeamCosmeticsBanner::OnSelectProfessional(int32_t proId) {
  const auto* pros = GetService<ProfessionalDatabaseService>();
  // An id that the catalogue lacks turns the banner grey, so the previous pro doesn't stay beside
  // the new deck's friends.
  if (!pros->HasRecord(proId)) {
    LogInfo("Unable to find professional record with id: {}", proId);
    return Reset();
  }
  const ProfessionalDbRecord& pro = pros->GetRecord(proId);
  _portrait.Show(*this, *_professionalImage,
                 AssetLoaderExtensionMethods::GetPreviewPortraitAssetKey(pro.Name));
  const Color proColor = pro.GetColor(true, true);
  const Color classColor = ColorPalette::GetAlternateColorFromCardClass(pro.CardClass);
  UpdateColors(classColor, proColor, classColor, proColor, pro.GetColor(true, false));
}

void DeckTeamCosmeticsBanner::Reset() {
  _portrait.Show(*this, *_professionalImage, _defaultProfessionalSprite);
  UpdateColors(TeamGrey(195), TeamGrey(160), TeamGrey(65), TeamGrey(102), TeamGrey(65));
}

void DeckTeamCosmeticsBanner::UpdateColors(Color materialColor1, Color materialColor2, Color border,
                                           Color background, Color shadow) {
  _professionalBackground->SetColor(background);
  _professionalBorder->SetColor(border);
  _friendsGround->SetColor(border);
  _friendsBG->OwnMaterial().SetColor("_Color", materialColor1);
  _friendsBG->OwnMaterial().SetColor("_Color2", materialColor2);
  // Kept for the views that `CastFriends` fills later; those already in the picture get it at
  // once.
  _shadowColor = shadow;
  for (CardViewBoard* view : GetWidgets(_cardBoardViewTemplate)) view->SetShadowColor(shadow);
}

// The flag is set before the check for being active, so a call while the banner is off is made up
// for in `Enabled`. The running refresh is stopped first, or two of them would move the same
// views.
void DeckTeamCosmeticsBanner::StartRefresh() {
  _refreshOnEnable = true;
  _refresh.Stop();
  if (IsActiveAndEnabled()) _refresh = Run(Refresh());
}

Task DeckTeamCosmeticsBanner::Refresh() {
  // The list lives in the coroutine's frame, so the condition below can refer to it while it
  // waits. With no friends the wait ends at once, and `Arrange` still runs to hide the rows.
  const std::vector<Ref<CardViewBoard>> friends = CastFriends();
  // Heights are known only then.
  co_await Until([&friends] {
    return std::ranges::all_of(friends, [](const auto& view) { return view->IsReady(); });
  });
  Arrange(friends);
  // `Arrange` sorts its own copy, so they land in the order of the deck and not by height. Only
  // those who land cost time: three new friends among eight take 3 * 0.08 = 0.24 seconds of
  // pauses.
  for (const auto& view : friends) {
    GroupFade& fade = *view->Get<GroupFade>();
    // The alpha outlasts a refresh that was stopped. Friends who were still waiting to land then
    // keep their 0 and land in the next one, although their card and skin no longer differ.
    const bool lands = fade.Alpha() == 0;
    fade.SetAlpha(1);
    if (lands) {
      view->AnimateSpawn(0);
      co_await Pause(kBetweenLandings);
    } else {
      view->PlayNextIdle(&CardViewBoard::kDefaultIdleParams);
    }
  }
  // Cleared only here, so a refresh that was cut short counts as still to be done.
  _refreshOnEnable = false;
}

// A friend gets the view that shows it already, else one whose card has left the deck, else a new
// one. If the views show A, B and D and the deck now has A, B and C, then A and B keep theirs and
// C takes over D's, hidden until it lands.
std::vector<Ref<CardViewBoard>> DeckTeamCosmeticsBanner::CastFriends() {
  // Collected before any view is refilled, since `UpdateUI` changes the card by which a view is
  // recognised.
  auto stale = GetWidgetsWhere(_cardBoardViewTemplate, [this](CardViewBoard& view) {
    return std::ranges::count(_cachedDeck.CardIds, CardShownBy(view)) == 0;
  });
  std::vector<Ref<CardViewBoard>> friends;
  for (const int32_t id : _cachedDeck.CardIds) {
    const CardDbRecord& record = GetService<CardDatabaseService>()->GetRecord(id);
    if (record.card_type != CardType::Friend) continue;
    const CardCosmeticDbRecord skin = SkinOf(id);
    CardViewBoard* view = ViewOf(id);
    // Has to be read before `UpdateUI` below overwrites the old skin.
    const bool lands = !view || view->GetCardData().Cosmetic.CosmeticId != skin.CosmeticId;
    if (!view && !stale.empty()) {
      view = stale.back();
      // What is taken over leaves the list, so that only unused views are recycled at the end.
      stale.pop_back();
    }
    if (!view) view = &Spawn(_cardBoardViewTemplate, _boardviewLoadingZone);
    if (lands) view->Get<GroupFade>()->SetAlpha(0);
    view->SetShadowColor(_shadowColor);
    view->UpdateUI({.card_db_record = record, .Cosmetic = skin});
    friends.emplace_back(view);
  }
  // They leave their rows at once, which are counted before the frame ends.
  for (CardViewBoard* view : stale)
    view->GetObject().SetParent(&_boardviewLoadingZone->GetObject());
  RecycleWidgets(_cardBoardViewTemplate, stale);
  return friends;
}

// Shares the friends out as evenly as whole numbers allow. Seven make (7 + 3) / 4 = 2 rows: the
// back one gets 7 / 2 = 3, the next (7 + 1) / 2 = 4. Ten make three rows of 3, 4 and 3. For no
// friends `rows` is 0, but the loop isn't entered, so nothing is divided by it.
std::vector<int> DeckTeamCosmeticsBanner::RowsOf(int friends) {
  const int rows = (friends + kFriendsInRow - 1) / kFriendsInRow;
  std::vector<int> places;
  for (int row = 0; int(places.size()) < friends; ++row) {
    // Every other row takes the odd one, so that heads show in the gaps.
    const int inRow = (friends + (row % 2 == 1 ? rows - 1 : 0)) / rows;
    // Capped at the number of friends, so the result has exactly one entry for each.
    places.resize(std::min(places.size() + size_t(inRow), size_t(friends)), row);
  }
  return places;
}

// Expects views that are ready, as it sorts by their height. The list is passed by value to leave
// the caller's order alone.
void DeckTeamCosmeticsBanner::Arrange(std::vector<Ref<CardViewBoard>> friends) {
  // Stable, so friends of equal height keep the order of the deck and don't swap places from one
  // refresh to the next.
  std::ranges::stable_sort(friends, std::greater(),
                           [](const auto& view) { return view->SkeletonNormalizedHeight(); });
  const int count = int(friends.size());
  const std::vector<int> rows = RowsOf(count);
  for (size_t i = 0; i < friends.size(); ++i) {
    if (rows[i] >= int(_friendRows.size())) {
      LogWarning("Not enough rows to hold {} friends", count);
      // Whoever finds no row stays under its present parent; the others are still placed.
      continue;
    }
    Object& row = _friendRows[size_t(rows[i])]->GetObject();
    row.SetActive(true);
    friends[i]->GetObject().SetParent(&row);
    friends[i]->GetObject().SetSiblingIndex(-1);
    // The scale falls towards the front: 7/6 in the back row, 1 in the next, 7/8 in the third.
    friends[i]->GetRect().SetScale(7.f / float(rows[i] + 6));
  }
  for (size_t i = 0; i < _friendRows.size(); ++i) {
    Object& row = _friendRows[i]->GetObject();
    // Starts from the template's padding each time, or the shift below would add up with every
    // refresh.
    Padding padding = _rowPadding[i];
    // Three rows that are alike would hide each other.
    if (i == 1 && (count == 9 || count == 12)) {
      // What one side loses the other gains, so the row keeps its width and only moves. With a
      // parent 1000 wide and a multiplier of 1 it goes 125 to the left; a negative multiplier
      // sends it to the right.
      const float shift = std::nearbyint(row.Parent()->GetRect().Width() * 0.125f) *
                          float(_centerRowOffsetMultiplier);
      padding.left -= shift;
      padding.right += shift;
    }
    _friendRows[i]->SetPadding(padding);
    // Rows that nobody stands in are hidden. The count is right because `CastFriends` has already
    // moved the leftover views out.
    row.SetActive(row.ChildCount() > 0);
  }
}

CardViewBoard* DeckTeamCosmeticsBanner::ViewOf(int32_t cardId) {
  return GetWidgetWhere(_cardBoardViewTemplate,
                        [cardId](CardViewBoard& view) { return CardShownBy(view) == cardId; });
}

// Judges the deck that `UpdateDeck` was last given, so that has to be called before the answer
// means anything.
bool DeckTeamCosmeticsBanner::IsOwnDeck() const {
  // The ready-made decks among the player's own don't name anybody.
  return _cachedDeck.PlayerId == 0 ||
         _cachedDeck.PlayerId == GetService<PlayerInfoService>()->LocalPlayerInfo().PlayerId;
}

// The deck's own skin wins, then the one that the player wears everywhere. That second step is
// skipped for somebody else's deck, which would otherwise show the local player's skins; such a
// card gets a record with nothing but its id.
CardCosmeticDbRecord DeckTeamCosmeticsBanner::SkinOf(int32_t cardId) const {
  const auto* skins = GetService<CosmeticDatabaseService>();
  if (const DeckCosmetic own = _cachedDeck.GetDeckCosmetic(cardId); own.IsValid()) {
    return skins->GetCosmeticById(own.CosmeticId).Record;
  }
  if (IsOwnDeck()) return skins->GetGloballyEquippedCosmeticForCard(cardId).Record;
  return {.CardId = cardId};
}

void DeckTeamCosmeticsBanner::OnSkinsChanged() {
  const auto wearsOldSkin = [this](CardViewBoard& view) {
    return view.GetCardData().Cosmetic.CosmeticId != SkinOf(CardShownBy(view)).CosmeticId;
  };
  // One outdated view is enough to start, as `CastFriends` compares them all and lets only the
  // changed ones land. If there is none, the picture is left undisturbed.
  if (GetWidgetWhere(_cardBoardViewTemplate, wearsOldSkin)) StartRefresh();
}

void DeckTeamCosmeticsBanner::OnWardrobeChanged(const WardrobeCosmeticChangedEvent& event) {
  const DeckCosmetic& worn = event.DeckCosmetic;
  // Cards outside this deck, and decks of other players, aren't touched by the local wardrobe.
  if (!IsOwnDeck() || std::ranges::count(_cachedDeck.CardIds, worn.CardId) == 0) return;
  CardViewBoard* view = ViewOf(worn.CardId);
  if (!view) {
    return LogWarning("A cosmetic was equipped but no matching BoardView was found? Cosmetic: {}",
                      worn.ToString());
  }
  // A skin chosen for this deck outranks the wardrobe, so then the view keeps its look. Otherwise
  // just this one view is refilled, without a refresh of the whole picture; an invalid cosmetic
  // means that the skin was taken off.
  if (!_cachedDeck.GetDeckCosmetic(worn.CardId).IsValid()) {
    CardData card = view->GetCardData();
    card.Cosmetic =
        worn.IsValid()
            ? GetService<CosmeticDatabaseService>()->GetCosmeticById(worn.CosmeticId).Record
            : SkinOf(worn.CardId);
    view->UpdateUI(card);
  }
  view->WhenReady([view] { view->AnimateSpawn(0); });
}
