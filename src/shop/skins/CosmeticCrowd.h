#pragma once

#include <functional>
#include <vector>

#include "engine/scene/Component.h"
#include "engine/scene/Template.h"

class CardCosmeticDataSubject;
class Image;
class Row;
struct Sprite;

/// The skins of an offer in two rows, as for a group photograph: those behind look out between
/// those in front. They are stills with coloured shadows, or alive when the template has one for
/// that; then they land one by one.
class CosmeticCrowd : public Component {
 public:
  /// Instead of those before. Skins that aren't known are left out.
  void Show(const std::vector<int32_t>& cosmeticIds);
  void Tint(Color friends, Color shadows);

 private:
  enum RowIndex { Front, Back, FrontShadows, BackShadows };

  void AddLiving(int32_t cosmeticId, bool inFront, int place);
  void AddStill(const std::string& assetName, bool inFront);
  void Stagger(int inFront, int behind);

  // Set in the template.
  std::vector<Ref<Row>> _friendRows;  // as in `RowIndex`; the living need only the first two
  Template<Image> _templateFriend, _templateFriendShadow;
  Template<CardCosmeticDataSubject> _animatedCosmeticWidgetTemplate;
  Seconds _landingInterval = 0.08;

  std::vector<Ref<Image>> _themedBannerFriends, _themedBannerFriendShadows;

  BOOST_DESCRIBE_CLASS(CosmeticCrowd, (Component), (), (),
                       (_friendRows, _templateFriend, _templateFriendShadow,
                        _animatedCosmeticWidgetTemplate, _landingInterval))
};

/// Loads a skin's still into the image, which is off until then and stays off when that fails.
void ShowCosmeticStill(Image& image, const std::string& assetName,
                       std::function<void(const Sprite&)> onShown = {});
