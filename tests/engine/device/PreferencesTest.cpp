/*
 * Checks that preferences come back from their file exactly, and that damage, a killed process or
 * a full disk costs as little as possible. The tests write with one object and read with another
 * on the same path, so what is compared has been through the file. Two of them need POSIX: one
 * forks a writer and kills it, the other limits the size of files.
 */
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>

#include "engine/Log.h"
#include "engine/device/Preferences.h"
#include "tests/engine/Waiting.h"

TEST(Preferences, KeepTheKindAndTheExactValue) {
  TestFolder folder;
  const std::string text = "tab\t, line\n, back\\slash, \xF0\x9F\x98\x80, \"quotes\"";
  {
    // No Flush is called in this block. What the next object reads was saved by the end of this
    // one.
    Preferences preferences(folder.path / "preferences");
    preferences.SetInt("lowest", INT32_MIN);
    preferences.SetFloat("volume", 0.1f);
    preferences.SetFloat("nothing", std::nanf(""));
    preferences.SetString("a\tkey", text);
    preferences.SetString("empty", "");
    preferences.SetInt("gone", 1);
    preferences.Remove("gone");
    EXPECT_EQ(preferences.GetInt("lowest"), INT32_MIN);
  }
  Preferences again(folder.path / "preferences");
  EXPECT_EQ(again.GetInt("lowest"), INT32_MIN);
  // Compared without tolerance: the text in the file must give back the same float. NaN equals
  // nothing, itself included, hence isnan.
  EXPECT_EQ(again.GetFloat("volume"), 0.1f);
  EXPECT_TRUE(std::isnan(again.GetFloat("nothing")));
  EXPECT_EQ(again.GetString("a\tkey"), text);
  EXPECT_TRUE(again.Has("empty"));
  EXPECT_FALSE(again.Has("gone"));
  // Another kind is as good as nothing.
  EXPECT_EQ(again.GetFloat("lowest", 7), 7);
  EXPECT_EQ(again.GetInt("volume", 7), 7);
}

TEST(Preferences, ADamagedLineCostsOnlyItself) {
  TestFolder folder;
  // Three lines are bad: one has no value, one has a number too large for 32 bits and one has an
  // unknown kind. The last line is good although no line break ends it.
  std::ofstream(folder.path / "preferences")
      << "int\tbefore\t1\nint\ttorn\nint\tlong\t99999999999\n"
         "colour\tx\ty\nint\tafter\t2";
  int warnings = 0;
  SetLogSink([&](LogLevel, std::string_view) { ++warnings; });
  Preferences preferences(folder.path / "preferences");
  SetLogSink(nullptr);
  EXPECT_EQ(preferences.GetInt("before"), 1);
  EXPECT_EQ(preferences.GetInt("after"), 2);
  EXPECT_EQ(warnings, 3);
}

TEST(Preferences, AKillAtAnyMomentLosesNothingThatWasFlushed) {
  TestFolder folder;
  const std::filesystem::path file = folder.path / "preferences";
  int lastSeen = 0;
  for (int round = 0; round < 20; ++round) {
    int flushed[2];
    ASSERT_EQ(pipe(flushed), 0);
    pid_t writer = fork();
    // The child counts on from the stored number until it is killed, and reports a number only
    // after its flush has succeeded. It leaves by _exit so that it doesn't run the test program's
    // own clean-up.
    if (writer == 0) {
      Preferences preferences(file);
      for (int i = preferences.GetInt("first") + 1;; ++i) {
        preferences.SetInt("first", i);
        // The long text between the two numbers makes a write take time. A file written only in
        // part would show in `first` and `second` being different.
        preferences.SetString("filling", std::string(50'000, 'x'));
        preferences.SetInt("second", i);
        if (!preferences.Flush() || write(flushed[1], &i, sizeof i) != sizeof i) _exit(1);
      }
    }
    // With the parent's writing end closed, reading ends once the child is dead. Left open, it
    // would make the loop that empties the pipe wait forever.
    close(flushed[1]);
    int reported = 0;
    // Waits for one to five reports: round 7 gives 7 % 5 = 2 and so three reads.
    for (int i = 0; i <= round % 5; ++i) ASSERT_EQ(read(flushed[0], &reported, sizeof reported), 4);
    usleep(useconds_t(round * 50));  // into the middle of a write
    kill(writer, SIGKILL);
    waitpid(writer, nullptr, 0);
    while (read(flushed[0], &reported, sizeof reported) == sizeof reported) {
    }
    close(flushed[0]);

    Preferences preferences(file);
    // May be greater, as the kill can fall between a finished flush and its report.
    EXPECT_GE(preferences.GetInt("first"), reported);
    EXPECT_GT(preferences.GetInt("first"), lastSeen);
    EXPECT_EQ(preferences.GetInt("first"), preferences.GetInt("second"));
    lastSeen = preferences.GetInt("first");
  }
}

TEST(Preferences, WhatChangesWhileTheDiskIsBusyIsWrittenNext) {
  TestFolder folder;
  Preferences preferences(folder.path / "preferences");
  for (int i = 1; i <= 50; ++i) {
    preferences.SetInt("latest", i);
    // Doesn't wait for the disk, so the next value may be set while an earlier one is being
    // written. The final Flush has to bring the file to 50 all the same.
    preferences.BeginFlush();
  }
  EXPECT_TRUE(preferences.Flush());
  EXPECT_EQ(Preferences(folder.path / "preferences").GetInt("latest"), 50);
}

TEST(Preferences, AFullDiskKeepsTheOldFileAndSaysSoOnce) {
  TestFolder folder;
  Preferences preferences(folder.path / "preferences");
  preferences.SetString("name", "Kiko");
  ASSERT_TRUE(preferences.Flush());

  std::vector<std::string> lines;
  SetLogSink([&](LogLevel, std::string_view text) { lines.emplace_back(text); });
  rlimit before{};
  getrlimit(RLIMIT_FSIZE, &before);
  // Passing the size limit raises SIGXFSZ, which would end the process. Ignored, it leaves a write
  // that fails, much as on a full disk.
  auto handler = std::signal(SIGXFSZ, SIG_IGN);
  rlimit small{1000, before.rlim_max};
  setrlimit(RLIMIT_FSIZE, &small);
  preferences.SetString("name", std::string(5000, 'k'));
  EXPECT_FALSE(preferences.Flush());
  EXPECT_FALSE(preferences.Flush());
  setrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, handler);
  SetLogSink(nullptr);

  EXPECT_THAT(lines, testing::ElementsAre(testing::HasSubstr("preferences: can't write")));
  EXPECT_EQ(Preferences(folder.path / "preferences").GetString("name"), "Kiko");
  // The long name was kept in memory through both failures and goes out once there is room.
  EXPECT_TRUE(preferences.Flush());
  EXPECT_EQ(Preferences(folder.path / "preferences").GetString("name").size(), 5000);
}
