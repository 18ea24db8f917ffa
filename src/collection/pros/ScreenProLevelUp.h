#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Task.h"

class Animator;
class DataSubject;
class Text;
struct ProfessionalDbRecord;

/// Celebrates a pro who has become better, when its turn has come, until a tap. One screen is for
/// one level.
class ScreenProLevelUp : public Component {
 public:
  void Initialize(const ProfessionalDbRecord& record, uint32_t newLevel);
  void GoToProScreen();
  void Close();
  /// For the end of the closing animation.
  void DestroySelf() { GetObject().Destroy(); }

 private:
  Task Present();

  // Set in the template.
  Ref<DataSubject> _dataSubject;
  Ref<Animator> _animator;
  Ref<Text> _levelText;

  int32_t _proId = 0;

  BOOST_DESCRIBE_CLASS(ScreenProLevelUp, (Component), (GoToProScreen, Close, DestroySelf), (),
                       (_dataSubject, _animator, _levelText))
};
