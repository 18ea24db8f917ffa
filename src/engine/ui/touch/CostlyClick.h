#pragma once

/// Beside a `ClickHandler` whose click costs something at once: a thumb that has been tapping what
/// lay there before has to rest first.
class CostlyClick {
 public:
  virtual ~CostlyClick() = default;
};
