/*
 * Puts an emote's picture, name and ownership into a data subject under fixed keys, and the view
 * does so with its own.
 */
#include "cards/rewards/EmoteUnlockView.h"

#include "engine/reflect/Register.h"
#include "protocol/shop/EmoteCommands.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(EmoteUnlockView);

void EmoteUnlockView::Initialize(const Emote& emote) {
  DataSubjectExtensions::ParseEmote(*_dataSubject, emote);
}

void DataSubjectExtensions::ParseEmote(DataSubject& subject, const Emote& emote) {
  subject.Set(AssetKeyDataElement(emote.AssetKey), "AssetKey");
  subject.Set(StringDataElement(emote.Name), "Name");
  subject.Set(BoolDataElement(emote.Owned), "Owned");
  // The opposite is stored too, so a binding needs no negation.
  subject.Set(BoolDataElement(!emote.Owned), "NotOwned");
}
