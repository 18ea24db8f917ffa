#pragma once

#include <optional>

#include "engine/draw/Sprite.h"
#include "engine/scene/Component.h"

class DataSubject;
class Image;
class Particles;
class Text;
struct ClientRank;
struct RankStep;

/// The badge of a rank, wherever a rating is shown. Its template's observers draw the picture
/// "rank", the numbers "rank" and "rating", and the rank's colour.
class WidgetRanking : public Component {
 public:
  enum class DisplayType { flag, badge };

  void Enabled() override;

  /// Of the rank that this rating belongs to, even when the ranks come later.
  void ShowRating(int rating);
  void Initialize(const RankStep& inRankStep, int inRating);
  /// With the rating at which it begins.
  void Initialize(const ClientRank& rank);
  /// Becomes another rank's, with sparks for a rise and dust for a fall.
  void TransitionRanks(int inNewRank);
  void UpdateRating(int newRating);

 private:
  void Refresh();
  void ShowTier(int tier);

  // Set in the template.
  Ref<Particles> _particleFX = MayBeMissing;
  Ref<Particles> _badParticleFX = MayBeMissing;
  Ref<DataSubject> _dataSubject;
  DisplayType _type = DisplayType::badge;

  std::optional<int> _rating;  // that `ShowRating` was given

  BOOST_DESCRIBE_CLASS(WidgetRanking, (Component), (), (),
                       (_particleFX, _badParticleFX, _dataSubject, _type))
};

/// One row of a list of ranks, which stands out while it is chosen.
class RankTierView : public Component {
 public:
  void ToggleOnOff(bool on);

 private:
  // Set in the template.
  Sprite _spriteOn, _spriteOff;
  Ref<Image> _bg;
  Ref<Text> _label;
  Color _colorOn, _colorOff;

  BOOST_DESCRIBE_CLASS(RankTierView, (Component), (ToggleOnOff), (),
                       (_spriteOn, _spriteOff, _bg, _label, _colorOn, _colorOff))
};
