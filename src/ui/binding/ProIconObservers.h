#pragma once

#include "ui/binding/DataObserver.h"
#include "ui/binding/PictureLoad.h"
#include "ui/binding/ProgressElements.h"
#include "ui/binding/ValueElements.h"

/// The face of the pro with this id.
class ProIconDataObserver : public DataObserver<IntDataElement> {
  void ObserverAwake() override;
  void UpdateState() override;

  Ref<Image> _icon = MayBeMissing;
  Sprite _nobody;  // for an id that is no pro's
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(ProIconDataObserver, (DataObserver<IntDataElement>), (), (),
                       (_dataTag, _icon, _nobody))
};

/// The face of the first pro that a milestone brings. Without one, its object is off.
class ProMilestoneObserver : public DataObserver<MilestoneProsDataElement> {
  void ObserverAwake() override;
  void UpdateState() override;

  Ref<Image> _proIcon = MayBeMissing;
  PictureLoad _picture;

  BOOST_DESCRIBE_CLASS(ProMilestoneObserver, (DataObserver<MilestoneProsDataElement>), (), (),
                       (_dataTag, _proIcon))
};
