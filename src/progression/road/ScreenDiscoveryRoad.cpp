/*
 * Shows the milestones as a scrolling road and plays a gain along it. Open only queues SetUp,
 * which runs a whole visit: it waits for the data, lays out the road, lets the colour run on,
 * shows explanations and rewards, and then hands over the controls. _shownPoints says how far the
 * road is coloured, and the current stop follows from it. An active close button stands for a road
 * at rest; incoming updates and Close itself go by it.
 */
#include "progression/road/ScreenDiscoveryRoad.h"

#include "core/scenes/ScreenManager.h"
#include "core/scenes/SequenceManager.h"
#include "core/state/StateKeys.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/progression/MilestoneService.h"
#include "engine/device/Format.h"
#include "engine/motion/Tween.h"
#include "engine/reflect/Json.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "progression/road/DiscoveryRoadLine.h"
#include "progression/road/DiscoveryRoadSmartScrollRect.h"
#include "progression/road/MilestoneRewardSequence.h"
#include "progression/road/RewardGroups.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/scrolling/SmartRenderer.h"
#include "ui/screens/HideDuringDiscoveryRoadSequence.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(ScreenDiscoveryRoad);

namespace {
constexpr int kRoadCells = 6;
}

void ScreenDiscoveryRoad::Created() {
  _smartScroll->changed.Add(this, &ScreenDiscoveryRoad::UpdateMainButton);
  Listen(&ScreenDiscoveryRoad::OnPoints);
  Follow<MilestoneService>(*this, &ScreenDiscoveryRoad::FollowMilestones);
}

const std::vector<PlayerMilestone>& ScreenDiscoveryRoad::Milestones() const {
  return GetService<MilestoneService>()->OrderedMilestones();
}

void ScreenDiscoveryRoad::Open(std::optional<uint32_t> previousPoints) {
  GetService<SequenceManager>()->EnqueueSequence(SetUp(previousPoints),
                                                 SequenceTag::ResearchRoadRewards);
}

void ScreenDiscoveryRoad::SetResearchPoints() {
  _totalText->SetText(
      Format::Number(GetService<MilestoneService>()->CurrentResearchPoints(), "N0"));
}

void ScreenDiscoveryRoad::OnPoints(const PlayerMilestonesUpdated& event) {
  SetResearchPoints();
  // A stop that they reach is shown in its turn.
  const bool isOnTheWay =
      MilestoneExtensionMethods::GetIndex(Milestones(), event.CurrentXp) == CurrentStop();
  // With stops at 100 and 200 and 120 shown, 150 runs at once, while 210 is left to
  // ShowProgressSequence.
  if (_line->StopCount() > 0 && _closeButton->IsActive() && isOnTheWay) {
    Run(FollowPoints(event.CurrentXp));
  }
}

Task ScreenDiscoveryRoad::FollowPoints(uint32_t points) {
  co_await RunLineTo(points);
  _line->RestMarker(_scrollToDuration);
}

void ScreenDiscoveryRoad::FollowMilestones() {
  const bool isShown = _line->StopCount() > 0 && _closeButton->IsActive();
  if (!isShown || ToJson(Milestones()) == _shownMilestones) return;
  // The height in the middle of the view is noted before the new layout and looked up in the new
  // grid after it, so the player stays where he was. Content at 400 under a view 1000 high gives
  // -400 - 500 = -900.
  const float scrolled = _smartScroll->Content()->AnchoredPosition().y;
  const float middle = -scrolled - _smartScroll->Viewport().Height() / 2;
  LayOutRoad();
  Run(ScrollTo(middle, _smartScroll->GetGridIndex({0, middle}, Axis::Vertical), false));
}

Task ScreenDiscoveryRoad::SetUp(std::optional<uint32_t> previousPoints) {
  if (_closed) co_return;
  _closesAfterwards = false;
  // Others may have opened while it waited for its turn.
  GetService<ScreenManager>()->BringToTop(GetObject());
  if (!GetObject().IsActive()) {
    GetObject().SetActive(true);
    _screen->Open();
  }
  auto* road = GetService<MilestoneService>();
  // Closing must end the wait too, or a road that doesn't load would hold up the queue.
  co_await Until([&] { return road->IsLoaded() || _closed; });
  if (_closed) co_return;
  SetResearchPoints();
  // He may have opened it himself just before it did: the same way isn't shown twice.
  const uint32_t points = road->CurrentResearchPoints();
  // With 100 asked for, 130 already shown and 150 now, it starts at 130. Without earlier points it
  // starts at 150, and the outer min keeps it from starting beyond points that have fallen.
  _shownPoints = std::min(std::max(previousPoints.value_or(points), _shownPoints), points);
  LayOutRoad();
  ScrollToCurrent(false);

  const auto hasGainedMore = [&] { return _shownPoints < road->CurrentResearchPoints(); };
  const auto hasNews = [&] { return hasGainedMore() || road->NewRewards().Since; };
  _closeButton->SetActive(!hasNews());
  co_await Until([this] { return !_screen->IsOpening(); });
  // Asked again, as points or rewards may have come in during the opening.
  _closeButton->SetActive(!hasNews());
  _screen->SetInteractable(false);
  // Kept now, since the sequence itself moves _shownPoints on.
  const bool hasGained = hasGainedMore();
  if (hasGained) co_await ShowProgressSequence();
  co_await ShowFtue();
  co_await _rewards->ShowMilestoneRewards();
  _screen->SetInteractable(true);
  _closeButton->SetActive(true);
  _smartScroll->SetVertical(true);
  // Changes to the milestones were ignored while the close button was hidden, so they are caught
  // up after it is back.
  FollowMilestones();
  const auto* others = GetService<SequenceManager>();
  const auto goesOn = [others] { return others->IsWaiting(SequenceTag::ResearchRoadRewards); };
  // A wish to close from before is granted now, unless another gain is waiting to be shown on this
  // same road.
  if (_closesAfterwards && !goesOn()) Close();
  if (!hasGained) co_return;
  // Other presentations wait until the player has had his look and closes it. Those that take place
  // here don't: the next gain, and a card that he has improved on the road.
  co_await Until(
      [&] { return _closed || goesOn() || others->IsWaiting(SequenceTag::CardRewards); });
}

int ScreenDiscoveryRoad::CurrentStop() const {
  return MilestoneExtensionMethods::GetIndex(Milestones(), _shownPoints);
}

// Leaves the cells to its callers: both then scroll without animation, which repositions them all.
void ScreenDiscoveryRoad::LayOutRoad() {
  _shownMilestones = ToJson(Milestones());
  RecycleAllWidgets();
  _subject->Set(IntDataElement(GetService<DeckDatabaseService>()->SelectedDeck().ProfessionalId),
                "Pro");
  _smartScroll->RepositionAction = [this](int index, Rect& cell) {
    UpdateMilestoneData(index, cell);
  };
  _smartScroll->SetCapacity(kRoadCells);
  _smartScroll->CalculateGrid(_milestoneExample->GetRect(), _locationExample->GetRect());

  std::vector<RoadStop> stops;
  for (const PlayerMilestone& milestone : Milestones()) {
    const bool isLocation = milestone.HasJourneyLocationRewards();
    const DiscoveryRoadRewardGroup& group = isLocation ? *_locationExample : *_milestoneExample;
    const Vec2 place = _smartScroll->GetGridPos(int(stops.size()));
    stops.push_back({.In = place + group.NodeIn(),
                     .Out = place + group.NodeOut(),
                     .Quota = milestone.Quotas.ResearchPoints,
                     .LocationColor = LocationColorOf(milestone, *this)});
  }
  // UpdateMilestoneData asks the line for colours and lengthens it, so the line has to be there
  // before cells are filled.
  _line->Begin(std::move(stops));
  _line->ShowProgress(float(_shownPoints));
  _line->RestMarker(0);

  for (int i = 0; i < std::min(kRoadCells, int(Milestones().size())); ++i) {
    Object& cell = Spawn(_cellTemplate, *_smartScroll->Content()).GetObject();
    _smartScroll->RegisterSmartRenderer(cell.GetOrAdd<SmartRenderer>());
  }
  _traveller->SetSiblingIndex(_traveller->Parent()->ChildCount() - 1);  // before the stops
}

void ScreenDiscoveryRoad::UpdateMilestoneData(int index, Rect& cell) {
  // The road may have been read again, and be shorter, since it was laid out.
  if (size_t(index) >= Milestones().size()) return;
  auto& container = *cell.Get<DiscoveryRoadDynamicContainer>();
  const PlayerMilestone& milestone = Milestones()[size_t(index)];
  // A jump places all cells anew, some where they were.
  const DiscoveryRoadRewardGroup* shown = container.MilestoneSubject();
  if (shown && shown->Record().Id == milestone.Id) {
    container.UpdateSubject(milestone);
  } else {
    container.SetSubjectData(milestone);
  }
  DiscoveryRoadRewardGroup& group = *container.MilestoneSubject();
  group.SetAchieved(CurrentStop() >= index);
  group.GroupSubject().Set(ColorDataElement(_line->ColorBefore(index)), "LastLocationColor");
  // The way to the next stop is seen before that is.
  _line->ExtendTo(index + 1);
}

void ScreenDiscoveryRoad::ScrollToCurrent(bool animate) {
  Run(ScrollTo(_smartScroll->GetGridPos(CurrentStop()).y, CurrentStop(), animate));
}

// ShowProgressSequence uses ScrollToHeight directly, so that vertical scrolling stays off between
// two stops.
Task ScreenDiscoveryRoad::ScrollTo(float height, int index, bool animate) {
  co_await ScrollToHeight(height, index, animate);
  _smartScroll->SetVertical(true);
}

Task ScreenDiscoveryRoad::ScrollToHeight(float height, int index, bool animate) {
  _smartScroll->SetVertical(false);
  _smartScroll->StopMovement();
  Rect& content = *_smartScroll->Content();
  const Vec2 target = _smartScroll->PositionThatShows(height);
  // With the default threshold a way of 800 glides and one of 1500 jumps. After a jump the cells
  // must be placed anew around the index, which a glide doesn't use.
  if (animate && std::abs(content.AnchoredPosition().y - target.y) <= _scrollDistanceThreshold) {
    co_await MoveTo(content, target, _scrollToDuration);
  } else {
    content.SetAnchoredPosition(target);
    _smartScroll->ForceRepositionAll(index);
  }
  UpdateMainButton();
}

// With quotas of 100, 200 and 300, 150 shown and 250 reached, the line runs to 200, stop 1
// celebrates, then it runs to 250 and the loop ends before stop 2.
Task ScreenDiscoveryRoad::ShowProgressSequence() {
  const uint32_t points = GetService<MilestoneService>()->CurrentResearchPoints();
  _mainButton->SetActive(false);
  for (int next = CurrentStop() + 1; next < _line->StopCount(); ++next) {
    const uint32_t quota = _line->Stop(next).Quota;
    co_await ScrollToHeight(_line->Stop(next - 1).Out.y, next - 1, true);
    if (_shownPoints < std::min(quota, points)) co_await RunLineTo(std::min(quota, points));
    if (quota > points) break;
    Celebrate(next);
  }
  _line->RestMarker(_scrollToDuration);
}

// _shownPoints is both start and running value, so CurrentStop moves along with the colour and a
// new run goes on from where the last one came. The line gets the unrounded value and moves
// evenly.
Tween ScreenDiscoveryRoad::RunLineTo(uint32_t points) {
  const auto show = [this](float value) {
    _shownPoints = uint32_t(std::lround(value));
    _line->ShowProgress(value);
  };
  return Animate(
             this, [this] { return float(_shownPoints); }, show, points, _stepDuration)
      .Ease(Ease::OutQuart);
}

// Levels count from 1 and stops from 0, so stop 2 is level 3. Cells are reused along the road, so
// the right one is found by its milestone, and none celebrates if that has no cell.
void ScreenDiscoveryRoad::Celebrate(int stop) {
  for (const auto* cell : GetWidgets(_cellTemplate)) {
    DiscoveryRoadRewardGroup* group = cell->MilestoneSubject();
    if (group && GetService<MilestoneService>()->GetMilestoneLevel(group->Record()) == stop + 1) {
      group->Celebrate();
    }
  }
}

Task ScreenDiscoveryRoad::ShowFtue() {
  co_await Explained(*this, StateKeys::kFtueResearchRoadPopup);
}

void ScreenDiscoveryRoad::OnClickInfo() {
  Explain(*this, StateKeys::kFtueResearchRoadPopup, true);
}

void ScreenDiscoveryRoad::UpdateMainButton() {
  const Vec2 home = _smartScroll->PositionThatShows(_smartScroll->GetGridPos(CurrentStop()).y);
  // Positive when the content's y must grow to get back: from -500 to a home of -300 it is 200, so
  // the button may show and WayBack turns by 90 degrees.
  const float above = home.y - _smartScroll->Content()->AnchoredPosition().y;
  _mainButton->SetActive(_closeButton->IsActive() && std::abs(above) > _buttonEffectDeadzone);
  _subject->Set(QuaternionDataElement(Vec3(0, 0, above > 0 ? 90.f : -90.f)), "WayBack");
}

void ScreenDiscoveryRoad::Close() {
  if (_closed) return;
  // During the opening or a presentation the wish is only noted, and SetUp carries it out at its
  // end.
  if (_screen->IsOpening() || !_closeButton->IsActive()) {
    _closesAfterwards = true;
    return;
  }
  // Set before the closing animation, so that the waits in SetUp end and the queue goes on.
  _closed = true;
  _smartScroll->SetEnabled(false);
  _screen->Close([this] { GetObject().Destroy(); });
}

void ScreenDiscoveryRoad::OnAnimateDiscoveryRoadOpen() {
  DispatchEvent(DiscoveryRoadOpened{});
}

void ScreenDiscoveryRoad::OnAnimateDiscoveryRoadClose() {
  DispatchEvent(DiscoveryRoadClosed{});
}
