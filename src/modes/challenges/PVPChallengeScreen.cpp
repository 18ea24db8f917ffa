/*
 * Shows one challenge and offers the single action that fits its state. The screen keeps only the
 * challenge's id and asks the service for the challenge each time, because it can vanish between
 * two calls. News from the service goes through OnChallenges to UpdateUI, which redraws markers,
 * rewards and buttons only when something has changed. Taps go through OnPress to a handler that
 * sends a request and keeps the buttons busy meanwhile. Init has to supply an id other than 0
 * before anything is shown.
 */
#include "modes/challenges/PVPChallengeScreen.h"

#include "cards/rewards/RewardWidget.h"
#include "core/ListenToAny.h"
#include "core/audio/AudioManagerService.h"
#include "data/currency/CurrencyService.h"
#include "data/decks/DeckEvents.h"
#include "data/modes/PvpChallengeService.h"
#include "data/player/PlayerInfoService.h"
#include "data/rewards/RewardService.h"
#include "data/shop/PurchaseService.h"
#include "engine/device/Texts.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/Control.h"
#include "modes/entry/GameModeScreen.h"
#include "protocol/lobby/MatchRequests.h"
#include "protocol/progression/RewardCommands.h"
#include "shop/currency/RaisedCounters.h"
#include "ui/kit/controls/ToggleGraphicsColor.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/text/TextAutoStyler.h"
#include "ui/ways/Play.h"
#include "ui/widgets/BusyGroup.h"

REGISTER_COMPONENT(PVPChallengeScreen);

void PVPChallengeScreen::Enabled() {
  Follow<PvpChallengeService>(*this, &PVPChallengeScreen::OnChallenges);
  ListenToAny<DeckValidationFailed>(*this, &PVPChallengeScreen::Close);
  UpdateUI();
}

// The id is stored at once, but drawing waits until the service has loaded its challenges.
void PVPChallengeScreen::Init(uint32_t challengeId) {
  _challengeId = challengeId;
  Run(ShowWhenLoaded());
}

Task PVPChallengeScreen::ShowWhenLoaded() {
  co_await Until([this] { return GetService<PvpChallengeService>()->IsLoaded(); });
  UpdateUI();
}

const PvpChallenge* PVPChallengeScreen::Challenge() const {
  return _challengeId == 0 ? nullptr
                           : GetService<PvpChallengeService>()->GetPvpChallenge(_challengeId);
}

void PVPChallengeScreen::Open() {
  _screenBase->Screen()->Open();
}

// The callback runs once the closing is done and before the object is destroyed, so it may still
// use the screen.
void PVPChallengeScreen::Close() {
  _screenBase->Screen()->Close([this] {
    if (_actionClosed) _actionClosed();
    GetObject().Destroy();
  });
}

void PVPChallengeScreen::OnChallenges() {
  // Without an id, UpdateUI simply returns. With an id whose challenge is gone, the screen closes,
  // but through OnceOpen, so that closing doesn't cut into an opening.
  if (_challengeId == 0 || Challenge()) return UpdateUI();
  _screenBase->Screen()->OnceOpen([this] { Close(); });
}

void PVPChallengeScreen::UpdateUI() {
  const PvpChallenge* challenge = Challenge();
  if (!challenge) return;
  // Whenever the same data arrive again the prizes would blink, and a tap on a button would be
  // lost.
  const auto [isUnlocked, lockedText] =
      GetService<PlayerInfoService>()->IsGameTypeUnlocked(GameType::PvpChallenge);
  // The lock's text is part of the comparison because the buttons depend on it: when the mode
  // unlocks, the challenge's JSON may be the same, yet the screen must be redrawn.
  const std::string told = ToJson(*challenge) + (isUnlocked ? "" : lockedText);
  if (std::exchange(_shownChallenge, told) == told) return;
  const PvpChallengeMetadata& about = challenge->Metadata;
  const PvpChallengeStatus& status = challenge->Status;
  _screenBase->NetworkInjectData(about.Title, about.Subtitle, about.Description,
                                 about.BannerKeyArt);
  _numWinsBlurb->Say("{0} wins to claim the grand prize!", {challenge->Wins});
  // The win markers have to be made before PlaceRewards, which reads their positions and widths.
  ShowMarkers(*_winMarkers, _winMarkerTemplate, challenge->Wins, status.Wins);
  PlaceRewards(*challenge);
  ShowMarkers(*_lossMarkers, _lossMarkerTemplate, challenge->Losses, status.Losses);

  _winCountRoot->SetActive(status.PaidToEnter);
  _lossesRoot->SetActive(status.PaidToEnter);
  _winCountText->Say("{0:N0}", {status.Wins});
  UpdateButtons();
}

// Builds the row anew. With a count of 5 and 2 reached, markers 1 and 2 are toggled on and 3 to 5
// off; a marker that has a text gets its number, counted from 1.
void PVPChallengeScreen::ShowMarkers(Object& row, const Template<ToggleGraphicsColor>& source,
                                     uint32_t count, uint32_t reached) {
  for (Object* marker : row.Children()) marker->Discard();
  for (uint32_t i = 0; i < count; ++i) {
    ToggleGraphicsColor& marker = Instantiate(source, row);
    marker.SetToggle(i < reached);
    if (Text* number = marker.Find<Text>()) number->SetText(std::to_string(i + 1));
  }
}

// Puts each tile over its marker unless the tile to its right is in the way. With tiles 100 wide,
// a gap of 2 and markers at 240 and 300, the right tile stands at 300 and leaves an edge of 248.
// The next may go no further than 248 - 50 = 198, so its triangle moves 42 to the right to reach
// 240.
void PVPChallengeScreen::PlaceRewards(const PvpChallenge& challenge, float scale) {
  // This also clears the tiles of an unfinished first pass when the function calls itself with
  // another scale.
  for (Object* tile : _rewards->Children()) tile->Discard();
  // Without wins there is no marker to measure, and marker(0) would ask for child -1.
  if (challenge.Wins == 0) return;
  const auto marker = [this](uint32_t wins) -> Rect& {
    return _winMarkers->Child(int(wins) - 1)->GetRect();
  };
  // The lean is added only when a tile is placed. The edges are reckoned without it, as it shifts
  // all tiles alike.
  const float lean = marker(challenge.Wins).Width() * _tileLean / 2;
  // From the last to the first: a tile gives way to the left, and its triangle stays at its marker.
  float edge = std::numeric_limits<float>::max();
  for (uint32_t wins = challenge.Wins; wins > 0; --wins) {
    const auto tier = challenge.Rewards.find(wins);
    // Wins without a valid reward take no room: the edge stays as it was for the next tile.
    if (tier == challenge.Rewards.end() || !tier->second.IsValid()) continue;
    const Reward& reward = tier->second;
    const bool isGrand = reward.Metadata.IsGrandPrize;
    Object& tile = Instantiate(isGrand ? _grandPrizeTemplate : _rewardTemplate, _rewards);
    const auto& entries = challenge.Status.RewardEntries;
    tile.Find<RewardWidget>(Search::All)
        ->Initialize(reward, entries.contains(wins) ? entries.at(wins) : RewardEntry{});

    const float half = tile.GetRect().Width() * scale / 2;
    // Tiles are compared with their markers by x alone, which works because the rewards' row is as
    // wide as the markers' row.
    const float markerX = marker(wins).LocalPosition().x;
    const float x = std::min(markerX, edge - half);
    // The first have no room left: all get as wide as a marker.
    if (scale == 1 && x < marker(1).LocalPosition().x)
      return PlaceRewards(challenge, marker(1).Width() / tile.GetRect().Width());
    tile.GetRect().SetScale(scale);
    const bool isLifted = isGrand && reward.Amount > 1;
    tile.GetRect().SetAnchoredPosition({x + lean, isLifted ? _grandPrizeLift : 0});
    // The triangle is a child of the scaled tile, so its offset is divided by the scale: 12 units
    // at a scale of 0.6 become 20 inside the tile. Under a lifted tile it is also lowered, to stay
    // near its marker.
    tile.FindByName("Triangle")
        ->GetRect()
        .SetAnchoredPosition({(markerX - x) / scale, isLifted ? _liftedTriangleY : 0});
    edge = x - half - _tileGap;
  }
}

// The cases are tried in order, and the order matters: rewards are collected before a reset is
// offered, and a free entry is offered before a paid one. A challenge that is itself unlocked
// passes the mode's lock. The challenge must exist, which UpdateUI has checked.
void PVPChallengeScreen::UpdateButtons() {
  const PvpChallenge& challenge = *Challenge();
  const auto add = [this](const std::string& label, Handler handler) {
    _screenBase->CreatePrimaryButton(label, [this, handler] { OnPress(handler); });
  };
  _screenBase->ClearButtons();
  const auto [isUnlocked, lockedText] =
      GetService<PlayerInfoService>()->IsGameTypeUnlocked(GameType::PvpChallenge);
  if (!isUnlocked && !challenge.Status.Unlocked) {
    ShowModeLock(_screenBase->CreatePrimaryButton(lockedText, {}), GameType::PvpChallenge);
  } else if (challenge.IsCompleted() && challenge.Status.HasClaimableRewards()) {
    add("COLLECT", &PVPChallengeScreen::OnCollectClick);
  } else if (challenge.IsCompleted()) {
    add("RESET", &PVPChallengeScreen::OnResetClick);
  } else if (challenge.Status.PaidToEnter) {
    add("PLAY", &PVPChallengeScreen::OnPlayClick);
  } else if (const int free = challenge.FreeEntriesLeft(); free > 0) {
    add(Texts::Say(free == 1 ? "{0} FREE ENTRY" : "{0} FREE ENTRIES", {free}),
        &PVPChallengeScreen::OnEnterClick);
  } else {
    const EntryCost& cost = challenge.EntryCost;
    _screenBase->CreatePrimaryButtonWithPrice(
        "ENTER", TextAutoStyler::FormatCost(cost.Amount, cost.Type, "FREE"),
        [this] { OnPress(&PVPChallengeScreen::OnEnterClick); });
    _buttons->SetPrice(cost.Amount, cost.Type);
    if (cost.Amount > 0) Get<RaisedCounters>()->Raise({cost.Type});
  }
}

// The challenge may have gone since the button was made. The handlers for entering and collecting
// use it without a check of their own, so taps have to come through here.
void PVPChallengeScreen::OnPress(Handler handler) {
  if (Challenge()) (this->*handler)();
}

void PVPChallengeScreen::OnEnterClick() {
  const EntryCost cost = Challenge()->EntryCost;
  // With a free entry left, or a cost of 0, the balance isn't looked at.
  if (Challenge()->FreeEntriesLeft() == 0 && cost.Amount > 0) {
    if (!CurrencyService::HasBalance(cost.Type)) return;
    PurchaseService& purchases = *GetService<PurchaseService>();
    if (!purchases.CanAffordPurchase(cost.Type, cost.Amount))
      return purchases.ShowDefaultNotEnoughPopUp(cost.Type, int32_t(cost.Amount));
  }
  // The sound is played only when the service has answered, not on the tap.
  _buttons->While(GetService<PvpChallengeService>()->EnterChallenge(_challengeId))
      .Then(*this, [this](const auto& reply) {
        if (reply) GetService<AudioManagerService>()->PlaySfxUI("Challenge Mode/Entry Fee Paid");
      });
}

void PVPChallengeScreen::OnPlayClick() {
  PlayWhenSaved(*this, [this] {
    // This may run later than the tap, after the deck has been saved, so the challenge is looked
    // up again.
    if (!Challenge()) return;
    if (Challenge()->End > DateTime::UtcNow()) return Play();
    // It has ended during its last match. The next one has to be entered first.
    _buttons->While(GetService<PvpChallengeService>()->ReadChallenges())
        .Then(*this, [this](const auto&) {
          // The fresh data decide: the match starts only if the challenge still exists, is paid
          // for, and the screen is still there.
          if (Challenge() && Challenge()->Status.PaidToEnter && IsStillThere(*this)) Play();
        });
  });
}

void PVPChallengeScreen::Play() {
  _screenBase->Play(MatchPlayPvpChallengeRequest{.ChallengeId = _challengeId});
}

void PVPChallengeScreen::OnCollectClick() {
  // He has tapped prizes one by one. None of them can be claimed twice.
  const auto isClaiming = [this] { return IsAsking(*this, typeid(ClaimRewardsRequest)); };
  // While a claim is under way no second one is sent; the buttons just stay busy until it is over.
  if (isClaiming()) return _buttons->BusyUntil([isClaiming] { return !isClaiming(); });

  RewardService& rewards = *GetService<RewardService>();
  std::vector<RewardEntry> entries;
  std::vector<ClaimInfo> infos;
  // Gathers the entries that are granted and not yet claimed. Both lists grow together, so that
  // each info belongs to the entry at the same index.
  for (const auto& [wins, entry] : Challenge()->Status.RewardEntries) {
    if (entry.Claimed || !entry.Granted()) continue;
    const Reward* reward = rewards.GetRewardFromCache(entry.RewardId);
    const bool isBytes = reward && reward->Type == RewardType::CardBytes;
    entries.push_back(entry);
    // A card id is sent only for card bytes. Other rewards, and those not found in the cache, get
    // 0.
    infos.push_back({.CardId = isBytes ? uint32_t(reward->Data.FirstId()) : 0});
  }
  // Without an answer, or when he has them already, the challenge knows less than the server.
  auto& challenges = *GetService<PvpChallengeService>();
  // The callback captures the service alone and touches nothing of this screen.
  _buttons->While(rewards.ClaimRewards(std::move(entries), std::move(infos)))
      .Then(challenges, [&challenges](const auto& reply) {
        if (!reply) challenges.Request();
      });
}

// Nothing is redrawn here: the buttons change when the new state of the challenge arrives in
// OnChallenges.
void PVPChallengeScreen::OnResetClick() {
  _buttons->While(GetService<PvpChallengeService>()->ResetChallenge(_challengeId));
}
