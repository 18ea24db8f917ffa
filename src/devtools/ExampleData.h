#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"
#include "protocol/collection/CardKinds.h"
#include "protocol/lobby/GameModes.h"
#include "ui/binding/ProgressElements.h"

class DataSubject;

struct ExampleProgress {
  int64_t Progress = 0;
  int64_t Max = 0;
};

struct ExampleImage {
  std::string AssetKey;
  bool IsReflection = false;
};

/// What a screen might publish, by the elements' classes and then by their tags.
struct ExampleValues {
  template <class T>
  using Tagged = std::map<std::string, T>;

  Tagged<bool> Bool;
  Tagged<int32_t> Int;
  Tagged<std::string> String;
  Tagged<std::string> Title;
  Tagged<std::string> PlayerName;  ///< "Ada#1234"
  Tagged<double> HoursUntil;       ///< a time, from now on
  Tagged<ExampleProgress> Progress;
  Tagged<Vec3> Vector3;
  Tagged<Vec3> Quaternion;  ///< degrees
  Tagged<::Color> Color;
  Tagged<std::vector<::Color>> MaterialColors;
  Tagged<std::string> MaterialShader;
  Tagged<std::string> AssetKey;
  Tagged<ExampleImage> MainImage;
  Tagged<::Sprite> Sprite;
  Tagged<CardClass> Class;
  Tagged<CardClass> CardOfClass;
  Tagged<RewardStateDataElement::RewardState> RewardState;
  Tagged<std::vector<uint32_t>> MilestoneCards;
  Tagged<std::vector<GameType>> MilestoneGameMode;

  void Publish(DataSubject& subject) const;
};

/// Fills the data subject beside it, so that a template can be looked at without its screen.
/// Several sets of values take turns.
class ExampleData : public Component {
 public:
  void Created() override;
  void Enabled() override;

 private:
  Task ShowAll();

  std::vector<ExampleValues> _steps;
  Seconds _pause = 1.5;

  BOOST_DESCRIBE_CLASS(ExampleData, (Component), (), (), (_steps, _pause))
};
