#pragma once

#include "engine/scene/Rect.h"

/// Where an effect lies: below a character, above it, or above all of its card.
enum class eLayerDepth : int32_t { None, Under, Over, Top };

/// The nodes of a card or a portrait that take effects:
/// `"layerRoots": { "fxRoot_under": "@Under", "fxRoot_over": "@Over", "fxRoot_top": "@Top" }`
struct LayerRoots {
  Ref<Rect> fxRoot_under = MayBeMissing;
  Ref<Rect> fxRoot_over = MayBeMissing;
  Ref<Rect> fxRoot_top = MayBeMissing;

  /// Null for `None`, and where the view has no such node.
  Rect* GetTransformFromDepth(eLayerDepth depth) const {
    return depth == eLayerDepth::Under  ? fxRoot_under.Get()
           : depth == eLayerDepth::Over ? fxRoot_over.Get()
           : depth == eLayerDepth::Top  ? fxRoot_top.Get()
                                        : nullptr;
  }

  BOOST_DESCRIBE_CLASS(LayerRoots, (), (fxRoot_under, fxRoot_over, fxRoot_top), (), ())
};
