#pragma once

#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"

/// The tile of a player's favourite pro, skin, friend or power.
class PlayerFavoriteView : public Component {
 public:
  /// `typeString` is "Pro", "Skin", "Friend" or "Power".
  void Init(int32_t recordId, std::string_view typeString);
};

/// Gives the tile beside it the favourite that its tag names.
class ProfileFavoriteDataObserver : public DataObserver<IntDataElement> {
  void UpdateState() override;

  BOOST_DESCRIBE_CLASS(ProfileFavoriteDataObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag))
};
