#include "menu/profile/PlayerFavoriteView.h"

#include "engine/reflect/Register.h"

REGISTER_COMPONENT(ProfileFavoriteDataObserver);

void PlayerFavoriteView::Init(int32_t, std::string_view) {}

void ProfileFavoriteDataObserver::UpdateState() {
  if (auto* tile = Get<PlayerFavoriteView>()) tile->Init(TypedData()->Value(), _dataTag);
}
