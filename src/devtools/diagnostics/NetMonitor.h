#pragma once

#include "engine/scene/Component.h"

class Text;

/// Shows developers how the network does: how long the server takes to answer, and how much has
/// come from it.
class NetMonitor : public Component {
 public:
  /// The first call makes the one there is; later ones change nothing.
  static void Create(bool visible);
  static NetMonitor* Instance() { return _instance.Get(); }

  void SetVisible(bool visible);
  static Color GetColorForMs(float milliseconds);
  static Color GetColorForBytes(int bytes);

  void EachFrame() override;

 private:
  static inline Ref<NetMonitor> _instance;

  // Set in the template.
  Ref<Text> _ping;
  Ref<Text> _totalDownloadBytes;
  Ref<Object> _parentForLabels;
  Seconds _updateInterval = 1;

  Seconds _lastInterval = 0;

  BOOST_DESCRIBE_CLASS(NetMonitor, (Component), (SetVisible), (),
                       (_ping, _totalDownloadBytes, _parentForLabels, _updateInterval))
};
