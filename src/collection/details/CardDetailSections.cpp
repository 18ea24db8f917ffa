/*
 * Fills the scrolled parts of a card's details: its pack, its missions, the jump to a new reward
 * and the picture that shrinks above the list. The pack and the missions are drawn from the bound
 * element in UpdateState, while the jump waits for the event that rewards have been collected. The
 * header keeps a full height that depends on the room in the list, and takes its present height
 * from that and the scroll position.
 */
#include "collection/details/CardDetailSections.h"

#include "cards/missions/MissionWidgets.h"
#include "collection/details/CardLevelUpScreens.h"
#include "core/GameEventDispatcher.h"
#include "data/cards/CardDatabaseService.h"
#include "data/progression/MilestoneService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Screen.h"
#include "engine/ui/Text.h"
#include "engine/ui/controls/ScrollView.h"
#include "shop/packs/CardPackView.h"
#include "ui/kit/scrolling/ScrollRectUtilities.h"

REGISTER_ENUM(TargetRewardType, None, Skin, FieldNote);
REGISTER_COMPONENT(CardDetailCardPack);
REGISTER_COMPONENT(CardDetailMissions);
REGISTER_COMPONENT(CardDetailsScrollToReward);
REGISTER_COMPONENT(ShrinkingHeader);

namespace {
// The order of the milestones decides: a card that is in several packs shows the earliest. Without
// a match it gives a default pack, which UpdateState recognises by its Id of 0.
ResearchPack FirstPackWith(int32_t cardId, const MilestoneService& road) {
  for (const PlayerMilestone& milestone : road.OrderedMilestones()) {
    for (const ResearchPack& pack : milestone.Rewards.ResearchPacks) {
      if (std::ranges::count(pack.Contents.CardIds, cardId) > 0) return pack;
    }
  }
  return {};
}
}  // namespace

void CardDetailCardPack::ObserverAwake() {
  Follow<MilestoneService>(*this, &CardDetailCardPack::ShowLatest);
}

void CardDetailCardPack::UpdateState() {
  const ResearchPack pack = FirstPackWith(TypedData()->Value(), *GetService<MilestoneService>());
  _section->SetActive(pack.Id != 0);
  _packName->SetText(pack.Name);
  if (pack.Id != 0) Target(_cardPackView).Initialize(pack, 1, true);
}

void CardDetailMissions::UpdateState() {
  const auto& missions = TypedData()->Missions();
  _missionsRoot->SetActive(!missions.empty());
  _lockedTextRoot->SetActive(missions.empty());
  // Set only until the first row has been made. That row is kept, and later missions are parsed
  // into it.
  if (!_row) _animator->Set("Locked", missions.empty());
  if (missions.empty()) return;

  // Of several that are open, the one that has earned something.
  auto open = std::ranges::find_if(
      missions, [](const Mission& each) { return each.IsFinished() && !each.Claimed; });
  // With nothing to claim, the first unclaimed mission is taken. If all are claimed, the search
  // gives the end, and the row shows the one before it, which exists because an empty list has
  // returned above.
  if (open == missions.end()) open = std::ranges::find(missions, false, &Mission::Claimed);
  if (!_row) _row = Instantiate(_missionTemplate, _missionsRoot);
  _row->ParseData(open == missions.end() ? *std::prev(open) : *open, false);
}

void CardDetailsScrollToReward::ObserverOnEnable() {
  Listen(&CardDetailsScrollToReward::OnCollected);
}

TargetRewardType CardDetailsScrollToReward::TargetOf(const Reward& reward) {
  if (reward.IsSkin()) return TargetRewardType::Skin;
  return reward.Type == RewardType::CardLevelFlavorText ? TargetRewardType::FieldNote
                                                        : TargetRewardType::None;
}

void CardDetailsScrollToReward::OnCollected(const CardRewardsCollectedComplete& event) {
  if (!TypedData() || event.CardID != TypedData()->CardTemplateID()) return;
  if (_rewardType == TargetRewardType::None || !_scrollRect->ScrollsVertically()) return;
  const CardLevelData& level = GetService<CardDatabaseService>()->GetCardLevel(event.Level);
  const auto& rewards = level.CardLevelRewards.GetRewards(TypedData()->CardType());
  // Only the first reward of the level counts.
  if (rewards.empty() || TargetOf(rewards.front()) != _rewardType) return;
  ScrollRectUtilities::ScrollToOnAxis(*_scrollRect, *_scrollTarget, Axis::Vertical, true);
}

void ShrinkingHeader::Created() {
  // Read before FitToScreen, which changes the height through Follow. _wantedHeight then stays as
  // it is, so the header can grow back on a larger screen.
  _fullHeight = _wantedHeight = GetRect().Height();
  FitToScreen();
  _list->changed.Add(this, &ShrinkingHeader::Follow);
  Screen::Of(GetWorld()).resized.Add(this, &ShrinkingHeader::FitToScreen);
}

void ShrinkingHeader::FitToScreen() {
  // With a list 700 high, 300 for the room below, a lowest of 120 and a wanted height of 500, this
  // gives 400.
  const float fitting = std::clamp(_list->GetRect().Height() - _roomBelow, _lowest, _wantedHeight);
  const float before = std::exchange(_fullHeight, fitting);
  Rect& content = *_list->Content();
  auto& column = *content.Get<Column>();
  Padding padding = column.GetPadding();
  // Only the difference is added, so whatever else the template has in its padding survives
  // repeated resizing.
  padding.top += fitting - before;
  column.SetPadding(padding);
  // What the player reads stays below the picture.
  const Vec2 place = content.AnchoredPosition();
  // From 500 to 400 with a lowest of 120, the header was at its smallest beyond a scroll of 380. A
  // scroll of 450 becomes 350, which matches the smaller padding; one of 300 is held at 280, where
  // the new header is just at its smallest.
  const bool isBeneath = place.y > before - _lowest;
  content.SetAnchoredPosition(
      {place.x, isBeneath ? place.y + fitting - before : std::min(place.y, fitting - _lowest)});
  Follow();
}

void ShrinkingHeader::Follow() {
  const float scrolled = _list->Content()->AnchoredPosition().y;
  // Of 400, a scroll of 100 leaves 300. The clamp stops it at _lowest, and at the full height when
  // the list is pulled beyond its top.
  GetRect().SetSize(Axis::Vertical, std::clamp(_fullHeight - scrolled, _lowest, _fullHeight));
}
