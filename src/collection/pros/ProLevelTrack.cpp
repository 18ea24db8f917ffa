/*
 * Lays a pro's levels out as rows of bars and publishes which of them are reached. The group sorts
 * the levels, cuts them into rows and reuses the bars it has; a bar places one marker per level; a
 * marker publishes its requirement and hands the reward to its widget. Each bar after the first
 * starts at the last requirement of the row before it, so the rows read as one track.
 */
#include "collection/pros/ProLevelTrack.h"

#include "cards/rewards/RewardWidget.h"
#include "core/ServiceLocator.h"
#include "data/cards/CardDatabaseService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/NumberObservers.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(ProLevelWidget);
REGISTER_COMPONENT(ProLevelTrackWidget);
REGISTER_COMPONENT(ProLevelTrackGroup);

void ProLevelWidget::Initialize(int32_t proId, const ProfessionalLevel& level) {
  const auto& pro = GetService<ProfessionalDatabaseService>()->GetRecord(proId);
  const uint32_t classLevel = GetService<CardDatabaseService>()->GetCardClassLevel(pro.CardClass);
  _subject->Set(StringDataElement(std::to_string(level.ClassLevelRequired)), "ClassLevelRequired");
  _subject->Set(BoolDataElement(classLevel >= level.ClassLevelRequired), "Reached");
  // Set both ways, since a reused marker may have been hidden for a level without rewards.
  _rewardWidget->GetObject().SetActive(!level.Rewards.empty());
  if (!level.Rewards.empty()) _rewardWidget->Initialize(uint32_t(proId), level);
}

void ProLevelTrackWidget::Initialize(int32_t proId, std::span<const ProfessionalLevel> levels,
                                     uint32_t fillMinimum, float widthPerStep) {
  // Needs a span that isn't empty and ascends: `back()` has to be the highest requirement.
  const uint32_t fillMaximum = levels.back().ClassLevelRequired;
  // A bar of no length is full as soon as its level is reached.
  const int32_t from = std::min(int32_t(fillMinimum), int32_t(fillMaximum) - 1);
  // If both ends are 10, the range becomes 9 to 10, and the share below isn't divided by 0.
  _fillDataObserver->SetRange(from, int32_t(fillMaximum));

  const float width = widthPerStep * float(levels.size());
  _container->SetSize(Axis::Horizontal, width);
  SpawnEach(_markerTemplate, _container, levels, &ProfessionalLevel::Id,
            [&](ProLevelWidget& marker, const ProfessionalLevel& level) {
              // In a bar from 10 to 20 that is 310 wide, the level that requires 15 stands at 155.
              const float share = float(int32_t(level.ClassLevelRequired) - from) /
                                  float(int32_t(fillMaximum) - from);
              marker.GetRect().SetAnchoredPosition({width * share, _markerY});
              marker.Initialize(proId, level);
            });
}

void ProLevelTrackWidget::FillAfter(int bars) {
  // The handler remembers the amount it was last given, and the next fill begins there. With a
  // `_fillLength` of 0.4, a bar with two before it waits 0.8 seconds.
  _fillDataObserver->OnValueChanged.Add(this, [this, bars, shown = 0.f](float amount) mutable {
    StopTweens(*_barFill);
    FillTo(*_barFill, amount, _fillLength)
        .From(std::exchange(shown, amount))
        .Ease(Ease::Linear)
        .Delay(_fillLength * bars);
  });
}

void ProLevelTrackWidget::ShowArrows(bool left, bool right) {
  _leftContinuationArrows->GetObject().SetActive(left);
  _rightContinuationArrows->GetObject().SetActive(right);
}

void ProLevelTrackWidget::UpdateContinuationArrows(float fillAmount) {
  _leftContinuationArrows->Set(BoolDataElement(fillAmount > 0), "Filled");
  // The tolerance lets an amount that rounding has left just below 1 count as full.
  _rightContinuationArrows->Set(BoolDataElement(fillAmount > 1 - 1e-6f), "Filled");
}

void ProLevelTrackGroup::Initialize(int32_t proId, std::vector<ProfessionalLevel> levels,
                                    size_t levelsPerRow) {
  std::ranges::stable_sort(levels, {}, &ProfessionalLevel::ClassLevelRequired);
  auto bars = GetWidgets(_rowTemplate);
  for (size_t first = 0; first < levels.size(); first += levelsPerRow) {
    const size_t count = std::min(levelsPerRow, levels.size() - first);
    const size_t place = first / levelsPerRow;
    if (place == bars.size()) {
      bars.push_back(&Spawn(_rowTemplate, _container, false));
      // Only for a new bar: a reused one has its handler already and would get a second.
      bars.back()->FillAfter(int(place));
    }
    ProLevelTrackWidget& row = *bars[place];
    row.Initialize(proId, std::span(levels).subspan(first, count),
                   first == 0 ? 0 : levels[first - 1].ClassLevelRequired, _widthPerStep);
    if (first == 0) {
      row.SetAsFirstTrack();
    } else if (first + count == levels.size()) {
      row.SetAsLastTrack();
    }
    row.GetObject().SetActive(true);
  }
  // Rounded up: 12 levels at 5 per row need 3 bars. Without levels none is needed and all are
  // recycled. `levelsPerRow` must not be 0.
  const size_t needed = (levels.size() + levelsPerRow - 1) / levelsPerRow;
  for (; bars.size() > needed; bars.pop_back()) RecycleWidget(bars.back());
}
