// Short cuts into the client, for what no tap leads to yet or only by a long way.

#include "core/GameEventDispatcher.h"
#include "core/scenes/SceneContainer.h"
#include "core/scenes/ScreenManager.h"
#include "engine/Background.h"
#include "engine/assets/Assets.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/controls/Control.h"
#include "engine/ui/touch/TouchReceiver.h"
#include "net/NetworkedConnection.h"
#include "net/presence/PresenceManager.h"
#include "tests/harness/Flow.h"
#include "tests/harness/verbs/Records.h"

namespace harness {
namespace {
const Verb open("open", "SCREEN", "by its class, switched on as it comes",
                [](Flow& flow, Step& step) {
                  const std::string name = step.Word();
                  // Finds only classes that are registered by name; for others it gives null,
                  // which fails below with a hint.
                  const ComponentType* type = ComponentType::Find(name);
                  if (!type)
                    throw Failure("no class is registered as " + name +
                                  ": REGISTER_COMPONENT in its .cpp?");
                  // Shared with the callback, so the flag still exists if the screen comes after
                  // this step has given up waiting.
                  const auto isOpen = std::make_shared<bool>();
                  flow.GetPhone().Service<ScreenManager>().Get(*type, [isOpen](Component& screen) {
                    // Switched on before the flag is set, so the wait can't end with the screen
                    // still off.
                    screen.GetObject().SetActive(true);
                    *isOpen = true;
                  });
                  flow.GetGame().WaitFor("the screen", [&] { return *isOpen; });
                });

/// Keeps loaded what the object's children were made from.
class Loads : public Component {
 public:
  // Loaded as void, since only the key is known here and not the asset's type; the handle is all
  // that has to be kept.
  void Add(const std::string& key) { _loads.push_back(Assets::Load<void>(key)); }

 private:
  // The handles live as long as this component, so they go when the sheet that carries it is
  // destroyed.
  std::vector<AnyAssetHandle> _loads;
};

/// Over all that the scene has, and below the screens that open later.
Object& NewSheet(Phone& phone) {
  // Both the scene and its canvas may be missing, for instance between two scenes; either case
  // ends in the failure below.
  const auto* scene = phone.GetWorld().Find<SceneContainer>();
  const UiRoot* canvas = scene ? scene->GetObject().Find<UiRoot>() : nullptr;
  if (!canvas) throw Failure("no scene stands");
  // Finds the highest order in use on this layer: orders 3 and 7 give 7. With none there, it stays
  // 0.
  int order = 0;
  for (const UiRoot* each : canvas->GetObject().FindAll<UiRoot>()) {
    if (each->Layer() == "ScreenManager") order = std::max(order, each->Order());
  }
  // The name is how `hide` finds the sheet again, so the two must agree.
  Object& sheet = Object::Create("Shown", &canvas->GetObject());
  sheet.GetRect().FillParent();
  auto& root = sheet.Add<UiRoot>();
  root.SetOverrideSorting(true);
  root.SetLayer("ScreenManager");
  root.SetOrder(order);
  sheet.Add<TouchReceiver>();
  return sheet;
}

const Verb show(
    "show", "TEMPLATE | {NODE}", "any template, or one written here, over the scene",
    [](Flow& flow, Step& step) {
      // A text that starts with a brace is a node written in the step; any other is taken whole as
      // a template's key.
      const std::string text = step.Rest();
      Object& sheet = NewSheet(flow.GetPhone());
      const bool isKey = !text.starts_with('{');
      const auto written = isKey ? nullptr : TemplateFile::Read("Node", text);
      // A key is itself the one thing to load; a written node lists the keys it needs.
      for (const std::string& key : isKey ? std::vector{text} : written->Needs()) {
        // One Loads component on the sheet gathers the handles of all keys, however many there
        // are.
        sheet.GetOrAdd<Loads>().Add(key);
      }
      // The loading is brought to its end, and then the log is checked, so that an error from it
      // shows up here and not as a puzzling fault in the instance.
      Background::Finish();
      flow.GetGame().CheckLog();
      Instantiate(isKey ? Template<>(text) : Template<>(written), sheet).SetActive(true);
      flow.GetGame().Frame();
    });

const Verb hide("hide", "", "takes away what `show` has put there", [](Flow& flow, Step&) {
  // Takes away every sheet of that name, so one `hide` undoes several uses of `show`.
  for (UiRoot* root : flow.GetPhone().GetWorld().FindAll<UiRoot>()) {
    if (root->GetObject().Name() == "Shown") root->GetObject().Destroy();
  }
  flow.GetGame().Frame();
});

const Verb call("call", "CLASS.OPERATION [JSON]",
                "a described operation of the last such component", [](Flow& flow, Step& step) {
                  // The owner is what stands before the first dot: "Shop.Open" gives "Shop".
                  const std::string name = step.Word(), owner = name.substr(0, name.find('.'));
                  const std::string argument = step.Rest();
                  Component* target = nullptr;
                  flow.GetGame().WaitFor("a " + owner, [&] {
                    // There is no early exit, so a later match replaces an earlier one and the
                    // last stays. The type's name must be equal, so a base class's name doesn't
                    // find a derived component.
                    for (Component* each : flow.GetPhone().GetWorld().FindAll<Component>()) {
                      if (each->GetType().name == owner) target = each;
                    }
                    return target != nullptr;
                  });
                  // A button's wiring finds the operation and reads its argument.
                  const std::string wiring = argument.empty()
                                                 ? fmt::format(R"("{}")", name)
                                                 : fmt::format(R"(["{}", {}])", name, argument);
                  // For "Shop.Open" with the argument 5, the template reads {"Button": {"clicked":
                  // [["Shop.Open", 5]]}}; without an argument the inner list is just the name in
                  // quotes.
                  const auto caller = TemplateFrom<Button>(
                      fmt::format(R"({{"Button": {{"clicked": [{}]}}}})", wiring));
                  // Made under the target, so that the wiring is resolved from there. Held by a
                  // Ref because the operation may destroy the target, and the button with it.
                  const Ref<Button> button = Instantiate(caller, *target);
                  button->clicked.Raise();
                  // Tested again after the call for that reason; if the button is still there, it
                  // is removed so that it doesn't stay on the screen.
                  if (button) button->GetObject().Discard();
                  flow.GetGame().Frame();
                });

const Verb dispatch(
    "dispatch", "RECORD [JSON]", "on the client's event bus, past the server",
    [](Flow& flow, Step& step) {
      // The first word names the record, and the rest of the step is read as its content.
      ReadCommand(flow, step.Word(), step).Dispatch(flow.GetPhone().Service<GameEventDispatcher>());
      flow.GetGame().Frame();
    });

const Verb request("client sends", "REQUEST [JSON]", "to the server, as a screen would",
                   [](Flow& flow, Step& step) {
                     const AnyCommand command = ReadCommand(flow, step.Word(), step);
                     flow.GetPhone().Service<NetworkedConnection>().SendCommand(command);
                     // Plays a tenth of a second so that the game moves on after sending; it
                     // doesn't wait for an answer.
                     flow.GetGame().Play(0.1);
                   });
const Verb askForMatch("client plays", "REQUEST [JSON]",
                       "asks for a match, as a mode's screen would", [](Flow& flow, Step& step) {
                         const AnyCommand command = ReadCommand(flow, step.Word(), step);
                         // Goes through the PresenceManager and not straight to the connection as
                         // "client sends" does, and doesn't wait for the match to begin.
                         flow.GetPhone().Service<PresenceManager>().PlayGame(command);
                       });
}  // namespace
}  // namespace harness
