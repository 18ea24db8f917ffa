/*
 * Plays speeches in a bubble, line by line. Each command stops the speech before it and runs Play
 * as a task, which shows a line, waits in AwaitTap where the line asks for it, and finally hides
 * the bubble if the command says so. Taps come from a button if there is one, and otherwise from
 * touches anywhere, which are then sifted for those meant for something else. _active marks a
 * speech that hasn't been hidden, and keeps a bubble from destroying itself when another has
 * begun. The shapeless variant also hands drags and scrolling on to what lies beneath it.
 */
#include "match/hud/speech/SpeechBubble.h"

#include "cards/card/CardDataSubject.h"
#include "cards/card/TooltipAnchor.h"
#include "core/GameEventDispatcher.h"
#include "core/audio/AudioManagerService.h"
#include "engine/reflect/Register.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Text.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/touch/Pointers.h"
#include "match/hud/HudTooltip.h"
#include "ui/binding/DataSubject.h"
#include "ui/binding/ValueElements.h"
#include "ui/kit/shapes/CanvasShapeGroup.h"

REGISTER_COMPONENT(SpeechBubble);
REGISTER_COMPONENT(SpeechBubbleShapeless);

namespace {
constexpr Seconds kFadeOut = 0.2;
}

void SpeechBubbleBase::Created() {
  _mainGroup->SetAlpha(0);
  _mainGroup->SetBlocksTouches(false);
  // Flat, so that the first Show unfolds it upright.
  _mainGroup->GetRect().SetScale({1, 0, 1});
}

void SpeechBubbleBase::Enabled() {
  HideTapIcon();
  Listen(&SpeechBubbleBase::OnSpeechBubbleCommand);
  if (!_buttonProxy) Pointers::Of(GetWorld()).tapped.Add(this, &SpeechBubbleBase::OnTouch);
}

void SpeechBubbleBase::OnSpeechBubbleCommand(const SpeechBubbleCommand& command) {
  // Also ends a speech that is still waiting for its tap.
  StopTasks();
  Run(Play(command));
}

// Takes the command by value: the task goes on after the caller's reference has ended, and its
// loop keeps pointing into the lines.
Task SpeechBubbleBase::Play(SpeechBubbleCommand command) {
  auto& audio = *GetService<AudioManagerService>();
  audio.PlaySfxUI("Dialogue Bubble Appear");
  _hideAnim.Stop();
  DispatchEvent(HudTooltip::Covered{});
  _active = command;
  Begin(command);
  if (_characterNameHolder && _characterName) {
    _characterNameHolder->SetActive(!command.CharacterName.empty());
    _characterName->SetText(command.CharacterName);
  }
  for (const SpeechLine& line : command.Lines) {
    ShowLine(line, command);
    // A line that awaits nothing gives way to the next one at once.
    if (!line.AwaitInput) continue;
    // The arrow starts to bob only when the line has fully appeared.
    ShowTapIcon(_showAnim.Length());
    co_await _showAnim;
    // A tap that came too early for the line may have hit what explains itself.
    DispatchEvent(HudTooltip::Covered{});
    co_await AwaitTap();
    audio.PlaySfxUI("Generic Tap");
    // Compares addresses, so an equal text earlier on isn't mistaken for the last line. The last
    // one isn't faded here, since the bubble may stay or fade as a whole.
    if (&line == &command.Lines.back()) break;
    _textFade = FadeTo(*_text, 0, kFadeOut).Unscaled();
    co_await _textFade;
  }
  HideTapIcon();
  if (!command.AutoHide) co_return;
  // Only when it completes: a speech that cuts it short keeps the bubble.
  co_await Hide().OnComplete(&SpeechBubbleBase::OnHidden);
}

void SpeechBubbleBase::ShowLine(const SpeechLine& line, const SpeechBubbleCommand& command) {
  if (!line.AudioKey.empty()) GetService<AudioManagerService>()->Play(line.AudioKey);
  Show(line.Text, command.ScalePop, command.Localize);
  // A negative position leaves the bubble where it is.
  if (line.yAnchorPosition >= 0) {
    const Vec2 anchor{0.5f, line.yAnchorPosition};
    _mainGroup->GetRect().SetAnchors(anchor, anchor);
  }
  if (line.OnAppear) line.OnAppear();
  if (!line.onAppearDispatchCommand.empty()) {
    DispatchEvent(SpeechBubbleLineCommand{.Name = line.onAppearDispatchCommand});
  }
}

Task SpeechBubbleBase::AwaitTap() {
  if (_buttonProxy) {
    if (_blockRaycasts) _mainGroup->SetBlocksTouches(true);
    // Each awaited line comes through here, and without this the handlers would pile up.
    _buttonProxy->clicked.Remove(*this);
    // The position is of no interest here, as a click on the button needs no further check.
    _buttonProxy->clicked.Add(this, [this] { _tappedAt.emplace(); });
  }
  // If the topmost object at the tapped spot now lies in a higher layer, the tap has opened
  // something and doesn't count as an answer.
  const auto hasOpenedSomething = [this] {
    const auto beneath = Pointers::Of(GetWorld()).ObjectsAt(GetWorld(), *_tappedAt);
    return !beneath.empty() && IsBehind(beneath.front());
  };
  do {
    // Forgets taps made before the wait began.
    _tappedAt.reset();
    co_await Until([this] { return _tappedAt.has_value(); });
    // Gives whatever the tap opens a frame to appear before the check looks for it.
    co_await NextFrame();
  } while (!_buttonProxy && hasOpenedSomething());
}

/// A player who closes a pop-up or reads a card doesn't answer the speaker.
void SpeechBubbleBase::OnTouch(const PointerEvent& touch) {
  const Object* over = touch.over.Get();
  const auto* card = over ? over->FindAbove<CardDataSubject>() : nullptr;
  // A tap on a card whose TooltipAnchor is enabled is ignored as well.
  const auto* large = card ? card->GetObject().Find<TooltipAnchor>() : nullptr;
  if (!IsBehind(over) && !(large && large->IsEnabled())) _tappedAt = touch.position;
}

// True only for a strictly higher layer; with no object or no root it is false.
bool SpeechBubbleBase::IsBehind(const Object* other) const {
  const UiRoot* root = other ? UiRoot::Of(*other) : nullptr;
  const UiRoot* own = UiRoot::Of(GetObject());
  return root && own && SortingLayers::Place(root->Layer()) > SortingLayers::Place(own->Layer());
}

void SpeechBubbleBase::OnHidden() {
  Finish();
  // Finish runs first and may start another speech, which sets _active again and so saves the
  // bubble.
  if (DestroySelf && !_active) GetObject().Destroy();
}

Sequence SpeechBubbleBase::Show(const std::string& text, bool scalePop, bool localize) {
  IsVisible = true;
  // All three would otherwise go on changing the same scale and opacity as the new animation.
  _hideAnim.Stop();
  _showAnim.Stop();
  _textFade.Stop();
  if (localize && _subject) {
    _subject->Set(StringDataElement(text), "Body");
  } else {
    _text->SetText(text);
  }
  const Seconds length = scalePop ? 2 : 0.33;
  _showAnim =
      Sequence(this)
          .Append(ScaleTo(*_mainGroup, 1, length).Ease(scalePop ? Ease::OutElastic : Ease::OutBack))
          .Join(FadeTo(*_mainGroup, 1, length))
          .Join(FadeTo(*_text, 1, length))
          .Unscaled();
  return _showAnim;
}

Sequence SpeechBubbleBase::Hide() {
  IsVisible = false;
  _active.reset();
  _showAnim.Stop();
  // A second call joins the hiding under way instead of starting it over.
  if (_hideAnim.Running()) return _hideAnim;
  _hideAnim = Sequence(this)
                  .Append(ScaleTo(*_mainGroup, Vec2{1, 0}, kFadeOut).Ease(Ease::InOutQuad))
                  .Join(FadeTo(*_mainGroup, 0, kFadeOut).Ease(Ease::InOutQuad))
                  .Join(FadeTo(*_text, 0, kFadeOut))
                  .Call([this] { _mainGroup->SetBlocksTouches(false); })
                  .Unscaled();
  return _hideAnim;
}

Sequence SpeechBubbleBase::Silence() {
  StopTasks();
  HideTapIcon();
  return Hide();
}

void SpeechBubbleBase::ShowTapIcon(Seconds delay) {
  if (!_arrowGroup) return;
  // Puts the arrow back to its resting place, so that the bobbing doesn't start from wherever it
  // last stopped.
  HideTapIcon();
  LightArrow(*_arrowGroup, true);
  _arrowBob = MoveTo(*_arrowGroup, {0, 5}, 1.66)
                  .Ease(Ease::InOutQuad)
                  .Delay(delay)
                  .Loops(Forever, Loop::Yoyo)
                  .Unscaled();
}

void SpeechBubbleBase::HideTapIcon() {
  if (!_arrowGroup) return;
  _arrowBob.Stop();
  _arrowGroup->GetRect().SetAnchoredPosition({});
  LightArrow(*_arrowGroup, false);
}

void SpeechBubble::LightArrow(GroupFade& arrow, bool invites) {
  // Here the arrow changes its colour; the shapeless variant changes its opacity instead.
  arrow.GetObject().GetOrAdd<CanvasShapeGroup>().SetTint(invites ? _colorArrow : _colorIdleArrow);
}

// Passes over the bubble's own objects, which would otherwise catch the touch themselves.
Object* SpeechBubbleShapeless::Beneath(Vec2 pixel) const {
  for (Object* object : Pointers::Of(GetWorld()).ObjectsAt(GetWorld(), pixel)) {
    if (!object->IsBelow(GetObject())) return object;
  }
  return nullptr;
}

void SpeechBubbleShapeless::OnBeginDrag(PointerEvent& event) {
  // Looks where the finger went down, as it may have moved off the list before the drag was
  // recognised.
  event.dragged = FindHandler<DragHandler>(Beneath(event.pressPosition));
  if (event.dragged) Send(*event.dragged, &DragHandler::OnBeginDrag, event);
}

void SpeechBubbleShapeless::OnScroll(PointerEvent& event) {
  Object* list = FindHandler<WheelHandler>(Beneath(event.position));
  if (list) Send(*list, &WheelHandler::OnScroll, event);
}

void SpeechBubbleShapeless::Leave() {
  // Destroyed only once the fade is over, or the bubble would vanish abruptly.
  Silence().OnComplete(this, [this] { GetObject().Destroy(); });
}

void SpeechBubbleShapeless::Begin(const SpeechBubbleCommand& command) {
  if (_fade) _fade->SetColor({0, 0, 0, command.DarkenOpacity});
}

void SpeechBubbleShapeless::Finish() {
  // A copy: it may set the next one.
  if (const auto onFinish = _onFinish) onFinish();
}

void SpeechBubbleShapeless::LightArrow(GroupFade& arrow, bool invites) {
  arrow.SetAlpha(invites ? 1 : 0);
}
