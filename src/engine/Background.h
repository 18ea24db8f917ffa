#pragma once

/// What other threads are doing for the main one. The game never waits for it; a test whose clock
/// moves by frames does, so that loading takes no game time and each run is like the last.
namespace Background {

/// A job counts as under way from the call of the first to the call of the second. Its result is
/// posted to the main thread before that.
void JobBegins();
void JobEnds();

/// Runs the main thread's work until no job is under way and nothing is posted any more.
void Finish();

}  // namespace Background
