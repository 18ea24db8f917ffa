/*
 * Gathers the orders for pictures and the skeletons from the cards, `pictures.json`, whole folders
 * of SVG files, plates and movers. `CollectPictures` runs the steps of one `Collector`, which
 * share the art, the skeletons and the result. Cards come first, because they fill the groups that
 * later orders look up and add the friends whose parts the last step fetches. Keys that
 * `pictures.json` has are left to its own step, so that cards and folders don't order them twice.
 * A fault in one entry becomes a line in the problems, while a broken data file as a whole throws.
 */
#include "Collection.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <stdexcept>

#include "Art.h"
#include "Plates.h"

namespace {

using boost::json::object;

/// By the numbers that cards carry.
constexpr const char* kClassNames[] = {"",      "Duvo",       "Energy", "Moxie", "Floral",
                                       "Cyber", "Distortion", "Cosmic", "Magic"};

/// "room-penthouse-a" becomes "RoomPenthouseA".
std::string KeyName(std::string_view file) {
  std::string name;
  bool upper = true;
  for (char c : file) {
    // The hyphen itself is dropped. Other letters keep their case, so "iconBig" becomes "IconBig".
    if (c == '-') {
      upper = true;
      continue;
    }
    name += upper ? char(std::toupper(c)) : c;
    upper = false;
  }
  return name;
}

// Holds references to the art and the result, so both must outlive it.
class Collector {
 public:
  Collector(Art& art, Collection& result) : _art(art), _skeletons(art), _result(result) {}

  void AddCards(const std::filesystem::path& data) {
    object cards = ReadJson(data / "cards.json").as_object();
    object cosmetics = ReadJson(data / "cosmetics.json").as_object();
    const auto& skins = cosmetics.at("Cosmetics").at("PlayerCardCosmetics").as_object();
    int number = 0;
    for (const auto& card : cards.at("Cards").as_array()) {
      // The number also rises for cards that fail, so "Cards[12]" is the card's true index,
      // counted from 0. This catches what `AddCard` doesn't catch itself, such as a missing name.
      Try(fmt::format("cards.json: Cards[{}]", number++),
          [&] { AddCard(card.as_object(), skins); });
    }
  }

  void AddPictures() {
    for (const auto& [name, recipe] : _art.Pictures()) {
      std::string key(name);
      Add(key, [&] { return _art.Find(key); });
      const auto* edges = recipe.is_object() ? recipe.as_object().if_contains("edges") : nullptr;
      if (!edges) continue;
      Try(key, [&] {
        // The edges are listed as left, top, right, bottom: [8, 12, 8, 20] gives 12 at the top and
        // 20 at the bottom. `back()` is the right order, because `Add` appends one even when the
        // drawing fails. With fewer than four numbers the border stays as it was.
        const auto side = [&](size_t i) { return edges->as_array().at(i).to_number<double>(); };
        _result.orders.back().border = {
            .left = side(0), .bottom = side(3), .right = side(2), .top = side(1)};
      });
    }
  }

  // With {"icons": "Icons[*]"} the file "shop-cart.svg" gets the key "Icons[ShopCart]". A pattern
  // without a star is a fault in the rules and ends the whole collection.
  void AddFolders(const object& folders) {
    for (const auto& [folder, pattern] : folders) {
      std::string before(pattern.as_string()), after;
      size_t star = before.find('*');
      if (star == before.npos) throw std::runtime_error(before + " needs a * for the file's name");
      // Must be taken before `before` is cut off at the star.
      after = before.substr(star + 1);
      before.resize(star);
      std::vector<std::string> files;
      for (const auto& file :
           std::filesystem::directory_iterator(_art.Folder() / std::string(folder))) {
        if (file.path().extension() == ".svg") files.push_back(file.path().stem());
      }
      // Keeps the orders in the same sequence whatever order the folder lists its files in.
      std::sort(files.begin(), files.end());
      for (const std::string& file : files) {
        std::string key = before + KeyName(file) + after;
        if (!Has(key))
          Add(key, [&] { return _art.File(std::string(folder) + "/" + file + ".svg"); });
      }
    }
  }

  void AddPlates() {
    // `MakePlates` finishes before the first order is added, so a fault in it leaves out the
    // plates altogether, with one line to tell why.
    Try("Plates", [&] {
      for (Plate& plate : MakePlates(ReadJson(_art.Folder() / "plates.jsonc").as_object())) {
        // A plate brings its own rectangle and border, so it doesn't go through `Add`, which would
        // take the drawing's frame.
        Order order{"Plates[" + plate.name + "]",
                    std::move(plate.drawing),
                    plate.rect,
                    plate.border,
                    "",
                    false};
        _result.orders.push_back(std::move(order));
      }
    });
  }

  void AddMovers() {
    for (const auto& [name, layers] : _art.Pros()) {
      Try("Pros/" + std::string(name), [&] { _skeletons.AddPro(std::string(name)); });
    }
    object movers = ReadJson(_art.Folder() / "movers.jsonc").as_object();
    for (const auto& [name, recipe] : movers) {
      Try(std::string(name), [&] { _skeletons.AddPicture(std::string(name), recipe.as_object()); });
    }
    // Only now, when the friends from `AddCards`, the pros and the movers have all been added.
    for (Order& part : _skeletons.Parts()) _result.orders.push_back(std::move(part));
    _result.skeletons = _skeletons.Files();
  }

 private:
  void AddCard(const object& card, const object& skins) {
    constexpr int kFriendCard = 1;
    std::string name(card.at("canonical_name").as_string());
    // The remainder keeps the index within the nine names: a class of 10 would give 10 % 9 = 1,
    // "Duvo".
    std::string cardClass =
        kClassNames[card.at("card_class").to_number<size_t>() % std::size(kClassNames)];
    const auto* legend = card.if_contains("is_legendary");
    const bool legendary = legend && legend->as_bool();
    const std::string key = "CardSprites/" + name;
    // Before any `Add`, which looks the group up. It is set even if `pictures.json` has the key,
    // for `AddPictures` to find later.
    _groups[key] = cardClass;
    // A card that isn't a friend shows the icon of its class and has neither skins nor a skeleton.
    if (card.at("card_type").to_number<int>() != kFriendCard) {
      if (!Has(key)) Add(key, [&] { return _art.Find("ClassIcons[" + cardClass + "]"); });
      return;
    }

    Character character{name, cardClass, {}, {}};
    bool built = Try(key, [&] {
      const auto* made = FriendOf(key);
      character.plain =
          made ? _art.Friends().Described(*made) : _art.Friends().Named(name, cardClass, legendary);
    });
    // Ordered even when the friend couldn't be described, so that its key isn't lost. Skins and
    // skeleton need the finished friend and are skipped then.
    if (!Has(key)) Add(key, [&] { return _art.Friends().Whole(character.plain); });
    if (!built) return;

    const auto* owned = skins.if_contains(std::to_string(card.at("card_template_id").as_int64()));
    if (owned) AddSkins(character, owned->as_array());
    Try("CardCharacters/" + name, [&] { _skeletons.AddFriend(character); });
  }

  bool Has(const std::string& key) const { return _art.Pictures().contains(key); }

  const object* FriendOf(const std::string& key) const {
    const auto* recipe = _art.Pictures().if_contains(key);
    const auto* fields = recipe ? recipe->if_object() : nullptr;
    const auto* made = fields ? fields->if_contains("friend") : nullptr;
    return made ? &made->as_object() : nullptr;
  }

  void AddSkins(Character& character, const boost::json::array& owned) {
    for (const auto& cosmetic : owned) {
      std::string skin(cosmetic.at("Record").at("AssetName").as_string());
      // Drops the friend's name and one character after it: "Bibi_Gold" for "Bibi" leaves "Gold".
      // The minimum gives an empty set for a shorter name, where `substr` would throw.
      std::string set = skin.substr(std::min(skin.size(), character.name.size() + 1));
      std::string key = "CosmeticCharacterStills[" + skin + "]";
      _groups[key] = set;
      Try(key, [&] {
        Friend look;
        if (const auto* made = FriendOf(key)) {
          look = _art.Friends().Described(*made);
        } else {
          // A skin changes colours, headgear, arms and feet. What remains keeps the friend
          // familiar.
          look = _art.Friends().Named(skin, character.cardClass, false);
          look.body = character.plain.body;
          look.eyes = character.plain.eyes;
          look.mouth = character.plain.mouth;
          look.mark = character.plain.mark;
          if (!Has(key)) Add(key, [&] { return _art.Friends().Whole(look); });
        }
        // Reached even if `Add` couldn't draw the skin, as `Add` doesn't pass that error on; only
        // a look that can't be made leaves the skin out.
        character.skins.push_back({skin, set, look});
      });
    }
  }

  // Appends exactly one order, whether or not `make` succeeds. A failed one is marked as missing
  // and gets an empty frame of 96 by 96 units.
  template <class Make>
  void Add(const std::string& key, Make make) {
    Order order{key, {}, {}, {}, "", false};
    if (!Try(key, [&] { order.drawing = make(); })) {
      order.missing = true;
      order.drawing.frame = {0, 0, 96, 96};
    }
    order.rect = order.drawing.frame;
    auto group = _groups.find(key);
    if (group != _groups.end()) order.group = group->second;
    _result.orders.push_back(std::move(order));
  }

  // Tells whether `work` came to its end. What it had changed before it threw stays changed.
  template <class Do>
  bool Try(const std::string& what, Do work) {
    try {
      work();
      return true;
    } catch (const std::exception& error) {
      _result.problems.push_back(fmt::format("{}: {}", what, error.what()));
      return false;
    }
  }

  Art& _art;
  Skeletons _skeletons;
  Collection& _result;
  // From a picture's key to its group: the class for a card, the set for a skin.
  std::map<std::string, std::string> _groups;
};

}  // namespace

Collection CollectPictures(const std::filesystem::path& folder, const std::filesystem::path& data,
                           const object& folders) {
  Collection result;
  Art art(folder);
  Collector collector(art, result);
  collector.AddCards(data);
  collector.AddPictures();
  collector.AddFolders(folders);
  collector.AddPlates();
  collector.AddMovers();
  return result;
}
