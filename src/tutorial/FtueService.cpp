#include "tutorial/FtueService.h"

#include "core/ShowPopup.h"
#include "core/scenes/ScreenManager.h"
#include "core/state/AppState.h"
#include "data/player/TutorialService.h"
#include "engine/Log.h"
#include "engine/device/Texts.h"
#include "match/hud/speech/SpeechBubble.h"
#include "tutorial/EFTUEBubblesScript.h"
#include "tutorial/FtueSlideshowPayload.h"
#include "ui/kit/LocalizationUtilities.h"
#include "ui/popups/PopUpScreen.h"

REGISTER_DATABASE_SERVICE(FtueService);

void FtueService::Initialize() {
  Listen(&FtueService::OnRecords);
}

void FtueService::Unload() {
  _records.reset();
  Hush();
  DatabaseService::Unload();
}

void FtueService::OnRecords(const GetFtueRecordsResponse& response) {
  auto& records = _records.emplace();
  if (response.Result.Result == OperationResultType::OperationResultSuccess) {
    for (const FtueRecord& record : response.Records) records[record.ID] = record;
  } else {
    LogError("OnGetFtueRecordsResponse error {}", response.Result.Error);
  }
  // Without hints the game goes on.
  ExecuteLoad();
}

bool FtueService::ShowFtue(const std::string& key, bool forceShow, std::function<void()> onFinish) {
  const FtueRecord* record = WhatToShow(key, forceShow);
  if (!record) {
    if (onFinish) onFinish();
    return false;
  }
  if (!record->Slides.empty()) {
    MarkShown(key);
    _pictures.push_back({*record, std::move(onFinish)});
    ShowPictures();
    return true;
  }
  SpeechBubbleQueue.push_back({key, forceShow, std::move(onFinish)});
  if (SpeechBubbleQueue.size() == 1) Say();
  return !SpeechBubbleQueue.empty();
}

const FtueRecord* FtueService::WhatToShow(const std::string& key, bool forceShow) const {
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

void FtueService::MarkShown(const std::string& key, bool shown) {
  GetService<AppState>()->SetStateVariable(key, shown);
}

void FtueService::ShowPictures() {
  if (!SpeechBubbleQueue.empty()) return;
  for (const PictureRequest& request : std::exchange(_pictures, {})) {
    if (IsLoaded()) {
      ShowPicture(request.record, request.onFinish);
    } else if (request.onFinish) {
      request.onFinish();  // he has logged out meanwhile
    }
  }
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

std::string FtueService::CurrentSpeechBubbleKey() const {
  return SpeechBubbleQueue.empty() ? "" : SpeechBubbleQueue.front().key;
}

void FtueService::Say() {
  const auto goOn = [this] {
    LogError("{} isn't shown: there is no speech bubble", CurrentSpeechBubbleKey());
    Hush();
  };
  GetService<ScreenManager>()->Get<SpeechBubbleShapeless>(
      [this](SpeechBubbleShapeless& bubble) { Speak(bubble); }, {.OnFailed = goOn});
}

void FtueService::Speak(SpeechBubbleShapeless& bubble) {
  const bool isNew = _speechBubble != &bubble;
  _speechBubble = bubble;
  // The player may have logged out while it was loaded.
  if (SpeechBubbleQueue.empty()) return Hush();
  const std::string key = CurrentSpeechBubbleKey();
  bubble.GetObject().SetActive(true);
  bubble.OnSpeechBubbleCommand(*EFTUEBubblesScript::Find(key));
  bubble.SetOnFinish([this] { OnFtueSpeechBubbleFinish(); });
  bubble.SetOnLeft([this] { OnLeft(); });
  MarkShown(key);
  if (isNew) _awaitingEnd = Run(AwaitBubblesEnd());
}

void FtueService::OnFtueSpeechBubbleFinish() {
  if (!_speechBubble) return;  // it goes itself, with all that it had to say
  auto& queue = SpeechBubbleQueue;
  // What comes next may have been shown while it was waiting.
  const auto next = std::find_if(queue.begin() + 1, queue.end(), [this](const auto& request) {
    return WhatToShow(request.key, request.forceShow) != nullptr;
  });
  if (next == queue.end()) return Hush();
  const std::vector<SpeechBubbleRequest> finished(queue.begin(), next);
  queue.erase(queue.begin(), next);
  Say();
  for (const SpeechBubbleRequest& request : finished) {
    if (request.onFinish) request.onFinish();
  }
}

void FtueService::OnLeft() {
  if (const Ref<SpeechBubbleShapeless> bubble = std::exchange(_speechBubble, nullptr)) {
    bubble->Leave();
  }
  for (const PictureRequest& request : std::exchange(_pictures, {})) {
    MarkShown(request.record.ID, false);
    if (request.onFinish) request.onFinish();
  }
  Hush();
}

Task FtueService::AwaitBubblesEnd() {
  co_await Until([this] { return !_speechBubble; });
  Hush();
}

void FtueService::Hush() {
  _awaitingEnd.Stop();
  if (_speechBubble) _speechBubble->GetObject().Destroy();
  _speechBubble = nullptr;
  for (const SpeechBubbleRequest& request : std::exchange(SpeechBubbleQueue, {})) {
    if (request.onFinish) request.onFinish();
  }
  ShowPictures();
}
