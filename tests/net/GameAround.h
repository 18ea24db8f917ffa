#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/UpperServices.h"
#include "protocol/menu/Popup.h"
#include "protocol/session/SceneInfo.h"

/// The services around the connection, as far as it asks them.
class GameAround : public Component,
                   public ISceneState,
                   public ISceneTransitions,
                   public IStartupData,
                   public IArticleQueue {
 public:
  std::string CurrentScene() const override { return scene; }
  bool IsLoading() const override { return loading; }
  void Transition(const SceneInfo& to, std::function<void()>) override { scene = to.Scene; }
  bool IsTransitioning() const override { return transitioning; }
  void RequestDatabases() override { ++databaseRequests; }
  bool DatabasesLoading() const override { return databasesLoading; }
  void ShowArticle(std::shared_ptr<ArticleBase> article, bool) override {
    popups.push_back(std::static_pointer_cast<Popup>(article));
  }

  std::string scene = "MainMenuMapScene";
  bool loading = false;
  bool transitioning = false;
  int databaseRequests = 0;
  bool databasesLoading = false;
  std::vector<std::shared_ptr<Popup>> popups;
};
