/*
 * Fills a level-up screen for one pro and queues its appearance among the reward sequences.
 * Initialize sets the contents; Present, once its turn comes, activates the object, brings it to
 * the top and holds its place in the queue until the screen is leaving.
 */
#include "collection/pros/ScreenProLevelUp.h"

#include "collection/pros/ProDetailsScreen.h"
#include "collection/pros/ProFigure.h"
#include "core/ServiceLocator.h"
#include "core/audio/AudioManagerService.h"
#include "core/scenes/ScreenManager.h"
#include "core/scenes/SequenceManager.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Text.h"
#include "protocol/collection/ProfessionalDbRecord.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(ScreenProLevelUp);

void ScreenProLevelUp::Initialize(const ProfessionalDbRecord& record, uint32_t newLevel) {
  _proId = record.id;
  ParseProOnStage(*_dataSubject, record, "ProImage");
  _dataSubject->Set(IntDataElement(int32_t(newLevel)), "Level");
  _levelText->Say("{0:N0}", {newLevel});
  GetService<SequenceManager>()->EnqueueSequence(Present(), SequenceTag::ProRewards);
}

Task ScreenProLevelUp::Present() {
  GetObject().SetActive(true);
  // Others may have opened while it waited for its turn.
  GetService<ScreenManager>()->BringToTop(GetObject());
  GetService<AudioManagerService>()->PlaySfxUI("Pro Level Up");
  // The next one opens over it.
  co_await Until([this] { return ScreenManager::IsLeaving(GetObject()); });
}

void ScreenProLevelUp::GoToProScreen() {
  // _proId was kept by Initialize for this, since the record itself isn't stored.
  ProDetailsScreen::Show(*this, _proId);
  Close();
}

void ScreenProLevelUp::Close() {
  // Only starts the animation; the object lives on until DestroySelf.
  _animator->Trigger("tapped");
}
