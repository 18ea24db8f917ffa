#pragma once

#include "engine/scene/Component.h"

/// The city of Divuda, as it lies behind the main menu.
class DivudaMap : public Component {
  BOOST_DESCRIBE_CLASS(DivudaMap, (Component), (), (), ())
};
