/*
 * Decides whether a hint is due and shows it, as a picture pop-up when its record has slides and
 * as a speech bubble when it has none. ShowFtue filters through WhatToShow, then either queues a
 * pop-up or starts an Explain task that waits for the one before it. CurrentSpeechBubbleKey ties a
 * running Speak to its bubble: whoever clears it ends the wait. A shown hint is remembered in
 * AppState under its own key.
 */
#include "tutorial/FtueService.h"

#include "core/ShowPopup.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "data/player/TutorialService.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "match/hud/speech/SpeechBubble.h"
#include "net/presence/Place.h"
#include "net/presence/PresenceManager.h"
#include "tutorial/EFTUEBubblesScript.h"
#include "tutorial/FtueSlideshowPayload.h"
#include "ui/kit/LocalizationUtilities.h"
#include "ui/popups/PopUpScreen.h"

REGISTER_DATABASE_SERVICE(FtueService);

void FtueService::Initialize() {
  Listen(&FtueService::OnRecords);
}

// Without records a waiting explanation finds nothing to show, and the cleared key ends one that
// is being spoken.
void FtueService::Unload() {
  _records.reset();
  OnFtueSpeechBubbleFinish();
  DatabaseService::Unload();
}

void FtueService::OnRecords(const GetFtueRecordsResponse& response) {
  // The map is created before the result is looked at, so a failed answer leaves it empty but
  // present, and IsLoaded becomes true all the same.
  auto& records = _records.emplace();
  if (response.Result.Result == OperationResultType::OperationResultSuccess) {
    for (const FtueRecord& record : response.Records) records[record.ID] = record;
  } else {
    LogError("OnGetFtueRecordsResponse error {}", response.Result.Error);
  }
  // Without hints the game goes on.
  ExecuteLoad();
}

bool FtueService::ShowFtue(const std::string& key, bool forceShow, std::function<void()> onFinish,
                           const Component* about) {
  const FtueRecord* record = WhatToShow(key, forceShow);
  if (!record) {
    // A caller that waits for `onFinish` gets it even when there is nothing to show.
    if (onFinish) onFinish();
    return false;
  }
  if (record->Slides.empty()) {
    // Each explanation receives the handle of the previous one and takes its place as the last,
    // which makes a queue of them.
    _lastExplanation =
        Run(Explain({key, forceShow, std::move(onFinish), about ? about : this}, _lastExplanation));
  } else {
    // A picture counts as shown once it is queued; a bubble not until it has appeared, in Speak.
    MarkShown(key);
    ShowPicture(*record, std::move(onFinish));
  }
  return true;
}

const FtueRecord* FtueService::WhatToShow(const std::string& key, bool forceShow) const {
  // `forceShow` skips this test alone: a record, and slides or words, are needed in any case.
  if (!forceShow && !GetService<TutorialService>()->ShouldShowTutorial(key)) return nullptr;
  if (!_records || !_records->contains(key)) {
    LogWarning("ShowFtue no record found for {}", key);
    return nullptr;
  }
  const FtueRecord& record = _records->at(key);
  if (record.Slides.empty() && !EFTUEBubblesScript::Find(key)) {
    LogWarning("EFTUE speech bubble data wasn't found for ID: {}", key);
    return nullptr;
  }
  return &record;
}

void FtueService::MarkShown(const std::string& key) {
  GetService<AppState>()->SetStateVariable(key, true);
}

void FtueService::ShowPicture(const FtueRecord& record, std::function<void()> onFinish) {
  if (record.Slides.size() > 1)
    return FtueSlideshowPayload::Open(*this, record, std::move(onFinish));
  auto popup = std::make_shared<Popup>();
  popup->Title = record.Title;
  PopupData& data = popup->Data;
  data.IsHint = true;
  data.CloseButton = true;
  data.ColorScheme = PopupData::ColorSchemeOptions::Default;
  data.CloseAction = WhenGone(std::move(onFinish));
  popup->PayloadPrefabKey = "PopUpPayload/PopUpImagePayload";
  popup->AssetKey = record.Slides[0].AssetKey;
  data.BodyText = Texts::Get(LocalizationUtilities::GetFtueTextLocKey(record, -1));
  data.ButtonTexts = {"Got it!"};
  ShowPopup(*this, std::move(popup));
}

Task FtueService::Explain(SpeechBubbleRequest speech, TaskHandle before) {
  // What it is about may be opening just now, behind the sun or within this frame.
  co_await EndOfFrame();
  co_await Until([this] { return !GetService<PresenceManager>()->IsTransitioning(); });
  // The place is noted before the wait for earlier hints, so a player who moves on during that
  // wait is no longer in sight of this one.
  const auto isInSight = [place = Place(*this), about = speech.about] {
    return place.IsHere() && about && about->GetObject().IsActiveInHierarchy() &&
           !ScreenManager::IsLeaving(about->GetObject());
  };
  co_await before;
  // It may have been shown while it was waiting.
  if (isInSight() && WhatToShow(speech.key, speech.forceShow)) {
    co_await Speak(speech.key, isInSight);
  }
  // Reached for a hint that was passed over as well, so the caller isn't left waiting.
  if (speech.onFinish) speech.onFinish();
}

Task FtueService::Speak(std::string key, std::function<bool()> isInSight) {
  constexpr Seconds kBetweenLooks = 0.1;
  // The key is also the sign that she is speaking: finishing, failing and unloading all clear it,
  // and the loop below ends.
  CurrentSpeechBubbleKey = key;
  // May run after the loop has given up. Then the key differs, the bubble is left alone and the
  // hint stays unmarked, to be told another time.
  const auto begin = [this, key](SpeechBubbleShapeless& bubble) {
    if (CurrentSpeechBubbleKey != key) return;  // it was long in coming, and he has left
    bubble.GetObject().SetActive(true);
    bubble.OnSpeechBubbleCommand(*EFTUEBubblesScript::Find(key));
    bubble.SetDestroySelf(true);
    bubble.SetOnFinish([this] { OnFtueSpeechBubbleFinish(); });
    MarkShown(key);
  };
  auto& screens = *GetService<ScreenManager>();
  screens.Get<SpeechBubbleShapeless>(begin, {.OnFailed = [this] { OnFtueSpeechBubbleFinish(); }});
  while (!CurrentSpeechBubbleKey.empty() && isInSight()) co_await Pause(kBetweenLooks);
  // Cleared before the bubble is sent away, so that one still on its way is turned down by
  // `begin`.
  OnFtueSpeechBubbleFinish();
  screens.TryGet<SpeechBubbleShapeless>(&SpeechBubbleShapeless::Leave);
}
