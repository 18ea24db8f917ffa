#pragma once

#include <functional>

#include "engine/scene/Event.h"
#include "engine/scene/Object.h"

class GroupFade;
class SmartRenderService;

/// Fades out what isn't on the screen. The object stays active and keeps its layout, so that it is
/// back at once; whoever has something costly to show there waits for `onSmartEnable`. The
/// `GroupFade` beside it is its own.
class SmartRenderer : public Component {
 public:
  /// Whether it is shown. Nothing counts as shown before the first look at it.
  bool RenderOn() const { return _renderOn; }
  void SetRenderEnabled(bool pEnable);
  /// Calls it each time the object comes onto the screen.
  void RegisterRenderAction(Component* owner, std::function<void()> action);

  /// Added listeners are called once only.
  Event<> onFirstRenderActions;
  Event<> onSmartEnable;
  Event<> onSmartDisable;

  void Created() override;
  void Started() override;
  void Destroyed() override;

 private:
  Ref<GroupFade> _canvas;
  Ref<SmartRenderService> _service;
  bool _renderOn = false;
  bool _firstPassComplete = false;

  BOOST_DESCRIBE_CLASS(SmartRenderer, (Component),
                       (onFirstRenderActions, onSmartEnable, onSmartDisable), (), ())
};
