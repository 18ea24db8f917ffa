#pragma once

#include <map>
#include <string>

/// Where the player is or goes: the main menu, a match.
struct SceneInfo {
  std::string Scene;  ///< the name of its template
  std::string
      Payload;  ///< the asset key of a template to put into it, such as a tutorial; or empty

  /// "scene: MainMenuMapScene, payload: DashboardTutorial"
  std::string ToString() const;
  std::map<std::string, std::string> ToAnalyticsData() const;
};
