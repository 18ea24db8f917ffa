#pragma once

#include "engine/scene/Component.h"

/// Keeps a coin as large as its place is high.
class CoinScaler : public Component {
 public:
  void RectChanged() override;

 private:
  Ref<Rect> coinRect;

  BOOST_DESCRIBE_CLASS(CoinScaler, (Component), (), (), (coinRect))
};
