/*
 * Makes a close action that runs its callback at most once, on the first call or when its last
 * copy is destroyed.
 */
#include "protocol/menu/Popup.h"

namespace {
class Ending {
 public:
  explicit Ending(std::function<void()> run) : _run(std::move(run)) {}
  ~Ending() { Run(); }
  void Run() {
    // Emptying _run before the call keeps the destructor, or a callback that gets back here, from
    // running it again.
    if (_run) std::exchange(_run, nullptr)();
  }

 private:
  std::function<void()> _run;
};
}  // namespace

PopupData::Action WhenGone(std::function<void()> run) {
  // std::function needs a callable that can be copied; the copies share one Ending, so dropping
  // one of several runs nothing.
  return [ending = std::make_shared<Ending>(std::move(run))](PopUp&) { ending->Run(); };
}
