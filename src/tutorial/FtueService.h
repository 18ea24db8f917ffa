#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "data/DatabaseService.h"
#include "protocol/CommandConverter.h"
#include "protocol/tutorial/FtueRecord.h"
#include "ui/ways/Explain.h"

/// Explains a screen when the player first meets it: with a picture, with several to leaf through,
/// or in Zora's words. Screens ask each time they open, and each hint shows once; info buttons
/// show it again.
class FtueService : public DatabaseService, public IHints {
 public:
  /// `forceShow`: even to a player who knows it. True: it shows, or will when those before it have
  /// gone. `about`: a part of the page or screen that is explained.
  bool ShowFtue(const std::string& key, bool forceShow = false, std::function<void()> onFinish = {},
                const Component* about = nullptr) override;

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetFtueRecordsRequest{}}; }
  bool IsLoaded() const override { return _records.has_value(); }
  void Unload() override;

 private:
  void OnRecords(const GetFtueRecordsResponse& response);
  /// Null: there is nothing left to explain, or no way to do it.
  const FtueRecord* WhatToShow(const std::string& key, bool forceShow) const;
  void ShowPicture(const FtueRecord& record, std::function<void()> onFinish);
  void MarkShown(const std::string& key);

  struct SpeechBubbleRequest {
    std::string key;
    bool forceShow;
    std::function<void()> onFinish;
    Ref<const Component> about;
  };
  /// Zora's words, when she is through with those `before`. If the player has left what they are
  /// about by then, she tells him at his next visit.
  Task Explain(SpeechBubbleRequest speech, TaskHandle before);
  /// Until she has said it all, or he leaves.
  Task Speak(std::string key, std::function<bool()> isInSight);
  void OnFtueSpeechBubbleFinish() { CurrentSpeechBubbleKey.clear(); }

  std::optional<std::map<std::string, FtueRecord>> _records;
  std::string CurrentSpeechBubbleKey;  // empty: she is silent
  TaskHandle _lastExplanation;
};
