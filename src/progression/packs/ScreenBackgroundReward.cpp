/*
 * Binds either a whole milestone or one background's name and thumbnail to the panel's data
 * subject; a tap starts the exit animation.
 */
#include "progression/packs/ScreenBackgroundReward.h"

#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "progression/road/MilestoneSubjectData.h"
#include "protocol/progression/Milestone.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/LookElements.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(ScreenBackgroundReward);

void ScreenBackgroundReward::ParseMilestone(const PlayerMilestone& milestone) {
  DataSubjectExtensions::ParseMilestone(*_dataSubject, milestone, *this);
}

void ScreenBackgroundReward::Present(const BackgroundReward& background) {
  GetObject().SetActive(true);
  _dataSubject->Set(StringDataElement(background.Name), "Name");
  _dataSubject->Set(AssetKeyDataElement(background.Thumbnail), "Thumbnail");
}

// The object outlives the tap, so that it can be seen leaving; it is destroyed when OnOutComplete
// is called.
void ScreenBackgroundReward::OnClick() {
  _animator->Trigger("TriggerOut");
}
