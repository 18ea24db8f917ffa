#pragma once

#include "core/scenes/CoversMenu.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "protocol/progression/Milestone.h"

class Animator;
class DataSubject;
class OverlayScreen;
class WidgetCosmetic;
class WidgetItemUnlocked;

/// Publishes what a gift from this pool is called and may hold: "Epic", "Header", "Description".
void DescribeResearcherReward(DataSubject& subject, const ResearcherReward& reward);

/// A researcher's gift box. On the road a tap shows it large; on its screen it wiggles until its
/// lid flies off.
class RandomResearcherReward : public Component {
 public:
  void SetReward(ResearcherReward reward) { _reward = std::move(reward); }
  /// Opens it, and calls back when it is open.
  void Present(std::function<void()> onComplete);

  // For the template.
  void OnComplete();
  void OnClick();

 private:
  Ref<Animator> _anim = MayBeMissing;

  ResearcherReward _reward;
  std::function<void()> _onComplete;

  BOOST_DESCRIBE_CLASS(RandomResearcherReward, (Component), (OnComplete, OnClick), (), (_anim))
};

/// Zora hands the player a gift. He opens it and is shown the card, skin or currency in it, or what
/// he gets instead of something that he has. A gift without a type is only to be looked at.
class ScreenRandomResearcherReward : public Component, public IFadesAway {
 public:
  void OpenScreen(const ResearcherReward& reward);

  // For the template.
  void OnOpenPack();
  void OnCloseScreen();
  void OnPointerDown() { _mouseSkip = _clickToClose; }
  void DestroySelf() { GetObject().Destroy(); }

  /// With what was in the gift.
  bool IsClosing() const override;

 private:
  Task Present();
  /// Zora goes as soon as she is covered: what is shown closes over what lies behind her.
  Task LeaveScene();
  bool IsEmpty() const;
  Task PresentCard();
  Task PresentSkin();
  Task PresentMoney(Reward money);

  // Set in the template.
  Ref<DataSubject> _dataSubject;
  Ref<OverlayScreen> _screen;
  Ref<Rect> _contentRoot, _newContentRoot;
  Ref<Object> _scene, _openButton, _closeButton;
  Template<RandomResearcherReward> _epicRewardTemplate, _commonRewardTemplate;
  Template<WidgetItemUnlocked> _itemUnlockedTemplate;
  Template<WidgetCosmetic> _widgetCosmeticTemplate;

  ResearcherReward _reward;
  Ref<RandomResearcherReward> _rewardWidget;
  Ref<WidgetItemUnlocked> _presenter;
  bool _clickToClose = false;
  bool _mouseSkip = false;

  BOOST_DESCRIBE_CLASS(ScreenRandomResearcherReward, (Component),
                       (OnOpenPack, OnCloseScreen, OnPointerDown, DestroySelf), (),
                       (_dataSubject, _screen, _contentRoot, _newContentRoot, _scene, _openButton,
                        _closeButton, _epicRewardTemplate, _commonRewardTemplate,
                        _itemUnlockedTemplate, _widgetCosmeticTemplate))
};

/// The researcher with her gifts, and nothing to open.
class ScreenRandomResearch : public Component, public ICoversMenu {
 public:
  void OpenScreen(std::function<void()> onClose = {});
  void CloseScreen();
  void Close() override { CloseScreen(); }

 private:
  Ref<OverlayScreen> _screen;

  std::function<void()> _onClose;

  BOOST_DESCRIBE_CLASS(ScreenRandomResearch, (Component), (CloseScreen), (), (_screen))
};
