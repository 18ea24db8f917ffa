/*
 * Records graphics and clips into the slots of the last recording and compares as it goes. A new
 * placement or tint only sets `_moved` and the entry's own flag; another mesh, material, clip or
 * number of entries sets `_reordered`, which costs the batch a new plan. Between `Begin` and
 * `End`, `_open` holds the numbers of the open clips, innermost last, and each entry takes the
 * last one.
 */
#include "engine/draw/Canvas.h"

#include "engine/draw/Batch.h"
#include "engine/draw/Material.h"

namespace {
constexpr Box Everything{-1e7f, -1e7f, 2e7f, 2e7f};

template <class T>
bool Replace(T& old, const T& value) {
  if (old == value) return false;
  old = value;
  return true;
}
}  // namespace

void Canvas::Begin() {
  _count = 0;
  _clipCount = 0;
  _open.clear();
  // Clip 0 stays open throughout, so there is always one to read from `_open`.
  OpenClip({.area = Everything});
}

void Canvas::End() {
  if (_entries.size() > _count) {
    _entries.resize(_count);
    _reordered = true;
  }
  // No flag is needed: an entry that used a dropped clip has another number by now and was noticed
  // in `Add`.
  if (_clips.size() > _clipCount) _clips.resize(_clipCount);
}

void Canvas::Add(const std::shared_ptr<const Mesh>& mesh, const Affine& placement, Color tint,
                 const std::shared_ptr<const Material>& material) {
  if (_count == _entries.size()) {
    _entries.emplace_back();
    _reordered = true;
  }
  Entry& entry = _entries[_count++];
  // Comparing first also spares the counting of owners, which costs more than all the rest.
  _reordered |= Replace(entry.mesh, mesh);
  // Not `||`, which would skip the storing once the flag is set.
  _reordered |= Replace(entry.material, material);
  _reordered |= Replace(entry.clip, _open.back());
  bool moved = Replace(entry.placement, placement);
  moved |= Replace(entry.tint, tint);
  // Added to, not replaced: several recordings may pass before the batch clears it.
  entry.changed |= moved;
  _moved |= moved;
}

void Canvas::Add(const Canvas& picture, const Affine& placement, Color tint) {
  // A copy, because `OpenClip` may move the list while it grows.
  const Clip outer = _clips[_open.back()];
  const auto first = uint32_t(_clipCount);
  // With `first` at 5, the picture's mask 2 becomes 7; where it has none, the mask around the
  // picture applies.
  const auto inside = [&](uint32_t mask, uint32_t around) { return mask ? first + mask : around; };
  for (const Clip& clip : picture._clips) {
    OpenClip({.area = Overlap(outer.area, Around(placement, clip.area)),
              .mask = inside(clip.mask, outer.mask),
              .outerMask = clip.mask ? inside(clip.outerMask, outer.mask) : outer.outerMask,
              .shape = clip.shape,
              .placement = placement * clip.placement});
    // Only its number is needed for now; the entries below open it again by that number.
    _open.pop_back();
  }
  for (const Entry& entry : picture._entries) {
    _open.push_back(first + entry.clip);
    Add(entry.mesh, placement * entry.placement, entry.tint * tint, entry.material);
    _open.pop_back();
  }
}

void Canvas::PushClip(Box area) {
  const Clip& outer = _clips[_open.back()];
  OpenClip({.area = Overlap(outer.area, area), .mask = outer.mask, .outerMask = outer.outerMask});
}

void Canvas::PushMask(const std::shared_ptr<const Mesh>& shape, const Affine& placement) {
  const Clip& outer = _clips[_open.back()];
  OpenClip({.area = Overlap(outer.area, Around(placement, shape->Bounds())),
            .mask = uint32_t(_clipCount),
            .outerMask = outer.mask,
            .shape = shape,
            .placement = placement});
}

void Canvas::PopClip() {
  if (_open.size() > 1) _open.pop_back();
}

void Canvas::OpenClip(Clip clip) {
  _open.push_back(uint32_t(_clipCount));
  if (_clipCount == _clips.size()) {
    _clips.push_back(std::move(clip));
    _reordered = true;
  } else {
    _reordered |= Replace(_clips[_clipCount], clip);
  }
  ++_clipCount;
}
