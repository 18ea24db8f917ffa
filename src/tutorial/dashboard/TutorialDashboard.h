#pragma once

#include <functional>

#include "core/state/StateKeys.h"
#include "data/progression/DiscoveryRoad.h"
#include "tutorial/routines/PayloadBase.h"

class MainMenuNavigation;
class TutorialNameEntry;
struct CardLeveled;

/// The player's first visit to the menu. Zora leads him through his first level-up, the road, a
/// change to his deck, his name, the journey and PLAY; all else is dimmed and takes no touch. Each
/// routine starts the next, and after a restart the last one that was started begins again. At the
/// end the payload tells the server, switches the first-time hints on, and goes.
class TutorialDashboard : public PayloadBase, public ICoversRoad {
 public:
  static constexpr std::string_view TutorialKey = StateKeys::kTutorialDashboardRoutines;
  static constexpr int32_t CARD_ID_FIL = 179;
  static constexpr int32_t CARD_ID_MINI_BOOST = 102;
  static constexpr int32_t CARD_ID_RATABABY = 176;
  static constexpr size_t TUTORIAL_DECK_LENGTH = 12;

  /// These cards as the deck's lesson needs them: twelve, with Ratababy and without Fil. What is
  /// missing comes from `spare`, as far as that goes.
  static std::vector<int32_t> FitForLesson(std::vector<int32_t> cardIds,
                                           std::span<const int32_t> spare);

  void Enabled() override;
  void Started() override;
  void Destroyed() override;
  bool CoversRoad() const override { return !_followsRoad; }

 private:
  std::span<const Routine> Routines() const override;

  // In their order.
  Task IntroRoutine();
  Task ResearchRoutine();
  Task DeckRoutine();
  Task NameEntryRoutine();
  Task JourneyRoutine();
  Task ByteZoneRoutine();
  Task FinishRoutine();

  /// Until the menu stands, dimmed and held on its page.
  Task PrepareRoutine();
  Task PresentRewards();
  Task PresentMiniBoost();
  void OnCardLeveled(const CardLeveled& risen);
  /// Lets the player see what the road gives him, if it is about to.
  Task FollowRoad();
  bool HasReachedSecondStop() const;
  void PrepareDeck();
  Task SwapFilIn();

  /// Raises it, with a frame, sparkles and a tapping hand, until `isDone`. It is looked for in
  /// every frame: it may not be there yet, and a list may make it anew.
  Task AwaitTap(std::function<Component*()> find, std::function<bool()> isDone);
  /// The same until this checkpoint comes.
  Task AwaitTap(std::function<Component*()> find, std::string checkpoint);
  /// Zora speaks of a button of the dashboard, which is bright but can't be tapped yet.
  Task Introduce(std::string_view registered, float height, SpeechBubbleCommand line);
  /// Behind what is written on it.
  Object& AddSparkle(Component& element) const;
  Component* Registered(std::string_view key) const;
  void Next(const std::string& routine) { TriggerRoutine(routine, TutorialKey); }

  // Set in the template.
  Ref<TutorialNameEntry> _nameEntry;
  Ref<Rect> cardDetailHolder;

  Ref<MainMenuNavigation> _navigation;
  bool _followsRoad = false;

  BOOST_DESCRIBE_CLASS(TutorialDashboard, (PayloadBase), (), (), (_nameEntry, cardDetailHolder))
};
