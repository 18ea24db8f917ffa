/*
 * Checks the mean over the newest samples that fit a window.
 */
#include <gtest/gtest.h>

#include "ui/spare/MovingAverage.h"

TEST(MovingAverage, ForgetsWhatHasLeftItsWindow) {
  // Window 3 keeps 2, 3 and 4; 16 isn't filled yet and divides by four; 0 still keeps the newest
  // sample.
  for (const auto& [window, mean] : {std::pair{3, 3.0}, {16, 2.5}, {0, 4.0}}) {
    MovingAverage average(window);
    for (double sample : {1, 2, 3, 4}) average.ComputeAverage(sample);
    EXPECT_EQ(average.Average(), mean) << window;
  }
}
