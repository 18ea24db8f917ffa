/*
 * Leads a new player through the main menu in stages: level a card, follow the road, swap a card
 * into the deck, enter a name, then see the journey map and the play button. Each stage is a
 * routine that first calls PrepareRoutine and at its end names its successor with Next, while
 * Started resumes a stage if it can. Within a stage, AwaitTap points at a control and waits,
 * either for a condition or for a checkpoint in TutorialCheckpoints. Stages whose subject is
 * missing are passed over, so the lesson goes on. Destroyed gives the menu its freedom back.
 */
#include "tutorial/dashboard/TutorialDashboard.h"

#include <algorithm>

#include "cards/card/CardDataSubject.h"
#include "cards/card/CardSubjectData.h"
#include "collection/builder/DeckBuilder.h"
#include "collection/builder/DeckSwapCardScreen.h"
#include "collection/details/CardDetailsLevel.h"
#include "collection/details/CardLevelUpScreens.h"
#include "collection/details/LevelUpButtons.h"
#include "core/analytics/AnalyticsWrapper.h"
#include "core/scenes/GameObjectRegisterService.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "data/cards/CardDatabaseService.h"
#include "data/decks/DeckDatabaseService.h"
#include "data/game/NewsFeedService.h"
#include "data/player/PlayerInfoService.h"
#include "data/player/TutorialService.h"
#include "data/progression/MilestoneService.h"
#include "data/shop/PurchaseService.h"
#include "engine/motion/Particles.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/PageScrollView.h"
#include "match/hud/speech/SpeechBubble.h"
#include "menu/MainMenu.h"
#include "menu/navigation/MainMenuNavigation.h"
#include "progression/rewards/ScreenRewardsCollected.h"
#include "progression/road/ScreenDiscoveryRoad.h"
#include "protocol/session/LoadingScreenCommands.h"
#include "tutorial/TutorialScript.h"
#include "tutorial/dashboard/TutorialNameEntry.h"
#include "ui/kit/layout/SafeArea.h"
#include "ui/kit/scrolling/SmartScrollRect.h"
#include "ui/screens/OverlayScreen.h"
#include "ui/ways/TutorialEvents.h"

REGISTER_COMPONENT(TutorialDashboard);

namespace {
namespace Words = TutorialScript::Dashboard;

// Accepts a null holder, so callers can pass a screen that may not be there yet. With several
// copies of the card the first one found is taken.
CardDataSubject* CardBelow(const Component* holder, int32_t cardId) {
  if (!holder) return nullptr;
  const auto cards = holder->GetObject().FindAll<CardDataSubject>();
  const auto found = std::ranges::find(cards, cardId, &CardDataSubject::CardTemplateId);
  return found == cards.end() ? nullptr : *found;
}

/// The screen, once it is there and has sprung up.
template <class Screen>
Screen* Opened(Screen* screen) {
  // A screen that is still springing up counts as absent, which keeps the highlight from landing
  // on a control in motion.
  return screen && !screen->GetObject().template Find<OverlayScreen>(Search::All)->IsOpening()
             ? screen
             : nullptr;
}
}  // namespace

std::span<const PayloadBase::Routine> TutorialDashboard::Routines() const {
  // The routines are started by these strings, so a name changed here must also change in the Next
  // and RunRoutine calls. The array is static because the returned span doesn't own it.
  static const Routine routines[] = {
      {"IntroRoutine", &TutorialDashboard::IntroRoutine},
      {"ResearchRoutine", &TutorialDashboard::ResearchRoutine},
      {"DeckRoutine", &TutorialDashboard::DeckRoutine},
      {"NameEntryRoutine", &TutorialDashboard::NameEntryRoutine},
      {"JourneyRoutine", &TutorialDashboard::JourneyRoutine},
      {"ByteZoneRoutine", &TutorialDashboard::ByteZoneRoutine},
      {"FinishRoutine", &TutorialDashboard::FinishRoutine},
      {"PrepareRoutine", &TutorialDashboard::PrepareRoutine},
      {"PresentRewards", &TutorialDashboard::PresentRewards},
      {"PresentMiniBoost", &TutorialDashboard::PresentMiniBoost},
  };
  return routines;
}

void TutorialDashboard::Enabled() {
  PayloadBase::Enabled();
  Listen(&TutorialDashboard::OnCardLeveled);
}

void TutorialDashboard::Started() {
  Publish(std::string(AnalyticsWrapper::TutorialStartDashboard2));
  // Covers the menu until PrepareRoutine has dimmed it and found it ready.
  DispatchEvent(ShowLoadingScreenCommand{*this, LoadingStyle::Splash, {}});
  FindParentInHierarchy<SafeArea>();
  // The introduction is for a lesson with no stage to take up again.
  if (!ResumeRoutine(TutorialKey)) RunRoutine("IntroRoutine", TutorialKey);
}

void TutorialDashboard::Destroyed() {
  PayloadBase::Destroyed();
  // When the game ends, its services may be gone before the scene.
  if (auto* news = GetService<NewsFeedService>()) news->SetPopUpsActiveTime();
  if (auto* state = GetService<AppState>())
    state->SetStateVariable(StateKeys::kTutorialsEnabled, true);
  // The counterpart of the lock in PrepareRoutine. The navigation is unset if the lesson ends
  // before the menu was ready.
  if (_navigation && _navigation->ScrollSnap()) _navigation->ScrollSnap()->SetSwipes(true);
}

// Run at the start of every stage, since a resumed lesson may begin at any of them; it has to bear
// being repeated.
Task TutorialDashboard::PrepareRoutine() {
  // The dimming comes before the loading screen goes, so the menu isn't seen open to touches in
  // between.
  co_await ToggleFadeOn(SubtleFade);
  co_await Until([this] { return View<MainMenu>() && View<MainMenu>()->IsReady(); });
  // The assignment is intended: it keeps the navigation for later and ends the wait once there is
  // one.
  co_await Until([this] { return bool(_navigation = View<MainMenuNavigation>()); });
  _navigation->ScrollSnap()->SetSwipes(false);
  DispatchEvent(HideLoadingScreenCommand{*this});
  GetObject().SetSiblingIndex(-1);
}

// The first level.

Task TutorialDashboard::IntroRoutine() {
  co_await PrepareRoutine();
  // A player who comes back to this stage with the points already earned isn't shown the first
  // level again.
  if (!HasReachedSecondStop()) {
    co_await PresentRewards();
    co_await PresentMiniBoost();
  }
  _followsRoad = true;
  co_await FollowRoad();
  _followsRoad = false;  // what comes later waits for the lesson's end
  Next("ResearchRoutine");
}

bool TutorialDashboard::HasReachedSecondStop() const {
  const auto& road = *GetService<MilestoneService>();
  const auto& stops = road.OrderedMilestones();
  // A road with fewer than two stops counts as reached, as there is no second one to wait for.
  // Otherwise the points are measured against index 1: with a quota of 50, 49 points are too few
  // and 50 are enough.
  return stops.size() < 2 || road.CurrentResearchPoints() >= stops[1].Quotas.ResearchPoints;
}

Task TutorialDashboard::PresentRewards() {
  Publish("tutorial_dashboard_2_present_rewards");
  co_await ShowZoraFullDialog(Words::DialogExplainRewards);
  // Only shown: a newcomer has these bytes from the start.
  const Reward bytes{
      .Id = MilestoneService::kUnlistedRewardId,
      .Type = "Bytes",
      .Amount = int32_t(GetService<CardDatabaseService>()->GetCardLevel(2).BytesRequired),
      .Data = {.Ids = {CARD_ID_MINI_BOOST}}};
  // The amount shown is what level 2 costs in bytes, so it matches the purchase that follows.
  co_await GetService<ScreenManager>()->Show<ScreenRewardsCollected>([&](auto& screen) {
    Raise({screen});
    screen.Present({bytes}, true, true);
  });
}

Task TutorialDashboard::PresentMiniBoost() {
  Publish("tutorial_dashboard_2_present_miniboost");
  const auto& cards = *GetService<CardDatabaseService>();
  // A copy from before the purchase. Whether the level has risen is asked of the service anew each
  // time.
  const PlayerCardData boost = cards.GetPlayerCardData(CARD_ID_MINI_BOOST);
  const CardLevelData& next = cards.GetCardLevel(2);
  // A player who can't pay would be led to offers that lie under the dimming.
  if (boost.Level > 1 || LevelUpStateOf(boost, 0, next) != LevelUpState::HasEnoughCardBytes ||
      !GetService<PurchaseService>()->CanAffordPurchase(Currency::Tavo, next.JuiceRequired)) {
    co_return;
  }
  // Must come before the purchase can be made: a leftover "CardLevelCelebrated" would make the end
  // of this routine wait for a celebration that isn't coming.
  TutorialCheckpoints.clear();
  GetService<ScreenManager>()->Get<CardDetailsLevel>(
      [boost, holder = cardDetailHolder](auto& details) {
        if (!holder) return;
        CardDataSubject& card = *details.CardDataSubject();
        DataSubjectExtensions::ParseCardDataToSubjectByCardId(card, CARD_ID_MINI_BOOST, details);
        card.Set(PlayerCardDataElement(boost, 0, false));
        details.GetObject().SetParent(&holder->GetObject());
        card.GetObject().SetActive(true);
        details.OpenAnimation(holder.Get());
        // With closing and scrolling off, the level button stays where the highlight points and
        // the player can't leave the sheet by its cross.
        details.ToggleClose(false);
        details.ScrollRect()->SetVertical(false);
        details.ResetScrollPosition();
      });

  const auto levelUp = [this] { return cardDetailHolder->GetObject().Find<LevelUpButton>(); };
  const auto confirmation = [this] {
    return Opened(View<CardLevelUpConfirmation>(Search::Active));
  };
  co_await Until(levelUp);
  MoveSpeechBubble(0.3f);
  Say(Words::SpeechLevelUp);
  // Ends as soon as the confirmation exists, even while it is still opening; the wait for it to
  // settle comes below.
  co_await AwaitTap(levelUp, [this] { return View<CardLevelUpConfirmation>(); });
  // Below the dimming a cross still looks as if it could be tapped.
  if (auto* sheet = View<CardLevelUpConfirmation>()) {
    sheet->GetObject().FindByName("Close")->SetActive(false);
  }

  co_await Until(confirmation);
  MoveSpeechBubble(0.4f);
  Say(Words::SpeechLevelRewards);
  // The hand doesn't tap on while the server is being asked.
  const auto confirm = [this]() -> Component* {
    // While the button takes no touches this returns null, so AwaitTap removes the highlight. If
    // the purchase fails and the button wakes again, the highlight returns.
    auto* button = View<LevelUpConfirmButton>(Search::Active);
    return button && GroupFade::LetsInteract(button->GetObject()) ? button : nullptr;
  };
  // Waits for the level itself and not for the tap, because a tap may come to nothing.
  co_await AwaitTap(confirm,
                    [&cards] { return cards.GetPlayerCardData(CARD_ID_MINI_BOOST).Level > 1; });
  // OnCardLeveled has taken over and will close the details; what remains is to wait until its
  // celebration is through.
  if (TutorialCheckpoints.contains("CardLevelCelebrated")) {
    co_await Until([this] { return TutorialCheckpoints.contains("CardLeveledUp"); });
    co_return;
  }
  // The answer was lost with the line: the level is his, but nobody celebrates it.
  if (auto* details = Find<CardDetailsLevel>()) details->OnClickClose();
}

void TutorialDashboard::OnCardLeveled(const CardLeveled& risen) {
  auto* details = Find<CardDetailsLevel>();
  if (!details || details->IsClosing()) return;  // the lesson has gone on without the answer
  // Noted at once, before the celebration has loaded, so that PresentMiniBoost knows there is one
  // to wait for.
  TutorialCheckpoints.insert("CardLevelCelebrated");
  // Used for the end of the celebration and for a failure to load it, so the lesson continues in
  // both cases. The reference covers a lesson that is gone by then.
  const auto goOn = [lesson = Ref(*this)] {
    if (lesson) lesson->DispatchEvent(TutorialCheckpoint{"CardLeveledUp"});
  };
  GetService<ScreenManager>()->Get<ScreenRewardsCollectedCard>(
      [=](ScreenRewardsCollectedCard& celebration) {
        Raise({celebration});  // above the dimming
        celebration.PlayCardLevelUpSequence(risen, goOn);
      },
      {.OnFailed = goOn});
  details->OnClickClose();
}

Task TutorialDashboard::FollowRoad() {
  // The level brings the points; whoever couldn't pay for it goes on at once. The server may never
  // say that the stop is reached; then the lesson goes on without it.
  const bool hasLeveled =
      GetService<CardDatabaseService>()->GetPlayerCardData(CARD_ID_MINI_BOOST).Level > 1;
  // A ceiling and not a fixed delay: if the stop is reached after 3 seconds the lesson goes on
  // after 3, otherwise after 10. Without a new level there is nothing to wait for.
  Pause patience(hasLeveled ? 10 : 0);
  co_await Until([&] { return HasReachedSecondStop() || patience.Over(); });
  // Looking for the road while it is still being opened could find none and skip it.
  co_await Until([this] { return !GetService<MilestoneService>()->IsOpeningRoad(); });
  const Ref<ScreenDiscoveryRoad> road = View<ScreenDiscoveryRoad>();
  // The menu stays locked until the road covers it.
  co_await Until([road] { return !road || road->GetObject().IsActive(); });
  if (!road) co_return;

  // Cleared while the dimming is still up, before the player can touch the road, so that its
  // completion can't be wiped out by this.
  TutorialCheckpoints.clear();
  co_await ToggleFadeOff();
  // A road that is closed early ends the wait too.
  co_await Until([&] { return !road || TutorialCheckpoints.contains("MilestoneRewardsComplete"); });
  co_await ToggleFadeOn(SubtleFade);
  if (road) road->Close();
  // The next stage must not start while the road still covers the menu.
  co_await Until([road] { return !road; });
}

Task TutorialDashboard::ResearchRoutine() {
  Publish("tutorial_dashboard_2_research_road");
  co_await PrepareRoutine();
  // If the bar isn't registered, the dialogue about it is left out and the deck comes next.
  const Ref<Component> road = Registered("ResearchRoad");
  if (road) {
    // Above the dialogue, whose taps it must not take.
    road->Get<GroupFade>()->SetBlocksTouches(false);
    // The bar is lifted here, so the highlight below is told not to change the sorting itself.
    // Lower undoes it after the dialogue.
    ToggleOverrideSort(road.Get(), true, "TutorialSpeechBubble", 2);
    // The bar's level and its "NEXT" hang below it.
    ShowHighlight(HighlightType::Rectangle, road.Get(),
                  {.OverrideSort = false, .Margins = {0, 40}});
    const Ref<Object> sparkle = AddSparkle(*road);
    co_await ShowZoraFullDialog(Words::DialogResearchRoad);
    HideHighlights();
    Lower({road});
    // Given back after the dialogue has closed, so its last tap can't open the road.
    road->Get<GroupFade>()->SetBlocksTouches(true);
    sparkle->Destroy();
  }
  Next("DeckRoutine");
}

// The deck.

Task TutorialDashboard::DeckRoutine() {
  Publish("tutorial_dashboard_2_deck_builder");
  co_await PrepareRoutine();
  // The lesson trades Ratababy for Fil, so both must be owned; otherwise the stage goes straight
  // on to the name.
  const auto owns = [this](int32_t id) {
    return GetService<CardDatabaseService>()->GetPlayerCardData(uint32_t(id)).Activated;
  };
  // A ready-made deck opens no builder.
  if (owns(CARD_ID_FIL) && owns(CARD_ID_RATABABY) &&
      GetService<DeckDatabaseService>()->SelectedDeck().DeckType == DeckType::Default) {
    co_await SwapFilIn();
  }
  Next("NameEntryRoutine");
}

// Brings the deck into a known state, then leads the player tap by tap: open the builder, choose
// Fil, add him, pick the card that leaves, and return to the home tab.
Task TutorialDashboard::SwapFilIn() {
  PrepareDeck();
  // The builder shouldn't open on the old deck while the changed one is still on its way to the
  // server.
  co_await Until([this] { return !IsAsking(*this, typeid(UpdateDeckRequest)); });
  MoveSpeechBubble(0.4f);
  Say(Words::SpeechAddCardsToDeck);
  co_await AwaitTap([this] { return Registered("CurrentDeckButton"); }, "OpenCurrentDeckBuilder");

  co_await Until([this] { return View<DeckBuilder>(Search::Active); });
  const Ref<DeckBuilder> builder = View<DeckBuilder>();
  SmartScrollRect& list = builder->InventoryScrollRect();
  co_await Pause(0.5);  // the page slides in
  // The scroll takes 0.3 seconds and the pause after it 0.4, so the list has come to rest before
  // it is locked. A locked list keeps Fil under the highlight.
  builder->ScrollToCard(CARD_ID_FIL, 0.3, list.CellSize().y / 2);
  co_await Pause(0.4);
  list.SetVertical(false);

  // When the deck couldn't be prepared, Fil may be in it already, or fit in without a swap.
  const auto hasFil = [builder] {
    return std::ranges::count(builder->getEditableDeck().CardIds, CARD_ID_FIL) > 0;
  };
  if (!hasFil()) {
    co_await AwaitTap(
        [builder] { return CardBelow(&builder->InventoryContentParent(), CARD_ID_FIL); },
        "OpenCardDetailsDeck");
    // Null until the details show their add button. Finding it also takes away the way to close
    // them, so the only step on is to add the card.
    const auto add = [this]() -> Component* {
      auto* details = View<CardDetailsLevel>(Search::Active);
      if (!details || !details->AddButton()->IsActiveInHierarchy()) return nullptr;
      details->ToggleClose(false);
      return &details->AddButton()->GetRect();
    };
    co_await AwaitTap(add, "CardDetailsLevelAdd");
    // Points at Ratababy if the swap screen has it, otherwise at the first card there, so that the
    // player isn't stuck. Null while the screen is opening.
    const auto leaver = [this] {
      auto* swap = Opened(View<DeckSwapCardScreen>(Search::Active));
      if (swap) swap->ToggleClose(false);
      Component* ratababy = CardBelow(swap, CARD_ID_RATABABY);
      return ratababy || !swap ? ratababy : swap->GetObject().Find<CardDataSubject>();
    };
    // Done when Fil is in the deck, whichever card was given up, and also if he went in without a
    // swap.
    co_await AwaitTap(leaver, hasFil);
    co_await Pause(0.8);  // Fil arrives in the deck
  }
  list.SetVertical(true);
  co_await AwaitTap([this] { return Registered("BattleTab"); }, "ClickedHomeTab");
}

// Returns a deck with Ratababy and without Fil, filled from `spare` or cut to the tutorial's
// length. If that length were 3, {Fil, A, B} would gain Ratababy and lose Fil, giving {A, B,
// Ratababy}. With too few spares the deck stays short.
std::vector<int32_t> TutorialDashboard::FitForLesson(std::vector<int32_t> cardIds,
                                                     std::span<const int32_t> spare) {
  const auto lacks = [&](int32_t id) { return std::ranges::count(cardIds, id) == 0; };
  if (lacks(CARD_ID_RATABABY)) cardIds.push_back(CARD_ID_RATABABY);
  std::erase(cardIds, CARD_ID_FIL);
  for (const int32_t id : spare) {
    // `lacks` looks at the growing deck, so an id can't be added twice.
    if (cardIds.size() < TUTORIAL_DECK_LENGTH && id != CARD_ID_FIL && lacks(id))
      cardIds.push_back(id);
  }
  while (cardIds.size() > TUTORIAL_DECK_LENGTH) {
    // Removes from the front but steps over Ratababy: the comparison gives 1 when it comes first
    // and 0 otherwise. {Ratababy, A, B, C} cut to 3 loses A.
    cardIds.erase(cardIds.begin() + (cardIds.front() == CARD_ID_RATABABY));
  }
  return cardIds;
}

void TutorialDashboard::PrepareDeck() {
  const auto& cards = *GetService<CardDatabaseService>();
  std::vector<int32_t> spare;
  for (const auto& [id, card] : cards.PlayerCards()) {
    // Superpowers are kept out of the spare cards, so they can't be used to fill an ordinary slot.
    if (card.Activated && cards.GetRecord(int32_t(id)).card_type != CardType::Superpower) {
      spare.push_back(int32_t(id));
    }
  }
  auto& decks = *GetService<DeckDatabaseService>();
  DeckModel deck = decks.SelectedDeck();
  // FitForLesson works on a copy, and the exchange returns the list as it was. If nothing has
  // changed no request is sent, and the wait in SwapFilIn is over at once.
  const std::vector<int32_t> before =
      std::exchange(deck.CardIds, FitForLesson(deck.CardIds, spare));
  if (deck.CardIds != before) decks.UpdateDeck(deck, true);
}

// The name, and the way out.

Task TutorialDashboard::NameEntryRoutine() {
  Publish("tutorial_dashboard2_nameEntry");
  co_await PrepareRoutine();
  // A player who already has a name, perhaps from before an interruption, isn't asked again.
  if (GetService<PlayerInfoService>()->LocalPlayerInfo().Anonymous) {
    co_await ShowZoraFullDialog(Words::DialogName);
    // Not awaited, so the form can come up while the screen darkens.
    ToggleFadeOn(DefaultFade);
    co_await _nameEntry->AskForName();
  }
  Next("JourneyRoutine");
}

Task TutorialDashboard::JourneyRoutine() {
  Publish("tutorial_dashboard_2_journey");
  co_await PrepareRoutine();
  const std::string name = GetService<PlayerInfoService>()->LocalPlayerInfo().NameAndHash.Name;
  co_await Introduce("JourneyMap", 0.35f, Words::SpecialSpeechExplore(name));
  Next("ByteZoneRoutine");
}

Task TutorialDashboard::ByteZoneRoutine() {
  Publish("tutorial_dashboard_2_byte_zone");
  co_await PrepareRoutine();
  co_await Introduce("PlayButton", 0.65f, Words::SpeechPlay);
  const std::string name = GetService<PlayerInfoService>()->LocalPlayerInfo().NameAndHash.Name;
  // Awaited, unlike the lines that go with AwaitTap: nothing else holds the lesson here until the
  // bubble is done.
  co_await Say(Words::SpeechHaveFun(name));
  Next("FinishRoutine");
}

Task TutorialDashboard::FinishRoutine() {
  Publish("tutorial_dashboard_2_complete");
  co_await PrepareRoutine();
  // The fade runs on while the server is told, and touches pass through it from now on, so the
  // player needn't wait for the answer to use the menu.
  ToggleFadeOff();
  FullscreenFade().SetBlocksTouches(false);
  co_await GetService<TutorialService>()->CompleteTutorial(TutorialSteps::Dashboard2);
  Publish(std::string(AnalyticsWrapper::TutorialFinishDashboard2));
  // The fade must be over before this object is destroyed, which in turn gives the swipes back.
  co_await Until([this] { return !FullscreenFade().IsEnabled(); });
  GetObject().Destroy();
}

// What the routines are made of.

Component* TutorialDashboard::Registered(std::string_view key) const {
  return GetService<GameObjectRegisterService>()->GetObject(key);
}

// The sparkle becomes a child of the element, behind its other children, and 1.3 times its size:
// 100 by 40 gives 130 by 52. The caller has to destroy it.
Object& TutorialDashboard::AddSparkle(Component& element) const {
  Object& sparkle = Instantiate(vfxBurst, element.GetObject());
  sparkle.SetSiblingIndex(0);
  sparkle.Get<Particles>()->area = element.GetRect().Size() * 1.3f;
  return sparkle;
}

// Keeps a highlight on whatever `find` returns until `isDone`. The target may be absent, vanish or
// be replaced by a rebuilt list; every change ends the inner wait and moves the highlight, and
// null shows none. It hides the speech bubble at the end, so callers start their line without
// awaiting it.
Task TutorialDashboard::AwaitTap(std::function<Component*()> find, std::function<bool()> isDone) {
  while (!isDone()) {
    const Ref<Component> target = find();
    Ref<Object> sparkle;
    if (target) {
      ShowHighlight(HighlightType::RectangleImage, target.Get());
      sparkle = AddSparkle(*target);
    }
    // `shown` is compared but not followed, so it does no harm if the target has been destroyed
    // meanwhile.
    co_await Until([&, shown = target.Get()] { return isDone() || find() != shown; });
    HideHighlights();
    // A sparkle hangs on its target and may have gone with it.
    if (sparkle) sparkle->Destroy();
  }
  HideSpeechBubble();
}

// Earlier checkpoints are dropped first, so that an old one can't pass for this tap. The string is
// taken by value because the condition refers to it for as long as the task runs.
Task TutorialDashboard::AwaitTap(std::function<Component*()> find, std::string checkpoint) {
  TutorialCheckpoints.clear();
  co_await AwaitTap(std::move(find), [&] { return TutorialCheckpoints.contains(checkpoint); });
}

// Praises a menu button without letting it be pressed: it is kept above a deeper dimming while the
// line is spoken, and afterwards everything is put back. A button that isn't registered is passed
// over together with its line.
Task TutorialDashboard::Introduce(std::string_view registered, float height,
                                  SpeechBubbleCommand line) {
  const Ref<Component> button = Registered(registered);
  if (!button) co_return;
  // Not switched off: it would turn grey while it is being praised.
  const Ref<GroupFade> touches = button->GetObject().GetOrAdd<GroupFade>();
  touches->SetBlocksTouches(false);
  co_await ToggleFadeOn(DefaultFade, {button});
  ShowHighlight(HighlightType::Rectangle, button.Get(), {.OverrideSort = false});
  MoveSpeechBubble(height);
  co_await Say(line);
  HideHighlights();
  Lower({button});
  // The button may have been destroyed during the speech.
  if (touches) touches->SetBlocksTouches(true);
  co_await ToggleFadeOn(SubtleFade);
}
