#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"

class Animator;
class CardSubjectGroup;
class DataSubject;
class ProLevelTrackGroup;
struct ProfessionalDbRecord;

/// All about one pro: the player's level in his class, his superpowers, and the rewards of his
/// levels, which are claimed here.
class ProDetailsScreen : public Component, public ICoversMenu, public IFadesAway {
 public:
  /// Gets the screen, fills it and opens it.
  static void Show(const Component& context, int32_t proId);

  void Initialize(int32_t proId);
  void Open();
  void Close() override;
  bool IsClosing() const override { return _isClosing; }
  /// For the end of the closing animation.
  void DestroySelf() { GetObject().Destroy(); }
  void GoToClassCards();

  void Enabled() override;

 private:
  const ProfessionalDbRecord& Pro() const;
  void ShowPro();

  // Set in the template.
  Ref<DataSubject> _subject;
  Ref<CardSubjectGroup> _superpowerGroup;
  Ref<ProLevelTrackGroup> _proLevelTrackGroup;
  Ref<Animator> _animator;

  int32_t _proId = 0;
  bool _isClosing = false;

  BOOST_DESCRIBE_CLASS(ProDetailsScreen, (Component), (Close, DestroySelf, GoToClassCards), (),
                       (_subject, _superpowerGroup, _proLevelTrackGroup, _animator))
};
