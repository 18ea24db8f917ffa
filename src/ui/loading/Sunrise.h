#pragma once

#include "ui/binding/DataObserver.h"
#include "ui/binding/ValueElements.h"

class Skeleton;
class Text;

/// What the loading screen shows of its progress: the sun rises over the city, and a friend runs
/// along the tube that fills. With nothing to measure the sun takes its time, and the friend waits
/// on the roof.
class Sunrise : public DataObserver<ProgressDataElement> {
 public:
  void EachFrame() override;

 private:
  void ObserverOnEnable() override;
  void UpdateState() override;
  void Show();

  // Set in the template.
  Ref<Rect> _sky;
  Ref<Object> _tube;
  Ref<Rect> _juice;
  Ref<Text> _percent;
  Ref<Skeleton> _runner;
  float _rise = 460;  ///< of the sun, in all

  float _loaded = 0;    // the share that is there
  float _height = 0;    // of the sun, a share
  float _place = 0.5f;  // of the runner, a share of the tube
  bool _runs = false;

  BOOST_DESCRIBE_CLASS(Sunrise, (DataObserver<ProgressDataElement>), (), (),
                       (_dataTag, _sky, _tube, _juice, _percent, _runner, _rise))
};
