#include "collection/pros/ProDetailsScreen.h"

#include "collection/pros/CardSubjectGroup.h"
#include "collection/pros/ProFigure.h"
#include "collection/pros/ProLevelTrack.h"
#include "core/ListenToAny.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/cards/CardEvents.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "ui/binding/DataSubject.h"
#include "ui/ways/Explain.h"
#include "ui/ways/GoTo.h"

REGISTER_COMPONENT(ProDetailsScreen);

namespace {
constexpr size_t kLevelsPerRow = 5;
}  // namespace

void ProDetailsScreen::Show(Component& context, const ProfessionalDbRecord& record) {
  context.GetService<ScreenManager>()->Get<ProDetailsScreen>([record](ProDetailsScreen& screen) {
    screen.Initialize(record);
    screen.Open();
  });
}

void ProDetailsScreen::Enabled() {
  ListenToAny<PlayerCardsUpated>(*this, &ProDetailsScreen::OnPlayerCardsUpdated);
}

void ProDetailsScreen::Initialize(const ProfessionalDbRecord& record) {
  _record = record;
  ParseProOnStage(*_subject, record, "ProImageWin");
  _superpowerGroup->InitializeSuperpowers(record.superpower_card_templates);
  _proLevelTrackGroup->Initialize(
      record.id, GetService<ProfessionalDatabaseService>()->GetLevels(record.id), kLevelsPerRow);
}

void ProDetailsScreen::Open() {
  GetObject().SetActive(true);
  const uint32_t classLevel =
      GetService<CardDatabaseService>()->GetCardClassLevel(_record.CardClass);
  const bool hasReachedOne = std::ranges::any_of(
      GetService<ProfessionalDatabaseService>()->GetLevels(_record.id),
      [&](const ProfessionalLevel& level) { return level.ClassLevelRequired <= classLevel; });
  if (hasReachedOne) Explain(*this, "FtueCollectionProLevel");
}

void ProDetailsScreen::Close() {
  _isClosing = true;
  _animator->Trigger("Close");
}

void ProDetailsScreen::GoToClassCards() {
  GoToCardsOfClass(*this, _record.GetCanonicalClassName());
}

void ProDetailsScreen::OnPlayerCardsUpdated() {
  if (_record.id != 0) _superpowerGroup->InitializeSuperpowers(_record.superpower_card_templates);
}
