#include "Packer.h"

#include <algorithm>
#include <numeric>
#include <optional>

namespace {

/// The upper edge of what is already full, as steps from left to right. New pictures stand on the
/// lowest one that carries them.
class Skyline {
 public:
  Skyline(int width, int height, int corner) : _width(width), _height(height) {
    _steps.push_back({0, corner});
    if (corner < width) _steps.push_back({corner, 0});
  }

  std::optional<std::pair<int, int>> Add(int width, int height) {
    size_t best = _steps.size();
    int bestY = _height;
    for (size_t i = 0; i < _steps.size(); ++i) {
      if (_steps[i].x + width > _width) break;
      int y = Under(i, width);
      if (y + height <= _height && y < bestY) {
        best = i;
        bestY = y;
      }
    }
    if (best == _steps.size()) return {};

    int x = _steps[best].x, end = x + width, last = 0;
    size_t next = best;
    while (next < _steps.size() && _steps[next].x < end) last = _steps[next++].y;
    _steps.erase(_steps.begin() + best, _steps.begin() + next);
    bool cutsStep = end < _width && (best == _steps.size() || _steps[best].x > end);
    if (cutsStep) _steps.insert(_steps.begin() + best, {end, last});
    _steps.insert(_steps.begin() + best, {x, bestY + height});
    used = std::max(used, bestY + height);
    return std::pair(x, bestY);
  }

  int used = 0;

 private:
  struct Step {
    int x, y;
  };

  int Under(size_t first, int width) const {
    int y = 0, end = _steps[first].x + width;
    for (size_t i = first; i < _steps.size() && _steps[i].x < end; ++i)
      y = std::max(y, _steps[i].y);
    return y;
  }

  int _width, _height;
  std::vector<Step> _steps;
};

}  // namespace

Packing Pack(const std::vector<PixelBox>& sizes, int padding, int corner, int side) {
  Packing packing;
  packing.spots.resize(sizes.size());
  std::vector<size_t> waiting(sizes.size());
  std::iota(waiting.begin(), waiting.end(), 0);
  std::stable_sort(waiting.begin(), waiting.end(),
                   [&](size_t a, size_t b) { return sizes[a].height > sizes[b].height; });

  std::erase_if(waiting, [&](size_t i) {
    int width = sizes[i].width + 2 * padding, height = sizes[i].height + 2 * padding;
    if (width <= side && height + corner <= side) return false;
    packing.spots[i] = {int(packing.pages.size()), padding, padding + corner};
    packing.pages.push_back({width, height + corner});
    return true;
  });

  while (!waiting.empty()) {
    // All on the smallest page that holds them, or as many as a full one takes.
    struct Attempt {
      Packing::Page page;
      std::vector<std::pair<size_t, Packing::Spot>> placed;
    };
    std::optional<Attempt> best;
    for (int width = side; width >= 64; width = width * 3 / 4 / 4 * 4) {
      Skyline skyline(width, side, corner);
      Attempt attempt;
      for (size_t i : waiting) {
        auto place = skyline.Add(sizes[i].width + 2 * padding, sizes[i].height + 2 * padding);
        if (!place) continue;
        attempt.placed.push_back(
            {i, {int(packing.pages.size()), place->first + padding, place->second + padding}});
      }
      attempt.page = {width, std::min(side, (skyline.used + 3) / 4 * 4)};
      bool all = attempt.placed.size() == waiting.size();
      if (!best || (all && attempt.page.width * attempt.page.height <
                               best->page.width * best->page.height)) {
        best = std::move(attempt);
      }
      if (!all) break;
    }
    packing.pages.push_back(best->page);
    for (const auto& [i, spot] : best->placed) packing.spots[i] = spot;
    std::erase_if(waiting, [&](size_t i) {
      return std::any_of(best->placed.begin(), best->placed.end(),
                         [&](const auto& placed) { return placed.first == i; });
    });
  }
  return packing;
}
