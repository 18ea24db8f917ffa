#pragma once

#include "engine/scene/Component.h"

// What starts the analytics services that need a key of the build. They stand in the boot scene.

/// Starts the service that finds out which advertisement brought a player.
class AttributionInitializer : public Component {
 public:
  void Created() override;

  BOOST_DESCRIBE_CLASS(AttributionInitializer, (Component), (), (), ())
};

/// Starts the developers' own analytics, with `--dev`.
class ProductAnalyticsInitializer : public Component {
 public:
  void Created() override;

  BOOST_DESCRIBE_CLASS(ProductAnalyticsInitializer, (Component), (), (), ())
};
