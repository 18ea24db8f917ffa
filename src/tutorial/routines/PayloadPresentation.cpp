// The payload's other half: how it talks to the player, and what it lets him see.

#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "engine/Log.h"
#include "engine/scene/World.h"
#include "engine/ui/GroupFade.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/touch/TouchReceiver.h"
#include "match/hud/speech/SpeechBubble.h"
#include "protocol/menu/Articles.h"
#include "tutorial/CharacterDialogScreen.h"
#include "tutorial/routines/PayloadBase.h"
#include "tutorial/routines/TutorialMarkers.h"

namespace {
// Shared by the dimming and the bubble's move, so that both take equally long when a step starts
// them together.
constexpr Seconds kStepTime = 0.2;
constexpr std::string_view kRaisedLayer = "Tutorial";
constexpr int kRaisedOrder = 2;

/// Stands on what has been raised, and knows how that was sorted before.
class SortingBefore : public Component {
 public:
  // The three settings of a UiRoot that a raise overwrites, kept together so that they are put
  // back together.
  struct Sorting {
    bool overrides;
    std::string layer;
    int order;
  };
  std::optional<Sorting> sorting;  ///< none: it is down again
};
}  // namespace

// Speech.

TaskHandle PayloadBase::Say(Speaker& speaker, const SpeechBubbleCommand& command) {
  // The old line is stopped even when there is no bubble to play the new one. The caller then gets
  // an empty handle.
  speaker.speech.Stop();
  if (!speaker.bubble) return {};
  return speaker.speech = Run(speaker.bubble->Play(command));
}

void PayloadBase::Silence(Speaker& speaker) {
  // Speech goes first: a line still running could otherwise go on working with the bubble after it
  // is hidden.
  speaker.speech.Stop();
  if (speaker.bubble) speaker.bubble->Hide();
}

// Changes the height only. A holder anchored from x 0.1 to 0.9 and given 0.25 ends at (0.1, 0.25)
// to (0.9, 0.25): its width stays, and both vertical anchors fall together.
void PayloadBase::MoveSpeechBubble(float yAnchorPercent, bool inInstantaneous) {
  if (!_speechBubble) return;
  const Rect& holder = _speechBubble->GetObject().Parent()->GetRect();
  MoveSpeechBubble({holder.AnchorMin().x, yAnchorPercent}, {holder.AnchorMax().x, yAnchorPercent},
                   inInstantaneous);
}

void PayloadBase::MoveSpeechBubble(Vec2 anchor, bool inInstantaneous) {
  if (_speechBubble) MoveSpeechBubble(anchor, anchor, inInstantaneous);
}

// Both other overloads end here, and they have checked that the bubble exists. This one
// dereferences it unchecked.
void PayloadBase::MoveSpeechBubble(Vec2 min, Vec2 max, bool instantaneous) {
  Rect& holder = _speechBubble->GetObject().Parent()->GetRect();
  // An earlier move would otherwise go on pulling at the same anchors, even after an instantaneous
  // one has set them.
  StopTweens(holder);
  if (instantaneous) {
    holder.SetAnchors(min, max);
  } else {
    AnchorsTo(holder, min, max, kStepTime).Unscaled();
  }
  // Stored at once, while the holder may still be on its way: readers get where the bubble is
  // going, not where it is.
  GetService<AppState>()->SetStateVariable(kLastSpeechBubblePosition, min.y);
}

// The lines come by value, since a coroutine may run on after its caller's own list is gone.
Task PayloadBase::ShowZoraFullDialog(std::vector<DialogLine> lines) {
  const auto log = [name = GetObject().Name()](std::string_view what) {
    LogInfo("[TUTORIAL] {} {}", name, what);
  };
  log("Requesting Zora fullscreen dialog");
  Dialog dialog;
  dialog.Category = "DIALOG";
  dialog.Data.Lines = std::move(lines);
  // The callback may capture by reference: the dialog and the log live in this coroutine's frame,
  // which is kept for as long as it awaits Show.
  co_await GetService<ScreenManager>()->Show<CharacterDialogScreen>([&](auto& screen) {
    log("Zora CharacterDialogScreen completed loading");
    screen.GetObject().SetSiblingIndex(-1);
    screen.GetObject().SetActive(true);
    // Called directly, because Raise knows only the one fixed layer and order. Sorting and data
    // are both in place before the screen opens.
    ToggleOverrideSort(&screen, true, "TutorialSpeechBubble", 0);
    screen.NetworkInjectData(dialog, "ftue", {});
    log("Zora CharacterDialogScreen completed network inject");
    screen.Open();
    log("Zora CharacterDialogScreen open");
  });
}

// Dimming.

TaskHandle PayloadBase::ToggleFadeOn(float inFade, Elements inTargets) {
  // Starts the fade and returns at once. A script that has to wait for the dimming awaits the
  // handle.
  return Run(FadeOn(inFade, std::move(inTargets)));
}

TaskHandle PayloadBase::ToggleFadeOff(Elements inTargets) {
  return Run(FadeOff(std::move(inTargets)));
}

Task PayloadBase::FadeOn(float fade, Elements targets) {
  // The targets are lifted before the image begins to darken. FadeOff keeps the mirrored order and
  // lowers them only after its fade, so that they don't sink under an image that is still dark.
  Raise(targets);
  // First: a fade-out switches the image off when it is stopped.
  _fading.Stop();
  _imageFullscreenFade->SetEnabled(true);
  _fading = FadeTo(*_imageFullscreenFade, fade, kStepTime).Unscaled();
  co_await _fading;
}

Task PayloadBase::FadeOff(Elements targets) {
  _fading.Stop();
  // The switching off hangs on the tween's end, not on the lines after the await, so it also
  // happens when another fade stops this one.
  _fading = FadeTo(*_imageFullscreenFade, 0, kStepTime).Unscaled().OnEnd(this, [this] {
    _imageFullscreenFade->SetEnabled(false);
  });
  co_await _fading;
  Lower(targets);
  HideHighlights();
}

// A root that was added stays, idle: one that is destroyed would be there until the frame's end,
// and go just after the next step has raised it again.
void PayloadBase::ToggleOverrideSort(Component* target, bool inState,
                                     std::string_view inSortingLayer, int inSortingOrder) {
  if (!target) return;
  Object& object = target->GetObject();
  // Lowering what was never raised must not leave new components on it.
  if (!inState && !object.Get<SortingBefore>()) return;
  auto& before = object.GetOrAdd<SortingBefore>().sorting;
  UiRoot& root = object.GetOrAdd<UiRoot>();
  object.GetOrAdd<TouchReceiver>();
  const auto sort = [&root](const SortingBefore::Sorting& sorting) {
    root.SetOverrideSorting(sorting.overrides);
    root.SetLayer(sorting.layer);
    root.SetOrder(sorting.order);
  };
  if (inState) {
    // Only the first raise records. Take an element with order 5 that is raised to 2 and then to
    // 0: the record still says 5, and one lowering brings that back. Raises aren't counted, so a
    // single lowering undoes them all, whoever asked for them.
    if (!before) before = {root.OverridesSorting(), root.Layer(), root.Order()};
    sort({true, std::string(inSortingLayer), inSortingOrder});
  } else if (before) {
    // Takes the record out as it restores it. A second lowering finds none and does nothing, and
    // the next raise records afresh.
    sort(*std::exchange(before, {}));
  }
}

void PayloadBase::Raise(const Elements& elements) {
  for (const auto& each : elements)
    ToggleOverrideSort(each.Get(), true, kRaisedLayer, kRaisedOrder);
}

void PayloadBase::Lower(const Elements& elements) {
  for (const auto& each : elements) ToggleOverrideSort(each.Get(), false, {}, 0);
}

// Eases towards the target, a share of the remaining way each frame. The marked elements are
// looked up once, so one that appears during the fade isn't touched.
Task PayloadBase::TransitionGameAlpha(float startValue, float targetValue) {
  constexpr float kEagerness = 5;
  constexpr float kNearEnough = 0.01f;
  const Elements marked = All<TutorialFadeElement>(&GetObject().Root());
  if (marked.empty()) co_return;
  for (float alpha = startValue;; co_await NextFrame()) {
    // A frame of 0.05 s covers a quarter of what is left: from 0 to 1 the alpha goes 0.25, 0.4375
    // and so on. The clamp keeps a frame longer than 0.2 s from overshooting. The first step is
    // taken before any wait, so the start value itself isn't shown.
    alpha = std::lerp(alpha, targetValue,
                      std::clamp(float(GetWorld().Time().delta) * kEagerness, 0.f, 1.f));
    // Such easing only creeps up on its target. Within 0.01 it counts as there, and the exact
    // value is set.
    const bool isThere = std::abs(alpha - targetValue) < kNearEnough;
    for (const auto& each : marked) {
      // Checked anew each frame, as an element may go while the fade waits.
      if (each) each->GetObject().GetOrAdd<GroupFade>().SetAlpha(isThere ? targetValue : alpha);
    }
    if (isThere) co_return;
  }
}

// Highlights.

void PayloadBase::ShowHighlight(HighlightType inHighlightType, Component* inTarget,
                                HighlightParams inParams) {
  if (!inTarget) return LogWarning("Null target passed to ShowHighlight");
  const Ref<HighlighterRectangle> example = inHighlightType == HighlightType::RectangleImage
                                                ? _templateHighlighterRectangleImage
                                                : _templateHighlighterRectangle;
  // The plain one can't be missing.
  if (!example) return LogError("Template is unset for type RectangleImage");
  // Even a copy of the image template goes beside the plain template, unless the target is to be
  // its parent.
  Object& parent = inParams.ParentIsTarget ? inTarget->GetObject()
                                           : *_templateHighlighterRectangle->GetObject().Parent();
  HighlighterRectangle& highlight = Spawn(*example, parent);
  highlight.Initialize(inTarget->GetRect(), inParams);
  if (inParams.OverrideSort) Raise({inTarget});
  // The target is remembered only if it was raised here, so that hiding the highlight doesn't
  // lower one that was left alone.
  _activeHighlights.push_back({highlight, inParams.OverrideSort ? inTarget : nullptr});
}

// A bare position has no component to raise or to be the parent. The type is ignored: it is the
// plain template that gets copied.
void PayloadBase::ShowHighlight(HighlightType, Vec3 inPosition, HighlightParams inParams) {
  HighlighterRectangle& example = *_templateHighlighterRectangle;
  HighlighterRectangle& highlight = Spawn(example, *example.GetObject().Parent());
  highlight.Initialize(inPosition, inParams);
  _activeHighlights.push_back({highlight, nullptr});
}

void PayloadBase::HideHighlights() {
  // The list is emptied before the loop, so a highlight can't be recycled twice.
  for (const auto& [highlight, target] : std::exchange(_activeHighlights, {})) {
    RecycleWidget(highlight.Get());
    // A null target is fine: ToggleOverrideSort returns on it.
    Lower({target});
  }
}

void PayloadBase::ForciblyDeactivate(bool inDeactivate, const Elements& inComponent) {
  for (const auto& element : inComponent) {
    if (!element) continue;
    // Without the flag the object stays active and is only made invisible and deaf to touches, so
    // its components can go on working.
    if (inDeactivate) element->GetObject().SetActive(false);
    auto& group = element->GetObject().GetOrAdd<GroupFade>();
    group.SetAlpha(0);
    group.SetInteractable(false);
    group.SetBlocksTouches(false);
  }
}
