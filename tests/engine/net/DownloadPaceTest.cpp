/*
 * Tests DownloadPace on a simulated line, without a network or a real clock. Line works out when a
 * piece would arrive as soon as the pace lets it begin; Play then moves the simulated time from
 * arrival to arrival, reports each with End and wants another piece of the same size. The tests
 * compare what has come and what is under way with what such a line can carry.
 */
#include <deque>

#include "engine/net/DownloadPace.h"

namespace {
/// A line that brings one thing after the other, and downloads that always want more.
struct Line {
  double bytesPerSecond;
  Seconds journey = 0.05;
  DownloadPace pace = {};
  Seconds now = 0, isFree = 0;
  int64_t underWay = 0, come = 0;
  struct Piece {
    int64_t bytes;
    Seconds asked, begins, comes;
  };
  std::deque<Piece> pieces = {};

  void Want(int64_t bytes) {
    pace.Ask({bytes, [] { return false; },
              [this, bytes](int64_t most) {
                EXPECT_LE(most, bytes);
                // A piece waits for its journey or for the piece before it, whichever takes
                // longer. At 100,000 B/s, 4,000 bytes asked for at 0 on a free line begin at 0.05
                // and have come at 0.09.
                const Seconds begins = std::max(isFree, now + journey);
                isFree = begins + double(most) / bytesPerSecond;
                const Seconds packet = std::min(double(most), 1'400.) / bytesPerSecond;
                pieces.push_back({most, now, begins + packet, isFree});
                underWay += most;
              }});
  }
  void Play(Seconds length, int64_t size) {
    // Want has to be called before Play, as front() needs a piece.
    for (const Seconds end = now + length; pieces.front().comes < end;) {
      const Piece piece = pieces.front();
      pieces.pop_front();
      // The time and the sums are set before End, which may begin another piece at once and so run
      // the callback that reads them.
      now = piece.comes;
      underWay -= piece.bytes;
      come += piece.bytes;
      pace.End(piece.bytes, now - piece.asked, piece.begins - piece.asked);
      Want(size);
    }
  }
};
}  // namespace

TEST(DownloadPace, UsesTheLineAndLeavesItToOthersWithinASecond) {
  for (const double speed : {8e3, 100e3, 5e6}) {
    for (const int64_t size : {3'000, 40'000, 900'000}) {
      SCOPED_TRACE(fmt::format("{} B/s, files of {} B", speed, size));
      Line line{speed};
      for (int i = 0; i < 24; ++i) line.Want(size);
      line.Play(10, size);
      // The first ten seconds let the pace settle and don't count.
      line.come = 0;
      line.Play(10, size);
      EXPECT_LT(double(line.underWay) / speed, 1.1);
      EXPECT_GT(double(line.come), std::min(speed, 24 * double(size) / 0.06) * 10 * 0.8);

      // He has left the house, and with it the fast line.
      line.bytesPerSecond = 8e3;
      line.Play(300, size);
      EXPECT_LE(line.underWay, 9'000);
    }
  }
}

TEST(DownloadPace, AFarServerDoesntMakeALineSlow) {
  Line line{5e6, 0.7};
  for (int i = 0; i < 24; ++i) line.Want(40'000);
  line.Play(10, 40'000);
  line.come = 0;
  line.Play(10, 40'000);
  EXPECT_GT(line.come, 10'000'000);
}

TEST(DownloadPace, WhatThePlayerWaitsForComesFirst) {
  DownloadPace pace;
  std::string begun;
  bool isUrgent = false;
  const auto ask = [&](char name, const bool& urgent) {
    pace.Ask({50'000, [&urgent] { return urgent; }, [&begun, name](int64_t) { begun += name; }});
  };
  const bool never = false, always = true;
  ask('a', never);
  ask('b', never);
  ask('c', isUrgent);
  EXPECT_EQ(begun, "a");
  ask('d', always);
  EXPECT_EQ(begun, "ad");
  // The pace holds a function that reads this variable, so it sees the change when BeginNext makes
  // it look again.
  isUrgent = true;
  pace.BeginNext();
  EXPECT_EQ(begun, "adc");
  for (int i = 0; i < 3; ++i) pace.End(4096, {});
  EXPECT_EQ(begun, "adcb");
}
