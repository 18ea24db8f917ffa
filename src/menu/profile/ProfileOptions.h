#pragma once

#include <string>

#include "data/player/PlayerProfileCustomizationService.h"
#include "protocol/collection/CardKinds.h"

class Graphic;
class Image;
class Text;

/// Something that the player can put on his profile. A tap asks the server for it, and it is marked
/// while the profile that the server has sent has it.
class ProfileOption : public Component {
 public:
  bool IsChosen() const;

  void Created() override;

 protected:
  virtual bool IsOn(const PlayerCustomProfile& profile) const = 0;
  void Refresh();

 private:
  Ref<Object> _selectedBacking;

  BOOST_DESCRIBE_CLASS(ProfileOption, (Component), (), (), (_selectedBacking))
};

class PlayerCardThemeOption : public ProfileOption {
 public:
  void Init(const PlayerThemeRecord& theme);
  void OnClickSelectTheme();

 private:
  bool IsOn(const PlayerCustomProfile& profile) const override { return profile.Theme.ID == _id; }

  Ref<Image> _thumbnail;
  uint32_t _id = 0;

  BOOST_DESCRIBE_CLASS(PlayerCardThemeOption, (ProfileOption), (OnClickSelectTheme), (),
                       (_thumbnail))
};

class PlayerCardTitleOption : public ProfileOption {
 public:
  void Init(const PlayerTitleRecord& title);
  void OnClickSelectTitle();

 private:
  bool IsOn(const PlayerCustomProfile& profile) const override {
    return profile.Title.title_id == _id;
  }

  Ref<Text> _titleText;
  uint32_t _id = 0;

  BOOST_DESCRIBE_CLASS(PlayerCardTitleOption, (ProfileOption), (OnClickSelectTitle), (),
                       (_titleText))
};

class PlayerCardFavoriteOption : public ProfileOption {
 public:
  /// 0 stands for no favourite of this kind.
  void Init(FavoriteType type, int32_t recordId);
  void OnClickSelect();

 private:
  bool IsOn(const PlayerCustomProfile& profile) const override;
  void Show(CardClass cardClass, const std::string& picture, float scale = 1);

  // Set in the template.
  Ref<Image> _thumbnail, _thumbnailShadow;
  Ref<Graphic> _classBacking;
  Ref<Object> _clearSign;

  FavoriteType _type = FavoriteType::Pro;
  int32_t _recordId = -1;

  BOOST_DESCRIBE_CLASS(PlayerCardFavoriteOption, (ProfileOption), (OnClickSelect), (),
                       (_thumbnail, _thumbnailShadow, _classBacking, _clearSign))
};
