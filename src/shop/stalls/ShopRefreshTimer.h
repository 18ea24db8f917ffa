#pragma once

#include "engine/device/DateTime.h"
#include "engine/scene/Component.h"

class Text;

/// Says when the first offer of skins is replaced: "Shop refreshes in 3h". Nothing without offers.
class ShopRefreshTimer : public Component {
 public:
  void Enabled() override;

 private:
  void Restart();
  Task CountDown(DateTime refresh);

  /// Without one, the text beside it.
  Ref<Text> _refreshText = MayBeMissing;

  BOOST_DESCRIBE_CLASS(ShopRefreshTimer, (Component), (), (), (_refreshText))
};
