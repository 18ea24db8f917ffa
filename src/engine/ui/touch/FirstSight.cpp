/*
 * Keeps, for graphics that take touches, the time since which they have been in sight. A look goes
 * through the draw order from front to back and marks grid points as covered, so a graphic is
 * noted only if it still meets an open point. The sightings outlast the look, and the look's
 * number tells whether one is current. SeenFor and Renew work on the latest look, so Look has to
 * run before them.
 */
#include "engine/ui/touch/FirstSight.h"

#include <optional>

#include "engine/draw/Affine.h"
#include "engine/scene/Object.h"
#include "engine/ui/Camera.h"
#include "engine/ui/Clip.h"
#include "engine/ui/DrawOrder.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Screen.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/touch/TouchReceiver.h"

namespace {
/// It looks at points that lie a quarter of the smallest button apart.
constexpr float kPointsAcross = 48, kPointsUp = 86;
constexpr int kMostAcross = 64;
}  // namespace

/// Points all over the screen, and which of them are covered already. A bit is a column.
FirstSight::Points::Points(Vec2 screen, std::vector<uint64_t>& covered) : _covered(covered) {
  // The last term keeps a row within the 64 bits of its mask. A screen of 1920 by 1080 gets
  // max(min(40, 12.6), 30) = 30 pixels, so 64 columns and 36 rows.
  apart =
      std::max(std::min(screen.x / kPointsAcross, screen.y / kPointsUp), screen.x / kMostAcross);
  _across = std::min(int(screen.x / apart), kMostAcross);
  _open = int(screen.y / apart);
  _covered.assign(size_t(_open), 0);
}

bool FirstSight::Points::Meet(const Box& box, bool hides) {
  // Rounding up both edges gives a half-open range: a box from 2.3 to 5 holds points 3 and 4, and
  // one that lies between two points holds none.
  const auto place = [](float edge, int most) { return std::clamp(int(std::ceil(edge)), 0, most); };
  const int up = int(_covered.size());
  const int left = place(box.x, _across), right = place(box.Right(), _across);
  const int low = place(box.y, up), top = place(box.Top(), up);
  if (left >= right) return false;
  const uint64_t whole = ~uint64_t(0) >> (kMostAcross - _across);
  // For left 3 and right 5 this is binary 11000. The return above keeps the shift below 64, where
  // it would be undefined.
  const uint64_t points = (~uint64_t(0) >> (kMostAcross - (right - left))) << left;
  bool isMet = false;
  for (int row = low; row < top; ++row) {
    uint64_t& covered = _covered[size_t(row)];
    if ((points & ~covered) == 0) continue;
    isMet = true;
    if (!hides) break;
    covered |= points;
    // A row that is full already never gets here, so it is counted off only once.
    if (covered == whole) --_open;
  }
  return isMet;
}

void FirstSight::Look(World& world) {
  ++_look;
  const DrawOrder& order = DrawOrder::Now(world);
  _takes.assign(order.Fades().size(), true);
  // Entry 0 stands for no fade. An outer one has to come before those inside it, as its result is
  // read here; the clips below need the same order.
  for (size_t i = 1; i < _takes.size(); ++i) {
    const DrawOrder::FadeNode& fade = order.Fades()[i];
    _takes[i] = _takes[size_t(fade.outer)] && fade.group->BlocksTouches();
  }
  _clips.assign(1, kEverywhere);
  for (size_t i = 1; i < order.Clips().size(); ++i) {
    const DrawOrder::ClipNode& clip = order.Clips()[i];
    _clips.push_back(Overlap(_clips[size_t(clip.outer)], clip.clip->WorldBox()));
  }

  Points points(Screen::Of(world).Size(), _covered);
  const UiRoot* root = nullptr;
  bool isReachable = false;
  Vec2 first, step;  // of the points, in this root's world
  for (auto item = order.Items().rbegin(); item != order.Items().rend(); ++item) {
    if (points.AreCovered()) break;
    const Graphic& graphic = *item->graphic;
    if (!graphic.BlocksTouches() || !_takes[size_t(item->fade)]) continue;
    if (item->root != root) {
      root = item->root;
      isReachable = TouchReceiver::IsReachable(*root);
      const View view = ViewOf(root->GetRect());
      const float apart = points.apart;
      // Points lie in the middle of their cells: 30 pixels apart, the first is at 15 and the next
      // at 45.
      first = view.ScreenToWorld({apart / 2, apart / 2}).Flat();
      step = view.ScreenToWorld({apart * 1.5f, apart * 1.5f}).Flat() - first;
    }
    if (!isReachable) continue;
    const Box box = Overlap(WorldBoxOf(graphic.GetRect()), _clips[size_t(item->clip)]);
    const Vec2 low = box.Position() - first;
    // Around what is turned there is more than it hides.
    const bool isUpright = graphic.GetRect().ToWorld().x.y == 0;
    if (points.Meet({low.x / step.x, low.y / step.y, box.width / step.x, box.height / step.y},
                    isUpright)) {
      // A screen that waits to open lies there already, and can't be seen.
      Note(graphic, order.Alpha(*item) == 0, world.Time().realNow);
    }
  }
}

void FirstSight::Note(const Entity& graphic, bool isClear, Seconds now) {
  const size_t slot = uint32_t(graphic.GetId());
  if (slot >= _sightings.size()) _sightings.resize(slot + 1);
  Sighting& sighting = _sightings[slot];
  // Missing from one whole look, it starts anew. Comparing the full id keeps a graphic from
  // inheriting the time of another that had its slot.
  const bool wasSeen = sighting.graphic == graphic.GetId() && sighting.look + 1 >= _look;
  sighting = {graphic.GetId(), _look, wasSeen && !isClear ? sighting.since : now};
}

const FirstSight::Sighting* FirstSight::Find(const Entity& graphic) const {
  const size_t slot = uint32_t(graphic.GetId());
  if (slot >= _sightings.size() || _sightings[slot].graphic != graphic.GetId()) return nullptr;
  return _sightings[slot].look == _look ? &_sightings[slot] : nullptr;
}

Seconds FirstSight::SeenFor(const Object& object, Seconds now) const {
  for (const Object* whole = &object; whole; whole = whole->Parent()) {
    std::optional<Seconds> since;
    for (const Graphic* graphic : whole->FindAll<Graphic>()) {
      const Sighting* sighting = Find(*graphic);
      // A touch may be older than the look that noted this; starting from now keeps the result
      // from going below zero.
      if (sighting) since = std::min(since.value_or(now), sighting->since);
    }
    if (since) return now - *since;
  }
  // Nothing up to the top was met, so it counts as seen since time zero.
  return now;
}

void FirstSight::Renew(const Object& object) {
  for (const Graphic* graphic : object.FindAll<Graphic>()) {
    const Sighting* sighting = Find(*graphic);
    if (sighting) _sightings[uint32_t(graphic->GetId())].since = object.GetWorld().Time().realNow;
  }
}
