/*
 * Lays out the road of milestones in a scroll view and moves patterned backgrounds along behind
 * it. CalculateGrid turns the milestones into cell heights, positions and background bands, which
 * the other methods read, so it has to run before anything is placed and again when the milestones
 * change. The base class decides which cells to place, and each repositioning, forced or by
 * scrolling, ends with the backgrounds. The container at the end holds the widget for one
 * milestone and picks its template by the same test that gives the cell its height.
 */
#include "progression/road/DiscoveryRoadSmartScrollRect.h"

#include "data/progression/JourneyService.h"
#include "data/progression/MilestoneService.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Guard.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Scrollbar.h"
#include "progression/road/RewardGroups.h"

REGISTER_COMPONENT(DiscoveryRoadSmartScrollRect);
REGISTER_COMPONENT(DiscoveryRoadDynamicContainer);

namespace {
/// The ground goes on beyond the road's ends, where a finger can pull it.
constexpr float kGroundOverhang = 250;
constexpr const char* kDefaultPattern = "Pattern_RR_HQLab";
}  // namespace

void DiscoveryRoadSmartScrollRect::CalculateGrid(const Rect& milestoneRect,
                                                 const Rect& locationRect) {
  _gridCache.clear();
  _cellHeights.clear();
  _spacing = {0, _minSpacing.y};
  // Heights are counted from the road's foot up. With a bottom padding of 100, a gap of 20 and
  // cells of 200 and 300, the centres lie at 200 and 470.
  float y = _padding.bottom;
  for (const PlayerMilestone& milestone : GetService<MilestoneService>()->OrderedMilestones()) {
    const float height =
        (milestone.HasJourneyLocationRewards() ? locationRect : milestoneRect).Height();
    _gridCache.push_back({_padding.left, y + height / 2});
    _cellHeights.push_back(height);
    y += height + _spacing.y;
  }
  Content()->SetSize(Axis::Vertical, y + _padding.top);
  // Comes last, as it needs the content's height and the positions of the cells.
  FindBands();
}

void DiscoveryRoadSmartScrollRect::FindBands() {
  const auto* road = GetService<MilestoneService>();
  const float end = Content()->Height() + kGroundOverhang;
  // One band for the whole road to begin with. Each place then cuts the last band off at the
  // centre of its cell and opens another up to the end, so the bands join without gaps and rise in
  // order, provided the indices do. PlaceBGRect searches them by that order.
  _bands = {{-kGroundOverhang, end, kDefaultPattern}};
  for (int32_t index : road->LocationMilestoneIndices()) {
    // Relies on each of these milestones having at least one location.
    const uint32_t id = road->OrderedMilestones()[size_t(index)].Rewards.JourneyLocations.front();
    const std::string& pattern = GetService<JourneyService>()
                                     ->GetDistrictLocation(int32_t(id))
                                     .ResearchRoadBackgroundAssetKey;
    _bands.back().upper = GetGridPos(index).y;
    _bands.push_back({GetGridPos(index).y, end, pattern.empty() ? kDefaultPattern : pattern});
  }
  // The same band number may now stand for other bounds or another pattern, so each tile has to be
  // set up anew.
  for (Tile& tile : _backgroundRects) tile.band = -1;
}

Vec2 DiscoveryRoadSmartScrollRect::PositionThatShows(float height) const {
  const float view = Viewport().Height();
  // Brings the height to the middle of the view, but not past the road's ends. With a content of
  // 1000 and a view of 400, height 500 gives -700, which shows 300 to 700; height 100 would give
  // -300 and is held at -400, the foot. In a content shorter than the view the foot wins.
  return {0, std::min(std::max(-height - view / 2, -Content()->Height()), -view)};
}

void DiscoveryRoadSmartScrollRect::ForceRepositionAll(int startIndex) {
  // At the road's end all cells still have a milestone.
  const int lastStart = int(_gridCache.size()) - Capacity() + _firstIndexBuffer;
  SmartScrollRect::ForceRepositionAll(std::min(startIndex, lastStart));
  PlaceBGRect();
}

void DiscoveryRoadSmartScrollRect::Place(int cellIndex, Rect& cell) {
  if (cellIndex < 0 || cellIndex >= int(_gridCache.size())) return;
  cell.SetSize(Axis::Vertical, _cellHeights[size_t(cellIndex)]);
  cell.SetAnchoredPosition(GetGridPos(cellIndex));
  // Size and position are set by now, so the callback finds the cell as it will stand.
  if (RepositionAction) Guarded(this, "filling a cell", [&] { RepositionAction(cellIndex, cell); });
}

Box DiscoveryRoadSmartScrollRect::CellBox(int index) const {
  // With the gaps around it, so that some cell is always in view.
  const float height = _cellHeights[size_t(index)] + _spacing.y;
  // Measured from the content's top, hence the subtraction of its height. Half a gap on either
  // side makes neighbouring boxes meet.
  return {0, GetGridPos(index).y - height / 2 - Content()->Height(), Content()->Width(), height};
}

void DiscoveryRoadSmartScrollRect::RegisterBackgroundRenderer(
    DiscoveryRoadBackgroundSmartScrollRectElement& tile) {
  _backgroundRects.push_back({.element = tile});
}

void DiscoveryRoadSmartScrollRect::RepositionFromQueue(Vec2 newValue) {
  SmartScrollRect::RepositionFromQueue(newValue);
  PlaceBGRect();
}

void DiscoveryRoadSmartScrollRect::PlaceBGRect() {
  const float scrolled = Content()->AnchoredPosition().y;
  // How high on the road the lower edge of the view lies.
  const float foot = -scrolled - Viewport().Height();
  const auto lowest = std::ranges::upper_bound(_bands, foot, {}, &Band::upper);
  // The tiles take turns, beginning with the band below the screen: one that is seen stays.
  const int first = std::max(int(lowest - _bands.begin()) - 1, 0);
  // Without any tiles this equals first, so the loop, which divides by their number, doesn't run.
  const int end = int(std::min(size_t(first) + _backgroundRects.size(), _bands.size()));
  for (int band = first; band < end; ++band) {
    // With three tiles, bands 2, 3 and 4 use tiles 2, 0 and 1. One band further up, band 5 takes
    // tile 2, and the other two stay as they are.
    Tile& tile = _backgroundRects[size_t(band) % _backgroundRects.size()];
    if (tile.band != band) RepositionBGRect(tile, band);
    // Counted in repeats of the pattern: a tile three times as high as the pattern shows it three
    // times.
    const Vec2 size = tile.element->GetRect().Size() / _patternSize;
    // Starting from the band's own height keeps the pattern in step from one band to the next; the
    // parallax shifts it with the scrolling.
    const float start = (_bands[size_t(band)].lower + scrolled * _parallax) / _patternSize;
    tile.element->Pattern().SetTextureRect({0, start, size.x, size.y});
  }
}

void DiscoveryRoadSmartScrollRect::RepositionBGRect(Tile& tile, int band) {
  const auto& [lower, upper, pattern] = _bands[size_t(band)];
  tile.band = band;
  Rect& rect = tile.element->GetRect();
  rect.SetSize(Axis::Vertical, upper - lower);
  rect.SetAnchoredPosition({0, lower});
  tile.load = Assets::Load<Sprite>(pattern);
  tile.load.Then([element = tile.element](const AssetHandle<Sprite>& load) {
    // The tile may be gone when the load ends. If the load gave nothing, the tile keeps the look
    // it had.
    if (!element || !load.Result()) return;
    element->Pattern().SetTexture(*load.Result());
    element->Pattern().SetEnabled(true);
  });
}

void DiscoveryRoadDynamicContainer::SetSubjectData(const PlayerMilestone& milestone) {
  if (_milestoneSubject) _milestoneSubject->GetObject().Discard();
  _milestoneSubject = Instantiate(
      milestone.HasJourneyLocationRewards() ? _locationTemplate : _milestoneTemplate, *this);
  _milestoneSubject->Init(milestone);
  // Counts the widgets made here; UpdateSubject leaves it alone, as it keeps the widget.
  ++_version;
}

// The template isn't chosen again, so the milestone must be of the same kind as the one before,
// with or without a location. Before the first SetSubjectData this does nothing.
void DiscoveryRoadDynamicContainer::UpdateSubject(const PlayerMilestone& milestone) {
  if (_milestoneSubject) _milestoneSubject->Init(milestone);
}
