/*
 * Registers the marker components, which have no behaviour of their own but for one: a tap on
 * FullscreenClick becomes a TutorialCheckpoint event.
 */
#include "tutorial/routines/TutorialMarkers.h"

#include "core/GameEventDispatcher.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/ScrollView.h"
#include "ui/ways/TutorialEvents.h"

REGISTER_COMPONENT(RowIconBasementElement);
REGISTER_COMPONENT(RowIconLobbyElement);
REGISTER_COMPONENT(RowIconMezzanineElement);
REGISTER_COMPONENT(RowIconPenthouseElement);
REGISTER_COMPONENT(BackgroundBasementElement);
REGISTER_COMPONENT(BackgroundLobbyElement);
REGISTER_COMPONENT(BackgroundMezzanineElement);
REGISTER_COMPONENT(BackgroundPenthouseElement);
REGISTER_COMPONENT(ImageEnergizedOutlineElement);
REGISTER_COMPONENT(PlayBoundariesElement);
REGISTER_COMPONENT(TutorialFadeElement);
REGISTER_COMPONENT(TutorialCardDetailsLevelElement);
REGISTER_COMPONENT(FullscreenClick);

void FullscreenClick::OnClick() {
  // The text is all that the event carries, so listeners can't tell two such objects apart.
  DispatchEvent(TutorialCheckpoint{"FullscreenClick"});
}
