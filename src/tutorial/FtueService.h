#pragma once

#include <deque>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "data/DatabaseService.h"
#include "protocol/CommandConverter.h"
#include "protocol/tutorial/FtueRecord.h"
#include "ui/ways/Explain.h"

class SpeechBubbleShapeless;

/// Explains a screen when the player first meets it: with a picture, with several to leaf through,
/// or in Zora's words. Screens ask each time that they open, and each hint shows once; info buttons
/// show it again.
class FtueService : public DatabaseService, public IHints {
 public:
  /// `forceShow`: also to a player who knows it. True: it shows, or will when those before it have
  /// gone.
  bool ShowFtue(const std::string& key, bool forceShow = false,
                std::function<void()> onFinish = {}) override;
  /// The hint that Zora is giving, or empty.
  std::string CurrentSpeechBubbleKey() const;

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override { return {GetFtueRecordsRequest{}}; }
  bool IsLoaded() const override { return _records.has_value(); }
  void Unload() override;

 private:
  struct SpeechBubbleRequest {
    std::string key;
    bool forceShow;
    std::function<void()> onFinish;
  };
  struct PictureRequest {
    FtueRecord record;
    std::function<void()> onFinish;
  };

  void OnRecords(const GetFtueRecordsResponse& response);
  /// Null: there is nothing left to explain, or no way to do it.
  const FtueRecord* WhatToShow(const std::string& key, bool forceShow) const;
  /// All that wait join the other pop-ups, but not while Zora speaks: her bubble would lie over
  /// them.
  void ShowPictures();
  void ShowPicture(const FtueRecord& record, std::function<void()> onFinish);
  void MarkShown(const std::string& key, bool shown = true);

  void Say();
  void Speak(SpeechBubbleShapeless& bubble);
  void OnFtueSpeechBubbleFinish();
  /// The player has seen enough. What she hasn't begun to say or show comes another time.
  void OnLeft();
  /// A scene takes its bubble along.
  Task AwaitBubblesEnd();
  /// She has said it all, or it was about screens that have gone. Then come the pictures.
  void Hush();

  std::optional<std::map<std::string, FtueRecord>> _records;
  std::deque<SpeechBubbleRequest> SpeechBubbleQueue;  // the first is being shown
  std::vector<PictureRequest> _pictures;              // that wait until it is empty
  Ref<SpeechBubbleShapeless> _speechBubble;
  TaskHandle _awaitingEnd;
};
