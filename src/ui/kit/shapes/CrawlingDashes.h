#pragma once

#include "engine/ui/Graphic.h"

/// Dashes that crawl clockwise along the edge of its rectangle, whose corners are round: around
/// what is aimed at.
class CrawlingDashes : public Graphic {
 public:
  CrawlingDashes() { SetBlocksTouches(false); }
  void EachFrame() override { ChangeLook(); }

 protected:
  void BuildMesh(Mesh& mesh) override;

 private:
  /// The point this far along the edge.
  Vec2 At(float distance) const;

  // Set in the template, in units.
  float _radius = 24;
  float _thickness = 8;
  float _length = 28;
  float _step = 50;  // from one to the next, about
  float _speed = 70;

  BOOST_DESCRIBE_CLASS(CrawlingDashes, (Graphic), (), (),
                       (_radius, _thickness, _length, _step, _speed))
};
