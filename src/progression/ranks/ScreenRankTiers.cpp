#include "progression/ranks/ScreenRankTiers.h"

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

void ScreenRankTiers::Open() {
  if (!GetWidgets(_tierTemplate).empty()) return;
  GetObject().SetActive(true);
  const auto* ranks = GetService<RankService>();
  const int rating = GetService<PlayerInfoService>()->LocalPlayerInfo().Details.Stats.Rating;
  const RankStep own = ranks->GetStepForValue(rating).Step;
  _widgetRanking->Initialize(own, rating);

  const std::vector<ClientRank>& tiers = ranks->Ranks();
  for (int i = 0; const ClientRank& tier : tiers) {
    AddMarker(tier, i);
    AddRow(tier, i, rating >= int(tier.Rating), i == own.Rank);
    ++i;
  }
  _progressBar->SetMaxValue(tiers.empty() ? 1 : int(tiers.back().Rating));
  _progressBar->SetValue(tiers.empty() ? 0 : float(rating));
  const Vec2 end{1, _fill->FillAmount()};
  _pointer->SetAnchors(end, end);
  _screen->Open();
}

void ScreenRankTiers::AddMarker(const ClientRank& tier, int position) {
  DataSubject& marker = Spawn(_thresholdTemplate, _progressBar);
  _progressBar->AddThreshold(marker.Get<ThresholdWidget>(), int(tier.Rating));
  marker.Set(IntDataElement(tier.Rating), "rating");
  marker.Set(ColorDataElement(ColorPalette::RankedTierColor(position)));
}

void ScreenRankTiers::AddRow(const ClientRank& tier, int position, bool isAchieved, bool isOwn) {
  DataSubject& row = Spawn(_tierTemplate, _rankDetailsParent);
  row.GetObject().SetSiblingIndex(0);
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
