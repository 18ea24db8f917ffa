#pragma once

#include <string>

#include "ui/screens/Toastable.h"

/// A first-time hint among the toasts: the others wait until the player has closed it.
class WidgetFtue : public Component, public IToastable {
 public:
  /// The hint's key.
  void Initialize(std::string key) { _key = std::move(key); }

  bool SlidesIn() const override { return false; }
  Task PrepareRoutine() override;
  Task PresentRoutine() override;
  Object* ViewObject() override { return &GetObject(); }

 private:
  std::string _key;

  BOOST_DESCRIBE_CLASS(WidgetFtue, (Component), (), (), (_key))
};
