#pragma once

#include "data/player/PlayerProfileCustomizationService.h"
#include "protocol/collection/CardKinds.h"
#include "ui/binding/DataObserver.h"
#include "ui/binding/PictureLoad.h"
#include "ui/binding/ValueElements.h"

class Image;
class Text;
struct CardCosmeticDbRecord;
struct CardDbRecord;
struct ProfessionalDbRecord;

/// The tile of a player's favourite pro, skin, friend or power: its picture on its class's colour,
/// or a plus where the player has none.
class PlayerFavoriteView : public Component {
 public:
  void Init(const ProfessionalDbRecord& record);
  void Init(const CardCosmeticDbRecord& record);
  void Init(const CardDbRecord& record, FavoriteType favoriteType);
  /// Does nothing for what it shows already; a new tile shows no pro.
  void Init(int32_t recordId, FavoriteType type);
  /// `typeString` is "Pro", "Skin", "Friend" or "Power".
  void Init(int32_t recordId, std::string_view typeString);

 private:
  void Draw(FavoriteType type, int32_t recordId, CardClass cardClass, const std::string& name,
            const std::string& pictureKey);

  // Set in the template.
  Ref<Text> _typeText, _nameText;
  Ref<Image> _classBacking, _image;
  Ref<Object> _plusIcon;
  Color _emptyColor;

  int32_t _recordId = 0;
  FavoriteType _type = FavoriteType::Pro;
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(PlayerFavoriteView, (Component), (), (),
                       (_typeText, _nameText, _classBacking, _image, _plusIcon, _emptyColor))
};

/// Gives the tile beside it the favourite that its tag names.
class ProfileFavoriteDataObserver : public DataObserver<IntDataElement> {
  void UpdateState() override;

  BOOST_DESCRIBE_CLASS(ProfileFavoriteDataObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag))
};
