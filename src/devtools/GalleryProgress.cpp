/*
 * Feeds sample data to progress widgets and opens reward presentations on demand. Started fills
 * the widgets on the page once; the other public methods each start one presentation. Those with a
 * screen of their own ask ScreenManager for it and set it up in the callback, before it is opened
 * or its sequence begins. Packs come from Pack, and the point values are shared, so the road shows
 * the same gain wherever it appears.
 */
#include "devtools/GalleryProgress.h"

#include "core/scenes/ScreenManager.h"
#include "data/cards/CardEvents.h"
#include "engine/reflect/Register.h"
#include "progression/packs/CardLevelUpRewardScreen.h"
#include "progression/packs/CardsDiscoveredToast.h"
#include "progression/packs/ResearcherRewards.h"
#include "progression/packs/ScreenResearchPack.h"
#include "progression/road/RoadMarks.h"
#include "progression/road/RoadWidgets.h"
#include "progression/unlocks/SmallUnlocks.h"
#include "shop/packs/ScreenRewardCardPack.h"
#include "ui/screens/ToastScreen.h"

REGISTER_COMPONENT(GalleryProgress);

namespace {
// A gain that crosses a level.
constexpr uint32_t kPointsBefore = 1190, kPointsAfter = 1250;
}  // namespace

void GalleryProgress::Started() {
  Find<RewardResearchPackWidget>()->Init(_cardIds);
  Find<DiscoveryRoadTavoReward>()->SetAmount(1200);
  Find<DiscoveryRoadTavoReward>()->SetCollected(false);
  // Only the earlier total is set here; GainPoints and Toast present the step from 1190 to 1250, a
  // gain of 60.
  Find<DiscoveryRoadThreshold>()->Init(kPointsBefore, true);
  Find<WidgetProCard>()->SetProfessional(4);
}

ResearchPack GalleryProgress::Pack(bool withRebate) const {
  ResearchPack pack = _pack;
  // The card ids of the page replace those in the copied pack, while _pack itself stays as it was
  // set.
  pack.Contents.CardIds.assign(_cardIds.begin(), _cardIds.end());
  // Without the rebate the type already in _pack is kept, not cleared.
  if (withRebate) pack.Result.RebateType = "CardByte";
  return pack;
}

void GalleryProgress::OpenPack(bool withRebate) {
  // The callback holds its own pack, so it needs nothing from this component when it runs.
  GetService<ScreenManager>()->Get<ScreenRewardCardPack>(
      [pack = Pack(withRebate)](ScreenRewardCardPack& screen) {
        screen.Initialize(pack);
        screen.PresentSequence();
      });
}

void GalleryProgress::DrawFromPack(bool withRebate) {
  GetService<ScreenManager>()->Get<RewardScreenResearchPack>(
      [pack = Pack(withRebate)](RewardScreenResearchPack& screen) {
        screen.Init(pack);
        screen.OpenScreen();
      });
}

void GalleryProgress::MeetResearcher() {
  GetService<ScreenManager>()->Get<ScreenRandomResearch>(
      [](ScreenRandomResearch& screen) { screen.OpenScreen(); });
}

void GalleryProgress::Discover() {
  // Ends a showing that is still under way, so that pressing again starts afresh. It stops the
  // other tasks of this component too.
  StopTasks();
  // Takes the first three ids, so _cardIds must hold at least three.
  _discoveries->Initialize({_cardIds.begin(), _cardIds.begin() + 3});
  Run(_discoveries->ShowToastAndCards());
}

void GalleryProgress::LevelUp() {
  GetService<ScreenManager>()->Get<CardLevelUpRewardScreen>(
      [id = _pack.Result.CardId](CardLevelUpRewardScreen& screen) {
        screen.PlayCardLevelUpSequence({.CardId = id, .Level = 3});
      });
}

void GalleryProgress::Toast() {
  GetService<ScreenManager>()->Get<ToastScreen>([id = _cardIds.front()](ToastScreen& screen) {
    auto* card = screen.Find<WidgetNewCard>();
    auto* road = screen.Find<WidgetDiscoveryRoad>();
    ToastScreen::ToastsCommand toasts;
    // The widgets are found beforehand, but each is given its values only when its toast's
    // callback runs.
    toasts.Add(card, [=] { card->Initialize(id, WidgetNewCard::Mode::Discovered); });
    toasts.Add(road, [=] { road->Initialize(kPointsBefore, kPointsAfter); });
    screen.GetObject().SetActive(true);
    screen.ShowToasts(std::move(toasts));
  });
}

void GalleryProgress::GainPoints() {
  Instantiate(_gainTemplate, *this).Present(kPointsBefore, kPointsAfter);
}

void GalleryProgress::FlipShard() {
  // Passes the opposite of the present state, so repeated calls turn the shard back and forth.
  Find<WidgetShard>()->ToggleWithAnimation(!Find<WidgetShard>()->State());
}
