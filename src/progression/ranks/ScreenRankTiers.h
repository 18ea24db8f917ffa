#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Template.h"
#include "ui/screens/WidgetOwner.h"

class DataSubject;
class Image;
class OverlayScreen;
class WidgetRanking;
class WidgetThresholdFillBar;
struct ClientRank;

/// The ranks of ranked play, the highest on top, with what each brings; beside them a bar that is
/// filled up to the player's rating.
class ScreenRankTiers : public WidgetOwner, public ICoversMenu {
 public:
  void Open();
  void Close() override;

  void Enabled() override;

 private:
  int Rating() const;
  void Show();
  void ShowMarker(DataSubject& marker, const ClientRank& tier, int position);
  void ShowRow(DataSubject& row, const ClientRank& tier, int position);

  Ref<WidgetRanking> _widgetRanking;
  Ref<WidgetThresholdFillBar> _progressBar;
  Template<DataSubject> _thresholdTemplate, _tierTemplate;
  Ref<Rect> _rankDetailsParent;
  Ref<Image> _fill;
  /// Beside the bar, where its filling ends.
  Ref<Rect> _pointer;
  Ref<OverlayScreen> _screen;

  BOOST_DESCRIBE_CLASS(ScreenRankTiers, (WidgetOwner), (Close), (),
                       (_widgetRanking, _progressBar, _thresholdTemplate, _tierTemplate,
                        _rankDetailsParent, _fill, _pointer, _screen))
};
