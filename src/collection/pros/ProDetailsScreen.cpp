/*
 * Fills and opens the screen of one pro. `Show` has the `ScreenManager` deliver the screen, then
 * calls `Initialize`, which stores the id, and `Open`, which relies on it. Once enabled, the
 * screen follows the pro and card databases, so that `ShowPro` publishes everything again when
 * they change. `Close` just starts the closing animation; `DestroySelf` removes the object
 * afterwards.
 */
#include "collection/pros/ProDetailsScreen.h"

#include "collection/pros/CardSubjectGroup.h"
#include "collection/pros/ProFigure.h"
#include "collection/pros/ProLevelTrack.h"
#include "core/scenes/ScreenManager.h"
#include "data/cards/CardDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"
#include "ui/ways/Explain.h"
#include "ui/ways/GoTo.h"

REGISTER_COMPONENT(ProDetailsScreen);

namespace {
// Twelve levels make bars of 5, 5 and 2.
constexpr size_t kLevelsPerRow = 5;
}  // namespace

void ProDetailsScreen::Show(const Component& context, int32_t proId) {
  context.GetService<ScreenManager>()->Get<ProDetailsScreen>([proId](ProDetailsScreen& screen) {
    screen.Initialize(proId);
    screen.Open();
  });
}

void ProDetailsScreen::Enabled() {
  Follow<ProfessionalDatabaseService, CardDatabaseService>(*this, &ProDetailsScreen::ShowPro);
}

void ProDetailsScreen::Initialize(int32_t proId) {
  // Stored first, since `ShowPro` looks everything up by it.
  _proId = proId;
  ShowPro();
}

// Looked up at each call, so the screen holds no reference to a record while the database changes.
const ProfessionalDbRecord& ProDetailsScreen::Pro() const {
  return GetService<ProfessionalDatabaseService>()->GetRecord(_proId);
}

void ProDetailsScreen::ShowPro() {
  ParseProOnStage(*_subject, Pro(), "ProImageWin");
  const uint32_t classLevel = GetService<CardDatabaseService>()->GetCardClassLevel(Pro().CardClass);
  _subject->Set(IntDataElement(int32_t(classLevel)), "ClassLevel");
  _superpowerGroup->InitializeSuperpowers(Pro().superpower_card_templates);
  _proLevelTrackGroup->Initialize(
      _proId, GetService<ProfessionalDatabaseService>()->GetLevels(_proId), kLevelsPerRow);
}

void ProDetailsScreen::Open() {
  GetObject().SetActive(true);
  const uint32_t classLevel = GetService<CardDatabaseService>()->GetCardClassLevel(Pro().CardClass);
  // At class level 4, levels that require 3 and 6 make this true; levels that require 5 and 6
  // don't.
  const bool hasReachedOne = std::ranges::any_of(
      GetService<ProfessionalDatabaseService>()->GetLevels(_proId),
      [&](const ProfessionalLevel& level) { return level.ClassLevelRequired <= classLevel; });
  if (hasReachedOne) Explain(*this, "FtueCollectionProLevel");
}

void ProDetailsScreen::Close() {
  _isClosing = true;
  _animator->Trigger("Close");
}

void ProDetailsScreen::GoToClassCards() {
  GoToCardsOfClass(*this, Pro().GetCanonicalClassName());
}
