#include "cards/rewards/EmoteUnlockView.h"

#include "engine/reflect/Register.h"
#include "shop/ShopSubjectData.h"
#include "ui/binding/DataSubject.h"

REGISTER_COMPONENT(EmoteUnlockView);

void EmoteUnlockView::Initialize(const Emote& emote) {
  DataSubjectExtensions::ParseEmote(*_dataSubject, emote);
}
