#pragma once

#include <string>
#include <string_view>

#include "data/DatabaseService.h"
#include "protocol/CommandConverter.h"
#include "protocol/tutorial/TutorialState.h"

/// The server has said that the player is through with the tutorial; it may say so again.
struct TutorialCompleted {};

/// Whether the player has been through the tutorial. The server knows it; as long as he hasn't,
/// nothing explains itself to him and no news pop up.
class TutorialService : public DatabaseService {
 public:
  bool TutorialsCompleted() const { return _tutorialsCompleted; }
  /// Whether the player may be shown this first-time hint: he is through with the tutorial, hints
  /// are switched on, and he hasn't seen it yet.
  bool ShouldShowTutorial(std::string_view key) const;

  /// Tells the server. To be run by the tutorial: it ends once the message has gone out.
  Task CompleteTutorial(TutorialSteps tutorialStep);
  /// For developers: the player is through with the tutorial and keeps the name that he has.
  Future<void> DEV_CompleteTutorial();

  void Initialize() override;
  std::vector<AnyCommand> GetStartupCommands() override;
  bool IsLoaded() const override { return _isLoaded; }
  void Unload() override;

 private:
  void OnState(const GetPlayerTutorialStateResponseV4& response);
  void OnStepCompleted(const CompleteTutorialResponseV4& response);
  void OnSkipped(const SkipTutorialResponseV4& response);
  void UpdateCompleted(const OperationResult& result, bool completed);
  Task Skip(Promise<void> done);

  bool _tutorialsCompleted = false;
  bool _isLoaded = false;
};
