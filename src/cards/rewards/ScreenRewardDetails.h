#pragma once

#include <vector>

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"

class DataSubject;
class Image;
class OverlayScreen;
class Text;
class UiRoot;
struct Reward;

/// Explains a reward that isn't a currency: a skin, an emote, a profile theme. For a skin that will
/// be drawn from several, it shows a few.
class ScreenRewardDetails : public Component, public ICoversMenu {
 public:
  static bool Explains(const Reward& reward);
  /// Opens it, right above that root if there is one.
  static void Show(const Component& context, const Reward& reward, UiRoot* below = nullptr);
  void Init(const Reward& reward);
  void Open();
  void Close() override;

 private:
  void ShowRandomSkins(const std::vector<int32_t>& ids);
  void Explain(std::string_view info, std::string_view flavor);

  Ref<OverlayScreen> _screen;
  Ref<DataSubject> _subject;
  Ref<Image> _image;
  Ref<Text> _bodyText;
  Ref<Text> _titleText;
  std::vector<Ref<Image>> _randomCosmetics;

  BOOST_DESCRIBE_CLASS(ScreenRewardDetails, (Component), (Close), (),
                       (_screen, _subject, _image, _bodyText, _titleText, _randomCosmetics))
};
