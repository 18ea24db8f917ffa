/*
 * Lists the ranks with their rewards and marks the player's rating on a bar beside them. Show does
 * all the drawing, from the rank list and the local player's rating, and runs on opening and again
 * when either service reports a change. A rank's position in that list doubles as its number, for
 * its badge, its colour and the test for the player's own rank.
 */
#include "progression/ranks/ScreenRankTiers.h"

#include <ranges>

#include "data/cards/ColorPalette.h"
#include "data/player/PlayerInfoService.h"
#include "data/progression/RankService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "progression/ranks/WidgetRanking.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/PriceElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/bars/WidgetThresholdFillBar.h"
#include "ui/screens/OverlayScreen.h"

REGISTER_COMPONENT(ScreenRankTiers);

void ScreenRankTiers::Enabled() {
  Follow<RankService, PlayerInfoService>(*this, &ScreenRankTiers::Show);
}

void ScreenRankTiers::Open() {
  // Rows that exist already mean that the screen has been opened.
  if (!GetWidgets(_tierTemplate).empty()) return;
  GetObject().SetActive(true);
  Show();
  _screen->Open();
}

int ScreenRankTiers::Rating() const {
  return GetService<PlayerInfoService>()->LocalPlayerInfo().Details.Stats.Rating;
}

void ScreenRankTiers::Show() {
  const int rating = Rating();
  _widgetRanking->ShowRating(rating);

  const std::vector<ClientRank>& tiers = GetService<RankService>()->Ranks();
  const auto positions = std::views::iota(0, int(tiers.size()));
  // Show runs repeatedly, and ShowMarker adds a threshold for each rank, so the old ones have to
  // go first.
  _progressBar->ClearThresholds();
  SpawnEach(_thresholdTemplate, _progressBar, positions, std::identity(),
            [&](DataSubject& marker, int i) { ShowMarker(marker, tiers[size_t(i)], i); });
  // The list runs from the lowest rank to the highest; spawning it backwards puts the highest on
  // top.
  SpawnEach(_tierTemplate, _rankDetailsParent, positions | std::views::reverse, std::identity(),
            [&](DataSubject& row, int i) { ShowRow(row, tiers[size_t(i)], i); });
  // The last rank's rating is the full bar. Without ranks the bar gets a range of 1 and stays
  // empty.
  _progressBar->SetMaxValue(tiers.empty() ? 1 : int(tiers.back().Rating));
  _progressBar->SetValue(tiers.empty() ? 0 : float(rating));
  // Read after the value is set, as the filling follows from it. A fill of 0.4 pins the pointer to
  // the right edge at 40% of the height.
  const Vec2 end{1, _fill->FillAmount()};
  _pointer->SetAnchors(end, end);
}

void ScreenRankTiers::ShowMarker(DataSubject& marker, const ClientRank& tier, int position) {
  _progressBar->AddThreshold(marker.Get<ThresholdWidget>(), int(tier.Rating));
  marker.Set(IntDataElement(tier.Rating), "rating");
  marker.Set(ColorDataElement(ColorPalette::RankedTierColor(position)));
}

void ScreenRankTiers::ShowRow(DataSubject& row, const ClientRank& tier, int position) {
  // Reaching the exact rating is enough. The player's own rank is achieved but not passed: if
  // ranks begin at 0, 100 and 200 and a rating of 150 falls in rank 1, rank 0 is passed and rank 1
  // stands out.
  const bool isAchieved = Rating() >= int(tier.Rating);
  const bool isOwn = position == GetService<RankService>()->GetStepForValue(Rating()).Step.Rank;
  row.Set(AssetKeyDataElement(fmt::format("RankedBadges[badge_{}star]", position)), "rank");
  const std::vector<Reward>& rewards = tier.RewardData.Rewards;
  row.Set(rewards.empty()
              ? CurrencyDataElement(Currency::Token, 0, 0)
              : CurrencyDataElement(RewardType::ToCurrency(rewards[0].Type), rewards[0].Amount, 0));
  row.Set(BoolDataElement(isAchieved), "achieved");
  row.Set(BoolDataElement(isAchieved && !isOwn), "passed");
  row.Get<RankTierView>()->ToggleOnOff(isOwn);
}

void ScreenRankTiers::Close() {
  _screen->Close([this] { GetObject().Destroy(); });
}
