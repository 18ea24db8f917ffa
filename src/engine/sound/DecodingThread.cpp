/*
 * Runs one thread that fills the music streams and decodes short sounds, one sound per pass, so
 * that the streams get their turn between two sounds. Requests raise a counter under the mutex; a
 * pass that finds both queues empty answers up to the count it noted at its start. The slow work
 * itself is done unlocked.
 */
#include "engine/sound/DecodingThread.h"

#include <chrono>

#include "engine/sound/MusicStream.h"
#include "engine/sound/ShortSound.h"

// The thread is declared last in the class, so what Run uses exists before it starts.
DecodingThread::DecodingThread() : _thread([this] { Run(); }) {}

DecodingThread::~DecodingThread() {
  {
    std::scoped_lock lock(_mutex);
    _quit = true;
  }
  _wake.notify_one();
  _thread.join();
}

void DecodingThread::Decode(std::shared_ptr<ShortSound> sound, bool needed) {
  std::scoped_lock lock(_mutex);
  (needed ? _needed : _ahead).push_back(std::move(sound));
  ++_asked;
  _wake.notify_one();
}

void DecodingThread::Feed(std::shared_ptr<MusicStream> stream) {
  std::scoped_lock lock(_mutex);
  _streams.push_back(std::move(stream));
  ++_asked;
  _wake.notify_one();
}

void DecodingThread::Wait() {
  std::unique_lock lock(_mutex);
  // After three requests this is the fourth: a pass that began at 3 can't answer it, so the
  // streams are filled once more first.
  const uint64_t mine = ++_asked;
  _wake.notify_one();
  _done.wait(lock, [&] { return _answered >= mine; });
}

void DecodingThread::Run() {
  // Half of what a stream holds, so that it is refilled in good time.
  constexpr std::chrono::milliseconds kRefill(MusicStream::kBlocks * MusicStream::kBlockLength *
                                              1000 / 44100 / 2);
  std::vector<std::shared_ptr<MusicStream>> streams;
  std::unique_lock lock(_mutex);
  while (!_quit) {
    const uint64_t asked = _asked;
    std::erase_if(_streams, [](const auto& stream) { return stream->IsStopped(); });
    streams = _streams;
    lock.unlock();
    for (const auto& stream : streams) stream->Fill();
    streams.clear();
    lock.lock();
    if (auto& queue = _needed.empty() ? _ahead : _needed; !queue.empty()) {
      std::shared_ptr<ShortSound> sound = std::move(queue.front());
      queue.pop_front();
      lock.unlock();
      sound->Decode();
      // Let go before locking, as this may be the last owner.
      sound = nullptr;
      lock.lock();
      continue;
    }
    _answered = asked;
    _done.notify_all();
    const auto hasWork = [this] { return _asked != _answered || _quit; };
    if (_streams.empty()) {
      _wake.wait(lock, hasWork);
    } else {
      _wake.wait_for(lock, kRefill, hasWork);
    }
  }
}
