#pragma once

#include "engine/scene/Component.h"

class DataSubject;
struct Emote;

namespace DataSubjectExtensions {
/// "AssetKey", "Name", "Owned", "NotOwned".
void ParseEmote(DataSubject& subject, const Emote& emote);
}  // namespace DataSubjectExtensions

/// An emote large, in a balloon that inflates from its tail, with its name below.
class EmoteUnlockView : public Component {
 public:
  void Initialize(const Emote& emote);

 private:
  Ref<DataSubject> _dataSubject;

  BOOST_DESCRIBE_CLASS(EmoteUnlockView, (Component), (), (), (_dataSubject))
};
