/*
 * Answers the connection's questions about databases and articles from public fields, which a test
 * sets or reads directly, and keeps the scene of the latest session reset.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/GameEventDispatcher.h"
#include "core/ShowPopup.h"
#include "net/StartupData.h"
#include "protocol/session/ChangeScene.h"

/// The services above the connection, for tests that have no screens: it notes what they are asked.
class GameAround : public Component, public IStartupData, public IArticleQueue {
 public:
  void Created() override { Listen(&GameAround::OnReset); }
  void RequestDatabases() override { ++databaseRequests; }
  bool DatabasesLoading() const override { return databasesLoading; }
  // A single request is enough, whatever `databasesLoading` says.
  bool HaveCome() const override { return databaseRequests > 0; }
  bool IsTelling() const override { return false; }
  // The cast is unchecked, so an article that isn't a Popup must not be passed in. The list shares
  // ownership and keeps a pop-up alive until the test clears it.
  void ShowArticle(std::shared_ptr<ArticleBase> article) override {
    popups.push_back(std::static_pointer_cast<Popup>(article));
  }
  bool IsShowing() const override { return false; }

  std::string scene = "MainMenuMapScene";
  int databaseRequests = 0;
  bool databasesLoading = false;
  std::vector<std::shared_ptr<Popup>> popups;

 private:
  void OnReset(const SessionResetToScene& event) { scene = event.Scene; }
};
