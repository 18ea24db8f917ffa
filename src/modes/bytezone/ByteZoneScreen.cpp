/*
 * Shows the machines as pages of a carousel and plays the clips of a pull. `ShowMachines` matches
 * the pages to the stock of the `ArcadeService`. A machine at work holds its page, which switches
 * the carousel off and so keeps `ShowMachines` away until `ReleasePage`. From
 * `SetEnergizedMachine` to `EnergizeStop`, `_energizedMachine` is the one that gets the clip's
 * calls. What the screen has shown is noted in the `AppState`, and `ByteZoneBreadcrumb` compares
 * the stock with that to set its alert.
 */
#include "modes/bytezone/ByteZoneScreen.h"

#include "core/GameEventDispatcher.h"
#include "core/ListenToAny.h"
#include "core/assets/AssetLoader.h"
#include "core/audio/AudioManagerService.h"
#include "core/state/AppState.h"
#include "core/state/StateKeys.h"
#include "data/cards/CardEvents.h"
#include "data/modes/ArcadeService.h"
#include "data/player/PlayerInfoService.h"
#include "engine/motion/Animator.h"
#include "engine/reflect/Register.h"
#include "engine/ui/controls/PageScrollView.h"
#include "modes/bytezone/BuyoutMachine.h"
#include "modes/bytezone/RandomMachines.h"
#include "modes/bytezone/VendingMachines.h"
#include "protocol/match/SpeechBubbleCommands.h"
#include "protocol/session/LoadingScreenCommands.h"
#include "shop/currency/RaisedCounters.h"
#include "ui/ways/Explain.h"

REGISTER_COMPONENT(ByteZoneScreen);
REGISTER_COMPONENT(ByteZoneBreadcrumb);

// The name completes a path: "Swipe" plays "Vending Machine/Vending Machine Swipe".
SoundInstance PlayMachineSound(const Component& player, std::string_view name) {
  return player.GetService<AudioManagerService>()->PlaySfxUI(
      fmt::format("Vending Machine/Vending Machine {}", name));
}

void ByteZoneScreen::Open() {
  if (_isOpening) return;
  GetService<AudioManagerService>()->PlaySfxUI("Vending Machine/Enter Vending Machine Screen");
  // First: animators forget what they are told while they are off.
  GetObject().SetActive(true);
  _screenAnim->Set("Open", true);
  ShowMachines();
  _machineCarousel->changed.Add(this, &ByteZoneScreen::OnScroll);
  // Zora's welcome comes before what there is to say about single machines.
  Explain(*this, "FtueOpenByteZone", false, [self = Ref(*this)] {
    // By the time this is called the screen may be gone or about to close.
    if (self && !self->_isClosing) self->Run(self->ExplainMachines());
  });

  Listen(&ByteZoneScreen::OnSpeechBubbleLine);
  Listen(&ByteZoneScreen::OnServiceError);
  Follow<ArcadeService>(*this, &ByteZoneScreen::ShowMachines);
}

// Looks only among pages of the same type, since ids can repeat between kinds. A known machine
// keeps its page; a new one gets a copy of the template, which the caller has to fill with `Show`.
// The order of the calls becomes the order of the pages.
template <class Machine, class Instance>
Machine& ByteZoneScreen::PageOf(const Instance& machine, const Template<Machine>& source,
                                std::vector<Object*>& pages) {
  Object& room = _machineCarousel->Content()->GetObject();
  const auto known = room.FindAll<Machine>();
  const auto found = std::ranges::find(known, machine.Id, &Machine::Id);
  Machine& page = found == known.end() ? Instantiate(source, room) : **found;
  pages.push_back(&page.GetObject());
  return page;
}

void ByteZoneScreen::ShowMachines() {
  // Whoever is at a machine sees it through.
  if (!_machineCarousel->IsEnabled()) return;
  const ArcadeService& arcade = *GetService<ArcadeService>();
  const ArcadeMachines& all = arcade.Machines();
  std::vector<Object*> pages;
  for (const auto& each : all.VendingMachines) {
    VendingMachine& machine = PageOf(each, _vendingMachineTemplate, pages);
    // `PageOf` has already added the page, so the first machine gets 1, not 0.
    machine.Show(each, int(pages.size()));
  }
  for (const auto& each : all.VisibleRandomMachines)
    PageOf(each, _visibleRandomMachineTemplate, pages).Show(each);
  for (const auto& each : all.SingleRandomMachines)
    PageOf(each, _singleRandomMachineTemplate, pages).Show(each);
  for (const auto& each : all.BuyoutMachines)
    PageOf(each, _buyoutMachineTemplate, pages).Show(each);
  for (const auto& each : all.ClassVendingMachines)
    PageOf(each, _classVendingMachineTemplate, pages).Show(each);

  for (Object* page : _machineCarousel->Content()->GetObject().Children()) {
    if (std::ranges::find(pages, page) == pages.end()) page->Discard();
  }
  _machineCarousel->SetPages(pages);
  // Noted here so that a later event for the page where the carousel now stands isn't taken for a
  // swipe.
  _heardPage = _machineCarousel->CurrentPage();

  // Stored before `ByteZoneOpened` goes out, because `ByteZoneBreadcrumb` reads both values when
  // it hears that; the other way round it would still judge by the old ones.
  AppState& state = *GetService<AppState>();
  state.SetStateVariable(StateKeys::kLastArcadeExpirationSeen,
                         arcade.GetLatestExpiration().ToText());
  state.SetStateVariable(StateKeys::kLastArcadeCountSeen, arcade.GetMachineCount());
  DispatchEvent(ByteZoneOpened{});
}

// Both explanations get their chance, as neither call depends on the other. Then the carousel goes
// to its last page, number 4 of 5 since they count from 0; `ShowMachines` puts the class machines
// there, after the buyout machines.
Task ByteZoneScreen::ExplainMachines() {
  const ArcadeMachines& all = GetService<ArcadeService>()->Machines();
  const bool explainsColumns =
      !all.BuyoutMachines.empty() && Explain(*this, "FtueOpenByteZoneBuyoutMachine");
  const bool explainsClasses =
      !all.ClassVendingMachines.empty() && Explain(*this, "FtueOpenByteZoneClassMachine");
  if (!explainsColumns && !explainsClasses) co_return;
  co_await Until([this] { return _isOpen; });
  _machineCarousel->GoToPage(_machineCarousel->PageCount() - 1);
}

void ByteZoneScreen::TransitionInFinished() {
  _isOpen = true;
  if (!_isClosing)
    GetObject().GetOrAdd<RaisedCounters>().Raise({Currency::Token, Currency::Premium});
}

void ByteZoneScreen::Close() {
  // Only the first call gets through. The screen folds up in the callback, and the loading screen
  // is told to hide after that.
  if (std::exchange(_isClosing, true)) return;
  for (BuyoutMachine* machine : GetObject().FindAll<BuyoutMachine>()) machine->DisableAllVFX();
  DispatchEvent(ShowLoadingScreenCommand{*this, LoadingStyle::Transition, [self = Ref(*this)] {
                                           if (!self) return;
                                           self->_screenAnim->Set("Open", false);
                                           self->DispatchEvent(HideLoadingScreenCommand{self});
                                         }});
}

void ByteZoneScreen::Destroyed() {
  FallSilent();
  // Its large pictures would stay as long as the menu does: those of its template, and those that
  // the machines have asked for.
  auto* loader = GetService<AssetLoader>();
  if (!loader) return;
  loader->ReleaseAnyContaining("Screens/ByteZoneScreen");
  loader->ReleaseAnyContaining("VM_");
}

// The background moves a third as far as the content is scrolled, with the sign turned: at
// position 0.5 and a width of 3000 it stands at -500.
void ByteZoneScreen::OnScroll(Vec2 position) {
  const float scrolled = position.x * _machineCarousel->Content()->Width();
  _background->SetAnchoredPosition({scrolled / -3, _background->AnchoredPosition().y});
}

void ByteZoneScreen::OnSelectionPageChangedEvent(int page) {
  // This also comes for the page where he stands, when that is first held, or filled anew.
  if (std::exchange(_heardPage, page) != page) PlayMachineSound(*this, "Swipe");
}

void ByteZoneScreen::OnClickInfo() {
  if (_machineCarousel->PageCount() == 0) return;
  // Works because `PageOf` collects the very objects that carry the machines.
  _machineCarousel->Page(_machineCarousel->CurrentPage()).Get<ArcadeMachine>()->OnClickInfo();
}

void ByteZoneScreen::OnSpeechBubbleLine(const SpeechBubbleLineCommand& line) {
  if (line.Name == "ByteZoneShowPage1") _machineCarousel->GoToPage(1);
}

// The background is set by hand for the final position before the carousel goes off. Switching it
// off is also the sign by which `ShowMachines` knows that a machine is at work.
void ByteZoneScreen::HoldPageOf(const ArcadeMachine& machine) {
  _machineCarousel->GoToPage(machine.GetObject().SiblingIndex());
  _machineCarousel->EndChange();
  OnScroll(_machineCarousel->NormalizedPosition());
  _machineCarousel->SetEnabled(false);
}

void ByteZoneScreen::RectChanged() {
  // While a machine works the carousel is switched off and hears nothing of it: another machine
  // would stand there.
  if (!_machineCarousel->IsEnabled()) _machineCarousel->RectChanged();
}

// The carousel must be on before `ShowMachines` runs, or that would return at once. If a page is
// held again within the frame that passes, it does return, and the next release catches up.
void ByteZoneScreen::ReleasePage() {
  _machineCarousel->SetEnabled(true);
  Run(ShowLateMachines());
}

Task ByteZoneScreen::ShowLateMachines() {
  co_await NextFrame();  // the machine that has just been released may have to go
  ShowMachines();
}

// `BuyoutMachine` calls this directly and starts its clip with a trigger, without "Energize" or
// the working sound.
void ByteZoneScreen::SetEnergizedMachine(ArcadeMachine& machine) {
  _energizedMachine = machine;
  _skipButton->SetActive(true);
}

void ByteZoneScreen::EnergizeStart(ArcadeMachine& machine, bool holdForGrandPrize, float speed) {
  SetEnergizedMachine(machine);
  _screenAnim->SetSpeed(speed);
  _screenAnim->Set("GrandPrize", holdForGrandPrize);
  _screenAnim->Set("Energize", true);
  _workingSound = PlayMachineSound(*this, "Working");
}

void ByteZoneScreen::FallSilent() {
  _workingSound.FadeOut();
}

// Also undoes a skip, which leaves the animator at ten times its speed. Once `_energizedMachine`
// is null, a late call from a clip reaches no machine.
void ByteZoneScreen::EnergizeStop() {
  FallSilent();
  _energizedMachine = nullptr;
  _screenAnim->SetSpeed(1);
  for (const char* clip : {"GrandPrize", "Energize", "BuyOutRandom"}) _screenAnim->Set(clip, false);
  _skipButton->SetActive(false);
}

// The clip isn't cut short but runs at speed 10: what takes 5 seconds at speed 1 takes half a
// second, and its calls still reach the machine.
void ByteZoneScreen::SkipEnergizeAnim() {
  _screenAnim->SetSpeed(10);
  if (_energizedMachine) _energizedMachine->SkipActivationSequence();
  DispatchEvent(SkipEnergizeAnimation{});
  _skipButton->SetActive(false);
}

void ByteZoneScreen::GrandPrizeReveal() {
  _screenAnim->Trigger("BackUp");
}

void ByteZoneScreen::DropPrize() {
  _screenAnim->Trigger("Drop");
}

void ByteZoneScreen::BuyOutRandom() {
  _screenAnim->Set("BuyOutRandom", true);
}

void ByteZoneScreen::BuyoutGrandPrize() {
  _screenAnim->Trigger("VM3Pent");
}

void ByteZoneScreen::HitPrize() {
  _screenAnim->Trigger("M3Hit");
}

void ByteZoneScreen::TriggerLockIn() {
  if (_energizedMachine) _energizedMachine->LockIn();
}

void ByteZoneScreen::TriggerPrizeAnticipation(int floor) {
  if (_energizedMachine) _energizedMachine->PrizeAnticipation(TrackLevelType(floor));
}

// The clip passes a number: 1 stands for the grand prize, any other value for an ordinary one.
void ByteZoneScreen::TriggerDropPrize(int grand) {
  if (_energizedMachine) _energizedMachine->DropPrize(grand == 1);
  if (grand == 1) PlayMachineSound(*this, "Penthouse Claim");
}

void ByteZoneScreen::TriggerBuyAllDrop() {
  if (_energizedMachine) _energizedMachine->BuyAllDrop();
}

void ByteZoneScreen::TriggerRevealPrize(int grand) {
  if (_energizedMachine) _energizedMachine->RevealPrize(grand == 1);
}

void ByteZoneScreen::PlayCameraWhooshSFX() {
  PlayMachineSound(*this, "Camera Whoosh");
}

void ByteZoneBreadcrumb::Enabled() {
  ListenToAny<ByteZoneOpened, FeatureUnlocksUpdated, VendingMachinesReceived>(
      *this, &ByteZoneBreadcrumb::Evaluate);
}

// If nothing is noted, or the date can't be read, the defaults are 0 machines and the earliest
// date. With 4 seen, a fifth machine raises the alert, and so does a swap that leaves 4 but brings
// a later expiration. A machine that merely goes away doesn't. While the feature is locked the
// alert stays off.
void ByteZoneBreadcrumb::Evaluate() {
  const AppState& state = *GetService<AppState>();
  const DateTime seenUntil =
      DateTime::Parse(state.GetStateVariable(StateKeys::kLastArcadeExpirationSeen, ""))
          .value_or(DateTime::Min());
  const int seenCount = state.GetStateVariable(StateKeys::kLastArcadeCountSeen, 0);
  const ArcadeService& arcade = *GetService<ArcadeService>();
  const bool hasNew =
      arcade.GetMachineCount() > seenCount || arcade.GetLatestExpiration() > seenUntil;
  _alert->SetActive(hasNew && GetService<PlayerInfoService>()->IsFeatureUnlocked("ByteZone"));
}
