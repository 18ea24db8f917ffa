#pragma once

#include <string>

#include "engine/motion/Tween.h"
#include "engine/scene/Component.h"

class Image;
class Text;
struct CardData;

/// What a friend in a room carries on it: the heart with its Health, the badge with its Bloom, and
/// the lamp of what it does once a day. They light up, swell and shrink with what happens to it.
class FriendNumbers : public Component {
 public:
  void Enabled() override;

  void Show(const CardData& card);
  Tween FadeOut();
  Tween FadeIn();

  void GainHealth(bool isBlooming);
  void LoseHealth();
  void GainBloom();
  /// The heart flashes in this colour, and then fades for as long as the afterglow.
  Sequence LightHeart(Color color, Seconds afterglow);
  Vec3 HeartPosition() const;

 private:
  void ShowDailyLimit(const CardData& card);
  /// The badge around the number swells or shrinks, and the number takes a colour, there and back.
  void Pulse(Text& number, float scale, Color color, Seconds time);

  // Set in the template.
  Ref<Image> healthIcon;
  Ref<Image> healthIconOverlayEnergized;
  Ref<Image> healthIconOverlayOverbright;
  Ref<Text> healthText;  // its parent is the heart
  Ref<Text> bloomText;   // its parent is the badge
  Ref<Image> bloomIconOverlayOverbright;
  std::string bloomEnergizedFontMaterial;
  std::string bloomDefaultFontMaterial;
  Ref<Object> dailyLimitRootImage;
  Ref<Image> dailyLimitOnImage;

  bool _lampIsOn = true;

  BOOST_DESCRIBE_CLASS(FriendNumbers, (Component), (), (),
                       (healthIcon, healthIconOverlayEnergized, healthIconOverlayOverbright,
                        healthText, bloomText, bloomIconOverlayOverbright,
                        bloomEnergizedFontMaterial, bloomDefaultFontMaterial, dailyLimitRootImage,
                        dailyLimitOnImage))
};
