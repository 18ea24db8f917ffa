#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "protocol/collection/ProfessionalDbRecord.h"

class Animator;
class CardSubjectGroup;
class DataSubject;
class ProLevelTrackGroup;

/// All about one pro: the player's level in his class, his superpowers, and the rewards of his
/// levels, which are claimed here.
class ProDetailsScreen : public Component, public ICoversMenu, public IFadesAway {
 public:
  /// Gets the screen, fills it and opens it.
  static void Show(Component& context, const ProfessionalDbRecord& record);

  void Initialize(const ProfessionalDbRecord& record);
  void Open();
  void Close() override;
  bool IsClosing() const override { return _isClosing; }
  /// For the end of the closing animation.
  void DestroySelf() { GetObject().Destroy(); }
  void GoToClassCards();

  void Enabled() override;

 private:
  void OnPlayerCardsUpdated();

  // Set in the template.
  Ref<DataSubject> _subject;
  Ref<CardSubjectGroup> _superpowerGroup;
  Ref<ProLevelTrackGroup> _proLevelTrackGroup;
  Ref<Animator> _animator;

  ProfessionalDbRecord _record;
  bool _isClosing = false;

  BOOST_DESCRIBE_CLASS(ProDetailsScreen, (Component), (Close, DestroySelf, GoToClassCards), (),
                       (_subject, _superpowerGroup, _proLevelTrackGroup, _animator))
};
