/*
 * Shows how far a card or pro has got and which extras that opens. Each observer redraws from the
 * element bound to it. The level observer turns bytes into a bar and holds back the ready state
 * until the bar has filled. The locked items wait until their database has loaded, look for the
 * level whose rewards bring the extra, and let ShowLock choose between the extra and its lock.
 */
#include "cards/card/CardLevelObservers.h"

#include "data/cards/CardDatabaseService.h"
#include "data/progression/MilestoneService.h"
#include "data/pros/ProfessionalDatabaseService.h"
#include "engine/device/Format.h"
#include "engine/device/Texts.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/Image.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Text.h"

REGISTER_COMPONENT(CardLevelObserver);
REGISTER_COMPONENT(CardDetailActivationRequirement);
REGISTER_COMPONENT(CardLevelLockedItem);
REGISTER_COMPONENT(ProLevelLockedItem);
REGISTER_ENUM(LevelLockType, Undefined, FlavorText1, FlavorText2, Missions);

namespace {
constexpr Seconds kLineDelay = 1. / 60;

// The note type matters for flavor texts alone, as cards and pros have different reward types for
// them. A lock that is neither Missions nor FlavorText1 is matched as text 2, so Undefined must
// not get here; LevelLockedItem::UpdateState keeps it out.
bool Opens(const std::vector<Reward>& rewards, LevelLockType lock, std::string_view noteType) {
  return std::ranges::any_of(rewards, [&](const Reward& reward) {
    if (lock == LevelLockType::Missions) return reward.Type == RewardType::CardLevelMissions;
    return reward.Type == noteType &&
           reward.Data.FlavorTexts == (lock == LevelLockType::FlavorText1 ? 1 : 2);
  });
}
}  // namespace

void CardLevelObserver::UpdateState() {
  const PlayerCardData& card = TypedData()->PlayerCardData();
  // Level 0 is measured like level 1, against level 2. A record whose Level is 0 means that there
  // is no next level.
  const CardLevelData& next =
      GetService<CardDatabaseService>()->GetCardLevel(int64_t(std::max(card.Level, 1u)) + 1);
  const bool isLast = next.Level == 0;
  // The bar divides by BytesRequired only if this is false, so a requirement of 0 is met before it
  // could be a divisor. With 30 of 120 bytes the bar goes to 0.25.
  const bool isFull = isLast || card.Bytes >= next.BytesRequired;

  _bytesText->SetText(isLast ? "MAX"
                             : Format::Text("{0:N0}/{1:N0}", {card.Bytes, next.BytesRequired}));
  _levelText->SetText(card.Level == 0 ? "-" : Format::Number(card.Level, "N0"));
  if (_nextLevelText) _nextLevelText->Say("{0:N0}", {card.Level + 1});
  // At the last level the ready state ends at once instead of after the fill animation.
  if (isLast) SetReady(false);
  FillBar(isFull ? 1 : float(card.Bytes) / float(next.BytesRequired),
          isFull && !isLast && card.Activated,
          GetObject().IsActiveInHierarchy() ? _fillAnimateDuration : 0);
}

void CardLevelObserver::FillBar(float amount, bool isReadyThen, Seconds duration) {
  // A fill that is still running belongs to older data and would drive the same bar, and its
  // callback would set an outdated ready state.
  _filling.Stop();
  if (duration <= 0) {
    _progressBarFill->SetFillAmount(amount);
    if (_progressBarFillLine) _progressBarFillLine->SetFillAmount(amount);
    return SetReady(isReadyThen);
  }
  // The callback runs after this call has returned, so it holds its own copy of isReadyThen.
  _filling = Sequence(this).Append(FillTo(*_progressBarFill, amount, duration)).Call([=, this] {
    SetReady(isReadyThen);
  });
  if (_progressBarFillLine) {
    _filling.Insert(kLineDelay, FillTo(*_progressBarFillLine, amount, duration));
  }
}

void CardLevelObserver::SetReady(bool ready) {
  // Kept so that ObserverOnEnable can tell the animator again.
  _isReady = ready;
  if (auto* animator = Get<Animator>()) animator->Set("Ready", ready);
  if (_levelUpParticles) _levelUpParticles->SetActive(ready);
}

void CardDetailActivationRequirement::UpdateState() {
  // The bound number is not a level itself; the ordered milestones translate it into one.
  const int level = MilestoneExtensionMethods::GetLevel(
      GetService<MilestoneService>()->OrderedMilestones(), uint32_t(TypedData()->Value()));
  if (_valueText) {
    _valueText->Say("Unlocks at <sprite name=LifetimeTavosIcon>Ruzarerar Urov level {0}", {level});
  }
  if (_rrIconText) _rrIconText->Say("{0}\n<size=50%>lvl</size>", {level});
}

void CardDetailActivationRequirement::UpdateResearched(bool researched) {
  if (_valueText) {
    _valueText->SetAlpha(researched ? 0.5f : 1);
    _valueText->SetStrikethrough(researched);
  }
  if (_researchedIcon) _researchedIcon->SetActive(researched);
  if (_notResearchedIcon) _notResearchedIcon->SetActive(!researched);
  if (_rrIcon) _rrIcon->SetActive(!researched);
  if (_layoutElement) _layoutElement->SetMinHeight(researched ? 260 : 280);
}

template <class Element>
void LevelLockedItem<Element>::ObserverAwake() {
  // Both services are followed for either kind of item, because a pro's lock also depends on the
  // class level, which the card database holds.
  Follow<CardDatabaseService, ProfessionalDatabaseService>(*this, &LevelLockedItem::UpdateState);
}

template <class Element>
void LevelLockedItem<Element>::ShowLock(bool locked, const std::string& text) {
  _unlockedObject->SetActive(!locked);
  _lockedObject->SetActive(locked);
  // While unlocked the text stays as it was, so callers may pass one that makes no sense then,
  // such as level 0.
  if (locked && _lockedText) _lockedText->SetText(text);
}

void CardLevelLockedItem::UpdateUI() {
  const auto show = [this](CardDatabaseService& cards) {
    uint32_t needed = 0;  // the lowest level that brings it
    for (const CardLevelData& level : cards.CardLevels()) {
      const auto& rewards = level.CardLevelRewards.GetRewards(TypedData()->CardType());
      if (!Opens(rewards, _type, RewardType::CardLevelFlavorText)) continue;
      // The levels need not be in order: if 7 and 4 both bring the extra, 4 is kept, and a card at
      // level 3 is locked. If none brings it, needed stays 0 and the extra is shown unlocked.
      if (needed == 0 || level.Level < needed) needed = level.Level;
    }
    ShowLock(cards.GetPlayerCardData(uint32_t(TypedData()->CardTemplateID())).Level < needed,
             Texts::Say(R"(<sprite name="LockIcon" tint=1> Unlock at Level {0})", {needed}));
  };
  // The element is read when the lambda runs, not when it is made.
  DatabaseSeviceMethods::WhenLoaded(*GetService<CardDatabaseService>(), *this, show);
}

void ProLevelLockedItem::UpdateUI() {
  const auto show = [this](ProfessionalDatabaseService& pros) {
    // Leaves both objects as they are.
    if (_type == LockType::Missions) return;
    const ProfessionalDbRecord& pro = pros.GetRecord(TypedData()->Value());
    const auto& levels = pros.GetLevels(pro.id);
    // Takes the first match in list order, which is the lowest level only if GetLevels lists them
    // ascending.
    const auto opening = std::ranges::find_if(levels, [this](const ProfessionalLevel& level) {
      return Opens(level.Rewards, _type, RewardType::ProLevelFlavorText);
    });
    const uint32_t needed = opening == levels.end() ? 0 : opening->ClassLevelRequired;
    // With 5 needed, class level 3 names level 5, whether or not the pro is owned; class level 5
    // without the pro names the pro. If no level opens the note, needed is 0 and owning the pro is
    // enough.
    const uint32_t reached = GetService<CardDatabaseService>()->GetCardClassLevel(pro.CardClass);
    // A player who has the level, but not yet the pro, doesn't read that the level is missing.
    ShowLock(!pros.IsPurchased(pro.id) || reached < needed,
             reached < needed
                 ? Texts::Say("<sprite name=LockIcon> Unlock at Class Level {0}", {needed})
                 : "<sprite name=LockIcon> " + Texts::Say("Unlocks with {0}", {pro.DisplayName}));
  };
  DatabaseSeviceMethods::WhenLoaded(*GetService<ProfessionalDatabaseService>(), *this, show);
}
