/*
 * Builds objects from arbitrary bytes read as a template, copies them, raises an event in the copy
 * and destroys both. FuzzPlayer is registered so that the input can name it and reach its
 * properties, references, nested records and calls. The world and one inner template stay from
 * input to input.
 */
#include "engine/Log.h"
#include "engine/reflect/Register.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

/// A downloaded template may say anything: it is built, copied and destroyed all the same.
struct FuzzKey {
  float time = 0;
  PropertyValue value;
};
struct FuzzState {
  std::string on;
  std::vector<Call> calls;
  Rest<std::vector<FuzzKey>> tracks;
};
class FuzzPlayer : public Component {
 public:
  void Play(std::string) {}
  void SetSpeed(float speed) { _speed = speed; }
  Event<bool> ended;

 private:
  Rest<FuzzState> _states;
  float _speed = 1;
  Ref<FuzzPlayer> _next;
  std::vector<Ref<Object>> _all;
  Template<FuzzPlayer> _row;
  Color _color;
  BOOST_DESCRIBE_CLASS(FuzzPlayer, (Component), (Play, SetSpeed, ended), (),
                       (_states, _speed, _next, _all, _row, _color))
};
BOOST_DESCRIBE_STRUCT(FuzzKey, (), (time, value))
BOOST_DESCRIBE_STRUCT(FuzzState, (), (on, calls, tracks))
REGISTER_RECORD(FuzzKey);
REGISTER_RECORD(FuzzState);
REGISTER_COMPONENT(FuzzPlayer);

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  SetLogSink([](LogLevel, std::string_view) {});
  // A static's initializer runs once, so the template is added a single time however many inputs
  // follow.
  static const bool added = [] {
    AddTemplate("Kit/Inner",
                R"({ "children": [{ "name": "Icon", "FuzzPlayer": { "next": "@" } }] })");
    return true;
  }();
  (void)added;
  static World& world = *new World;
  Object& made = Instantiate(TemplateFrom({reinterpret_cast<const char*>(data), size}), nullptr);
  Object& copy = Instantiate(made);
  // Runs whatever calls the input has wired to the event, while original and copy both still
  // exist.
  for (FuzzPlayer* player : copy.FindAll<FuzzPlayer>(Search::All)) player->ended.Raise(true);
  made.Destroy();
  copy.Destroy();
  // Gives the world a step after both have been destroyed, before the next input uses it.
  world.Step(0.1);
  return 0;
}
