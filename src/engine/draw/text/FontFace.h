#pragma once

#include <bitset>
#include <string>

#include "engine/draw/text/Font.h"

struct hb_blob_t;
struct hb_font_t;

/// The inside of a `Font`, for shaping and drawing.
struct Font::Face {
  std::string family;
  std::string name;
  int weight = 400;
  bool italic = false;
  bool fallback = false;
  int index = 0;
  float capitalsMiddle = 0.35f;
  /// Of the size: moves the edge of letters outwards, for faces too light to stand beside ours.
  float thicken = 0;

  hb_blob_t* file = nullptr;
  hb_font_t* shaper = nullptr;
  float unitsPerSize = 1000;
  /// Which of the first signs there are; asking the font takes longer.
  std::bitset<0x300> early;

  ~Face();
};
