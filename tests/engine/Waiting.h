#pragma once

#include <chrono>
#include <filesystem>
#include <functional>
#include <thread>

#include "engine/Future.h"

/// How long a test waits in vain. Generous: machines that run all tests at once are slow.
inline constexpr std::chrono::seconds patience(300);

/// Runs the main thread's work until something has happened. False: it doesn't.
inline bool WaitUntil(const std::function<bool()>& happened) {
  auto end = std::chrono::steady_clock::now() + patience;
  while (!happened() && std::chrono::steady_clock::now() < end) {
    MainThread::Run();
    std::this_thread::yield();
  }
  return happened();
}

template <class T>
const Future<T>& Await(const Future<T>& future) {
  EXPECT_TRUE(WaitUntil([&] { return future.Ended(); })) << "nothing came";
  return future;
}

/// A folder of its own for each test, gone with it.
struct TestFolder {
  std::filesystem::path path;

  TestFolder() {
    std::string name = (std::filesystem::temp_directory_path() / "client-test-XXXXXX").string();
    path = mkdtemp(name.data());
  }
  ~TestFolder() { std::filesystem::remove_all(path); }
  TestFolder(const TestFolder&) = delete;
};
