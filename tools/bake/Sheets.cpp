/*
 * Turns orders into atlas pages and a catalogue of where each picture lies on them. Sort deals the
 * orders out to sheets and joins equal drawings into one task. Bake then hashes what would go into
 * each sheet, takes over the results of sheets that haven't changed, and has Draw make the others
 * on several threads. Once the threads have ended, CatalogueEntry turns the stored spots into an
 * entry for each key. Results in `_known` are what lets the next call skip work.
 */
#include "Sheets.h"

#include <fmt/format.h>

#include <algorithm>
#include <atomic>
#include <cmath>
#include <exception>
#include <mutex>
#include <stdexcept>
#include <thread>

#include "Art.h"
#include "Files.h"
#include "Packer.h"

namespace {

using boost::json::object;

/// What every device takes, and not a power of two: the renderer would have to copy those for
/// software drivers.
constexpr int kPageSide = 2040;
/// Every atlas begins with a white square, so that plain shapes are drawn from the same texture.
constexpr int kWhiteSide = 4;

/// A picture as one sheet draws it; several keys may show it.
struct Task {
  // Points into the orders that Bake was given, as `keys` does, so these must stay in place until
  // it returns. The first order supplies the drawing.
  const Order* order = nullptr;
  double scale = 1;
  std::vector<const Order*> keys;
};

// `rule` is the rule that opened the sheet.
struct Sheet {
  std::string name;
  const SheetRule* rule = nullptr;
  std::vector<Task> tasks;
};

// Two drawings are the same if frame and shapes are. Serves both to find duplicates and, in Bake,
// to notice changes.
std::string DrawingId(const Drawing& drawing) {
  const Frame& frame = drawing.frame;
  return fmt::format("{} {} {} {}|{}", frame.x, frame.y, frame.width, frame.height, drawing.shapes);
}

/// Says "here is something missing" on any screen.
Drawing Placeholder(const Frame& frame) {
  // Keeps the frame of the drawing it stands for, so size and place in the game stay right. The
  // inner view box keeps its proportions and is centred in a frame that isn't square.
  Drawing drawing{"", frame, {}};
  drawing.shapes = fmt::format(
      "<svg x=\"{}\" y=\"{}\" width=\"{}\" height=\"{}\" viewBox=\"0 0 96 96\">"
      "<rect x=\"4\" y=\"4\" width=\"88\" height=\"88\" rx=\"18\" fill=\"#F9504A\" "
      "stroke=\"#14213D\" stroke-width=\"6\"/>"
      "<path d=\"M34 38C34 20 62 20 62 38C62 50 48 48 48 60\" fill=\"none\" stroke=\"#FFFFFF\" "
      "stroke-width=\"9\" stroke-linecap=\"round\"/><circle cx=\"48\" cy=\"74\" r=\"6\" "
      "fill=\"#FFFFFF\"/></svg>",
      frame.x, frame.y, frame.width, frame.height);
  return drawing;
}

/// Sorts the pictures into sheets. One that an earlier sheet already shows in about the same size
/// isn't drawn again.
std::vector<Sheet> Sort(const std::vector<Order>& orders, const std::vector<SheetRule>& rules,
                        std::vector<std::string>& problems) {
  std::vector<std::vector<const Order*>> byRule(rules.size());
  for (const Order& order : orders) {
    auto takes = [&](const SheetRule& rule) {
      return std::any_of(rule.keys.begin(), rule.keys.end(),
                         [&](const std::string& pattern) { return Matches(pattern, order.key); });
    };
    // The first rule that matches wins, so special patterns must stand before general ones.
    auto rule = std::find_if(rules.begin(), rules.end(), takes);
    if (rule == rules.end()) {
      problems.push_back(fmt::format("{}: no sheet in bake.jsonc takes this key", order.key));
      continue;
    }
    byRule[rule - rules.begin()].push_back(&order);
  }

  std::vector<Sheet> sheets;
  // Several rules may fill one sheet.
  std::map<std::string, size_t> groups;
  // From a drawing's id to the sheet and task that show it. These are indices, because both
  // vectors still grow and would move what a pointer points to.
  std::map<std::string, std::pair<size_t, size_t>> drawn;
  for (size_t i = 0; i < rules.size(); ++i) {
    const SheetRule& rule = rules[i];
    for (const Order* order : byRule[i]) {
      // With `shown`, the scale makes the rectangle, not the frame, that many pixels wide: 256 for
      // a width of 128 gives 2.
      double scale = rule.shown > 0 ? rule.shown / order->rect.width : rule.scale;
      std::string id = DrawingId(order->drawing);
      if (!rule.single) {
        auto known = drawn.find(id);
        if (known != drawn.end()) {
          Task& task = sheets[known->second.first].tasks[known->second.second];
          // A picture drawn at scale 1 also serves for 1.4, as 1.4 * 0.7 = 0.98, but not for 1.5,
          // which needs 1.05. Then it is drawn again, and later orders are compared with the new
          // one.
          if (task.scale >= scale * 0.7) {
            task.keys.push_back(order);
            continue;
          }
        }
      }
      std::string name = rule.name;
      if (rule.single) {
        name += "/" + order->key;
        // "Folder[Name]" and "Folder/Name" are both files in a folder.
        std::replace(name.begin(), name.end(), '[', '/');
        // In a sheet called "art", the key "Cards[Fox]" becomes "art/Cards/Fox".
        std::erase(name, ']');
      } else if (rule.grouped && !order->group.empty()) {
        name += "-" + order->group;
      }
      auto [group, isNew] = groups.try_emplace(name, sheets.size());
      // Where several rules fill one sheet, the first one to open it decides on padding, rim and
      // label for all its pictures. The scale still comes from each picture's own rule.
      if (isNew) sheets.push_back({name, &rule, {}});
      Sheet& sheet = sheets[group->second];
      drawn[id] = {group->second, sheet.tasks.size()};
      sheet.tasks.push_back({order, scale, {order}});
    }
  }
  return sheets;
}

// A missing picture was reported earlier and adds no problem here. Only a runtime_error leads to a
// placeholder; other exceptions pass through and end the whole bake.
Picture DrawOrPlaceholder(const Order& order, double scale, std::vector<std::string>& problems) {
  if (!order.missing) {
    try {
      return Rasterized(order.drawing, scale);
    } catch (const std::runtime_error& error) {
      const auto& files = order.drawing.files;
      problems.push_back(
          fmt::format("{}: {} ({})", order.key, error.what(), fmt::join(files, ", ")));
    }
  }
  return Rasterized(Placeholder(order.drawing.frame), scale);
}

/// Draws one sheet. Gives its pages as files and where each task's picture is on them.
object Draw(const Sheet& sheet, const std::filesystem::path& folder,
            std::vector<std::string>& problems) {
  const SheetRule& rule = *sheet.rule;
  struct Drawn {
    Picture picture;
    PixelBox seen;
  };
  std::vector<Drawn> pictures;
  std::vector<PixelBox> sizes;
  for (const Task& task : sheet.tasks) {
    Drawn drawn;
    drawn.picture = DrawOrPlaceholder(*task.order, task.scale, problems);
    // With `ground` there is no rim, and the offsets at the end of this function must leave it out
    // in the same way.
    if (!rule.ground) drawn.picture = drawn.picture.WithRim();
    // A picture that is a file of its own may be repeated or cover the screen: nothing is cut off.
    drawn.seen = rule.single ? PixelBox{0, 0, drawn.picture.width, drawn.picture.height}
                             : drawn.picture.Visible();
    // All begin at even places, so that their edges are sharp at half the size too.
    sizes.push_back({0, 0, (drawn.seen.width + 1) & ~1, (drawn.seen.height + 1) & ~1});
    // `pictures`, `sizes` and the spots share the index of the task, which Bake uses again to look
    // up a spot.
    pictures.push_back(std::move(drawn));
  }

  Packing packing;
  if (rule.single) {
    // A single sheet has exactly one picture, which starts at the page's corner without padding.
    packing.pages = {{pictures[0].seen.width, pictures[0].seen.height}};
    packing.spots = {{0, 0, 0}};
  } else {
    // The corner is the white square and 2 pixels beside it, 6 in all. Places are sums of the
    // corner, the even sizes and twice the padding, plus the padding once, so they are even only
    // while the padding is.
    packing = Pack(sizes, rule.padding, kWhiteSide + 2, kPageSide);
  }

  boost::json::array files, spots;
  for (size_t page = 0; page < packing.pages.size(); ++page) {
    Picture atlas(packing.pages[page].width, packing.pages[page].height);
    for (size_t i = 0; i < pictures.size(); ++i) {
      const auto& spot = packing.spots[i];
      if (spot.page != int(page)) continue;
      atlas.Paste(pictures[i].picture, pictures[i].seen, spot.x, spot.y,
                  rule.single ? 0 : rule.padding);
    }
    // Must come before BleedColors, which then spreads the white into the gap beside the square.
    if (!rule.single) atlas.Fill({0, 0, kWhiteSide, kWhiteSide}, 0xffffffff);
    atlas.BleedColors(2);

    // A lone page has no number; two are called "-1" and "-2".
    std::string number = packing.pages.size() > 1 ? fmt::format("-{}", page + 1) : "";
    std::string name = fmt::format("pictures/{}{}.png", sheet.name, number);
    Replace(folder / name, [&](const auto& aside) { WritePng(atlas, aside); });
    // Read back from the disk, so that size and hash are those of the file itself.
    std::string bytes = ReadText(folder / name);
    files.push_back(object{{"name", name}, {"size", bytes.size()}, {"sha256", Sha256(bytes)}});
  }
  for (size_t i = 0; i < pictures.size(); ++i) {
    const auto& spot = packing.spots[i];
    const PixelBox& seen = pictures[i].seen;
    const int rim = rule.ground ? 0 : Picture::Rim;
    // The order is fixed: CatalogueEntry reads these by index, also from results of an earlier
    // run. The fourth and fifth are where the kept part begins in the drawing without its rim, so
    // they may be as low as -2.
    spots.push_back(
        {spot.page, spot.x, spot.y, seen.x - rim, seen.y - rim, seen.width, seen.height});
  }
  return {{"files", files}, {"spots", spots}};
}

/// Leaves out what is 0, as the reader expects. Hundredths are plenty.
object Numbers(std::initializer_list<std::pair<const char*, double>> values) {
  object numbers;
  for (const auto& [name, value] : values) {
    // 3.456 becomes 3.46, 12.004 becomes the integer 12, and 0.004 is left out.
    double rounded = std::round(value * 100) / 100;
    if (rounded == 0) continue;
    if (rounded == std::round(rounded)) {
      numbers[name] = int64_t(rounded);
    } else {
      numbers[name] = rounded;
    }
  }
  return numbers;
}

// Takes rectangle and border from the key's own order but the scale from the task, as keys that
// share a picture may differ in these.
object CatalogueEntry(const Task& task, const Order& order, const object& drawn, size_t index) {
  const auto& spot = drawn.at("spots").at(index).as_array();
  auto number = [&](int i) { return spot.at(i).to_number<double>(); };
  const Frame& frame = order.drawing.frame;
  const Frame& rect = order.rect;
  // From the rectangle's edges inwards to the first and last pixel that was kept.
  double left = frame.x + number(3) / task.scale - rect.x;
  // Negative where the picture sticks out of the rectangle, be it only by the rim: an offset of -2
  // at scale 2 gives -1.
  double top = frame.y + number(4) / task.scale - rect.y;
  // For a rectangle 100 wide at scale 2, with 120 pixels kept and 10 units cut at the left, this
  // is 100 - 10 - 60 = 30.
  double right = rect.width - left - number(5) / task.scale;
  double bottom = rect.height - top - number(6) / task.scale;

  object entry{{"kind", "Sprite"},
               {"file", drawn.at("files").at(spot[0].to_number<size_t>()).at("name")}};
  // In pixels of the page, whereas `size`, `trimmed` and `border` are in units of the drawing.
  entry["part"] =
      Numbers({{"x", number(1)}, {"y", number(2)}, {"width", number(5)}, {"height", number(6)}});
  entry["size"] = Numbers({{"x", rect.width}, {"y", rect.height}});
  // The letters stand for left, bottom, right and top, as in `border`.
  object trimmed = Numbers({{"x", left}, {"y", bottom}, {"z", right}, {"w", top}});
  if (!trimmed.empty()) entry["trimmed"] = trimmed;
  const Edges& border = order.border;
  object edges =
      Numbers({{"x", border.left}, {"y", border.bottom}, {"z", border.right}, {"w", border.top}});
  if (!edges.empty()) entry["border"] = edges;
  return entry;
}

}  // namespace

// Name, label and keys are required and throw when absent. The other fields keep the defaults of
// SheetRule.
std::vector<SheetRule> ReadSheetRules(const boost::json::array& rules) {
  std::vector<SheetRule> result;
  for (const auto& value : rules) {
    const auto& fields = value.as_object();
    SheetRule rule;
    rule.name = fields.at("name").as_string();
    rule.label = fields.at("label").as_string();
    for (const auto& key : fields.at("keys").as_array()) rule.keys.emplace_back(key.as_string());
    if (const auto* shown = fields.if_contains("shown")) rule.shown = shown->to_number<double>();
    if (const auto* scale = fields.if_contains("scale")) rule.scale = scale->to_number<double>();
    if (const auto* padding = fields.if_contains("padding"))
      rule.padding = padding->to_number<int>();
    if (const auto* grouped = fields.if_contains("grouped")) rule.grouped = grouped->as_bool();
    if (const auto* single = fields.if_contains("single")) rule.single = single->as_bool();
    if (const auto* ground = fields.if_contains("ground")) rule.ground = ground->as_bool();
    result.push_back(std::move(rule));
  }
  return result;
}

// A star stands for any run of characters, also an empty one. Without a star the whole text must
// be equal.
bool Matches(std::string_view pattern, std::string_view text) {
  size_t star = pattern.find('*');
  if (star == pattern.npos) return pattern == text;
  // Also refuses a text that is shorter than the part before the star, so the loop below starts
  // within the text.
  if (text.substr(0, star) != pattern.substr(0, star)) return false;
  std::string_view rest = pattern.substr(star + 1);
  // Tries each length for the star: "Card*Art" on "CardFoxArt" compares "Art" with "FoxArt",
  // "oxArt" and "xArt" before it matches. The end of the text is included, so that a star at the
  // end can match nothing.
  for (size_t from = star; from <= text.size(); ++from) {
    if (Matches(rest, text.substr(from))) return true;
  }
  return false;
}

Sheets::Result Sheets::Bake(const std::vector<Order>& orders, const std::vector<SheetRule>& rules) {
  Result result;
  std::vector<Sheet> sheets = Sort(orders, rules, result.problems);
  std::vector<object> drawn(sheets.size());
  std::vector<std::string> ids(sheets.size());
  std::vector<size_t> waiting;
  for (size_t i = 0; i < sheets.size(); ++i) {
    const SheetRule& rule = *sheets[i].rule;
    // All that changes the pixels or the layout has to go in here, or an old sheet would be kept.
    // The label doesn't, since it is read from the rule again below.
    std::string all = fmt::format("{} {} {} {}", _version, rule.padding, rule.single, rule.ground);
    for (const Task& task : sheets[i].tasks) {
      all += fmt::format("\n{} {}", task.scale, DrawingId(task.order->drawing));
    }
    ids[i] = Sha256(all);
    const auto* known = _known.if_contains(sheets[i].name);
    bool same = known && known->at("id").as_string() == ids[i];
    for (size_t page = 0; same && page < known->at("files").as_array().size(); ++page) {
      const auto& file = known->at("files").at(page);
      std::error_code none;
      // A missing file gives the largest possible number instead of an exception, so it counts as
      // changed. Only sizes are compared; the contents aren't read.
      same = std::filesystem::file_size(_folder / std::string(file.at("name").as_string()), none) ==
             file.at("size").to_number<size_t>();
    }
    if (same) {
      // A copy, because `_known` is emptied before the results are put together.
      drawn[i] = known->as_object();
    } else {
      waiting.push_back(i);
    }
  }

  // The largest first, so that no core is left with a large one at the end.
  auto pixels = [&](size_t i) {
    // In pixels of the finished picture, so the scale counts twice.
    double sum = 0;
    for (const Task& task : sheets[i].tasks) {
      sum += task.order->drawing.frame.width * task.order->drawing.frame.height * task.scale *
             task.scale;
    }
    return sum;
  };
  std::sort(waiting.begin(), waiting.end(),
            [&](size_t a, size_t b) { return pixels(a) > pixels(b); });
  // Each worker draws the next number from here, so no sheet is drawn twice.
  std::atomic<size_t> next = 0;
  std::mutex lock;
  std::exception_ptr failure;
  auto work = [&] {
    for (size_t at; (at = next++) < waiting.size();) {
      std::vector<std::string> problems;
      try {
        object sheet = Draw(sheets[waiting[at]], _folder, problems);
        // Drawing runs without the lock; only handing over the result needs it. Problems therefore
        // come in the order in which sheets are finished.
        std::lock_guard guard(lock);
        // Counts pictures that were drawn, not keys.
        result.drawn += int(sheets[waiting[at]].tasks.size());
        // A sheet with placeholders is drawn again the next time.
        sheet["id"] = problems.empty() ? ids[waiting[at]] : "";
        drawn[waiting[at]] = std::move(sheet);
        result.problems.insert(result.problems.end(), problems.begin(), problems.end());
      } catch (...) {
        std::lock_guard guard(lock);
        failure = std::current_exception();
        // Leaves nothing more to begin. Sheets that other workers are drawing are still finished.
        next = waiting.size();
      }
    }
  };
  std::vector<std::jthread> workers;
  size_t count =
      std::min<size_t>(std::max(1u, std::thread::hardware_concurrency()), waiting.size());
  // Starts at 1 because this thread works too. If nothing waits, no thread starts and the call
  // below returns at once.
  for (size_t i = 1; i < count; ++i) workers.emplace_back(work);
  work();
  // Joins the threads. Before this, `failure`, `drawn` and `result` may still be written to.
  workers.clear();
  // Must come before `_known` is emptied, so that a failure leaves the earlier results as they
  // were.
  if (failure) std::rethrow_exception(failure);

  // Filled anew from the current sheets, so those that no rule makes any longer drop out.
  _known.clear();
  for (size_t i = 0; i < sheets.size(); ++i) {
    const std::string& label = sheets[i].rule->label;
    for (const auto& file : drawn[i].at("files").as_array()) {
      result.files[file.at("name").as_string()] = object{{"size", file.at("size")},
                                                         {"sha256", file.at("sha256")},
                                                         {"labels", boost::json::array{label}}};
    }
    for (size_t task = 0; task < sheets[i].tasks.size(); ++task) {
      for (const Order* order : sheets[i].tasks[task].keys) {
        result.keys[order->key] = CatalogueEntry(sheets[i].tasks[task], *order, drawn[i], task);
      }
    }
    // Moved away last, since the entries above are read from it.
    _known[sheets[i].name] = std::move(drawn[i]);
  }
  return result;
}
