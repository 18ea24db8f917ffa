/*
 * Packs rectangles onto pages by keeping a list of what is still free on a page. Pack first gives
 * pictures that are too large a page of their own, then places the others, the tallest first. For
 * them it tries the candidates of PageSizes with a new FreeRoom each time, and keeps the first
 * that holds all that waits. If none does, the full page takes what fits and the rest goes into
 * another pass. In the end the pages shrink to what lies on them.
 */
#include "Packer.h"

#include <algorithm>
#include <climits>
#include <cstdint>
#include <numeric>
#include <optional>

namespace {

/// The room that is left on a page, as the largest free rectangles; they overlap. A new picture
/// goes where it leaves the least room beside it.
class FreeRoom {
 public:
  // Takes the corner like a first picture. With 100 x 100 and a corner of 6 this leaves {6, 0, 94,
  // 100} and {0, 6, 100, 94}.
  FreeRoom(int width, int height, int corner) {
    _free.push_back({0, 0, width, height});
    Take({0, 0, corner, corner});
  }

  std::optional<PixelBox> Add(int width, int height) {
    std::optional<PixelBox> best;
    std::pair bestLeft(INT_MAX, INT_MAX);
    for (const PixelBox& free : _free) {
      if (free.width < width || free.height < height) continue;
      int x = free.width - width, y = free.height - height;
      // Compares the smaller gap first and the larger one only on a tie: 90 x 20 in a free 100 x
      // 50 gives (10, 30).
      std::pair left(std::min(x, y), std::max(x, y));
      if (left >= bestLeft) continue;
      bestLeft = left;
      best = {free.x, free.y, width, height};
    }
    if (best) Take(*best);
    return best;
  }

 private:
  // Replaces each free rectangle that the taken one cuts by up to four strips beside it. A strip
  // keeps the full length of the old rectangle, which is why strips overlap.
  void Take(PixelBox taken) {
    std::vector<PixelBox> rest;
    for (const PixelBox& free : _free) {
      int right = free.x + free.width, bottom = free.y + free.height;
      int takenRight = taken.x + taken.width, takenBottom = taken.y + taken.height;
      if (taken.x >= right || takenRight <= free.x || taken.y >= bottom || takenBottom <= free.y) {
        rest.push_back(free);
        continue;
      }
      if (taken.x > free.x) rest.push_back({free.x, free.y, taken.x - free.x, free.height});
      if (takenRight < right) rest.push_back({takenRight, free.y, right - takenRight, free.height});
      if (taken.y > free.y) rest.push_back({free.x, free.y, free.width, taken.y - free.y});
      if (takenBottom < bottom) {
        rest.push_back({free.x, takenBottom, free.width, bottom - takenBottom});
      }
    }
    // What lies inside another one adds nothing.
    _free.clear();
    for (size_t i = 0; i < rest.size(); ++i) {
      auto holds = [&](size_t j) {
        const PixelBox &outer = rest[j], &inner = rest[i];
        // Of two equal rectangles the earlier one stays. Without the comparison of i and j each
        // would count as inside the other, and both would be lost.
        if (i == j || (outer == inner && i < j)) return false;
        return outer.x <= inner.x && outer.y <= inner.y &&
               outer.x + outer.width >= inner.x + inner.width &&
               outer.y + outer.height >= inner.y + inner.height;
      };
      bool inside = false;
      for (size_t j = 0; j < rest.size() && !inside; ++j) inside = holds(j);
      if (!inside) _free.push_back(rest[i]);
    }
  }

  std::vector<PixelBox> _free;
};

/// Pages to try, the smallest first.
std::vector<Packing::Page> PageSizes(int side) {
  std::vector<Packing::Page> pages;
  for (int width = 1; width <= 8; ++width) {
    for (int height = 1; height <= 16; ++height)
      pages.push_back({side * width / 8, side * height / 16});
  }
  // The full page has the largest area, so it comes last; Pack relies on this to end its search
  // there.
  std::stable_sort(pages.begin(), pages.end(), [](const auto& a, const auto& b) {
    return a.width * a.height < b.width * b.height;
  });
  return pages;
}

}  // namespace

Packing Pack(const std::vector<PixelBox>& sizes, int padding, int corner, int side) {
  Packing packing;
  packing.spots.resize(sizes.size());
  std::vector<size_t> waiting(sizes.size());
  std::iota(waiting.begin(), waiting.end(), 0);
  std::stable_sort(waiting.begin(), waiting.end(),
                   [&](size_t a, size_t b) { return sizes[a].height > sizes[b].height; });

  // The test also does work: what it removes has got its spot and page already.
  std::erase_if(waiting, [&](size_t i) {
    int width = sizes[i].width + 2 * padding, height = sizes[i].height + 2 * padding;
    if (width <= side && height + corner <= side) return false;
    packing.spots[i] = {int(packing.pages.size()), padding, padding + corner};
    packing.pages.push_back({width, height + corner});
    return true;
  });

  // Each pass places at least one picture: what still waits fits below the corner of an empty full
  // page.
  while (!waiting.empty()) {
    int64_t area = corner * corner;
    for (size_t i : waiting) {
      area += int64_t(sizes[i].width + 2 * padding) * (sizes[i].height + 2 * padding);
    }
    // All on the smallest page that holds them, or as many as a full one takes.
    for (Packing::Page page : PageSizes(side)) {
      bool last = page.width == side && page.height == side;
      // A page with less area than the padded pictures and the corner can't hold them, so it isn't
      // tried. The full page is exempt, as it may leave some over.
      if (!last && int64_t(page.width) * page.height < area) continue;
      FreeRoom room(page.width, page.height, corner);
      std::vector<size_t> rest;
      for (size_t i : waiting) {
        auto place = room.Add(sizes[i].width + 2 * padding, sizes[i].height + 2 * padding);
        if (place) {
          packing.spots[i] = {int(packing.pages.size()), place->x + padding, place->y + padding};
        } else {
          rest.push_back(i);
          // A smaller page has failed with the first picture that doesn't fit. Spots written for
          // it are overwritten by the next try.
          if (!last) break;
        }
      }
      if (!rest.empty() && !last) continue;
      packing.pages.push_back(page);
      waiting = std::move(rest);
      break;
    }
  }

  // Only as large as what came to lie on them.
  for (Packing::Page& page : packing.pages) page = {corner, corner};
  for (size_t i = 0; i < sizes.size(); ++i) {
    const Packing::Spot& spot = packing.spots[i];
    Packing::Page& page = packing.pages[spot.page];
    // The spot lies inside the padding already, so only the padding on the far side is added.
    page.width = std::max(page.width, spot.x + sizes[i].width + padding);
    page.height = std::max(page.height, spot.y + sizes[i].height + padding);
  }
  return packing;
}
