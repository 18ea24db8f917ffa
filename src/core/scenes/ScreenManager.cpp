/*
 * Finds, loads, stacks and hands out screens by component type. A request is answered from the
 * registered screens if one is usable; otherwise it waits in LoadRequests until the template is
 * there, and Serve then opens the screen under the current scene's parent and runs the action.
 * Sort gives each screen its place through layerOrder and remembers it as the foremost, which
 * Covered later looks at to see whether something is opening. The checks for leaving and set-aside
 * screens decide which of the known ones still count.
 */
#include "core/scenes/ScreenManager.h"

#include "core/GameEventDispatcher.h"
#include "core/assets/AssetLoader.h"
#include "core/scenes/CoversMenu.h"
#include "core/scenes/SceneContainer.h"
#include "core/scenes/SceneExtensions.h"
#include "core/scenes/SequenceManager.h"
#include "engine/Log.h"
#include "engine/scene/Guard.h"
#include "engine/ui/UiRoot.h"
#include "engine/ui/touch/TouchReceiver.h"

namespace {
constexpr const char* kSortingLayer = "ScreenManager";
/// Whatever presents one screen after another asks for the next one within this many frames.
constexpr int kFramesToFollow = 3;
/// One that is late because it waits for an answer doesn't keep the other open.
constexpr Seconds kLongestCovering = 1;
}  // namespace

// Looks at the object and then up through its parents, so a screen counts as leaving as soon as
// something above it, such as its scene, is doomed or closing.
bool ScreenManager::IsLeaving(const Object& object) {
  return object.IsDoomed() ||
         std::ranges::any_of(object.GetAll<IFadesAway>(), &IFadesAway::IsClosing) ||
         (object.Parent() && IsLeaving(*object.Parent()));
}

const ComponentType& ScreenManager::Named(std::string_view screen) {
  if (const ComponentType* type = ComponentType::Find(screen)) return *type;
  throw std::logic_error(fmt::format("no component is named {}", screen));
}

void ScreenManager::Get(const ComponentType& type, Action inAction, ScreenOptions options) {
  if (type.name.empty()) {
    throw std::logic_error(TypeName(*type.cppType) +
                           " is no screen: REGISTER_COMPONENT is missing in its .cpp");
  }
  Request request{std::move(inAction), std::move(options)};
  if (auto underWay = LoadRequests.find(&type); underWay != LoadRequests.end()) {
    if (request.options.OnFailed) underWay->second.push_back(std::move(request));
    return;
  }
  if (Component* screen = Known(type)) {
    // It comes in front of all that has opened since, as a new one does.
    if (ComesForward(screen->GetObject())) BringToTop(screen->GetObject());
    if (request.action) request.action(*screen);
    return;
  }
  // The entry is made before the load starts: it marks the type as under way for later requests,
  // and Serve and Fail take their requests from it.
  LoadRequests[&type].push_back(std::move(request));
  DispatchEvent(ScreenLoadBegan{type.name});
  GetService<AssetLoader>()->Load<TemplateFile>(
      {.RequestingContext = *this,
       .AssetKey = "Screens/" + type.name,
       .OnLoadSuccessAction =
           [this, &type](const std::shared_ptr<const TemplateFile>& source) {
             Run(Serve(&type, Template<>(source)));
           },
       .OnLoadFailedAction = [this, &type] { Fail(type); }});
}

Task ScreenManager::Show(const ComponentType* type, Action open, ScreenOptions options) {
  // Empty while it is on its way.
  const auto delivered = std::make_shared<std::optional<Ref<Component>>>();
  // Having OnFailed keeps this request from being dropped during a load. It replaces one given by
  // the caller and delivers a null reference, which tells failure from an answer that hasn't come
  // yet.
  options.OnFailed = [delivered] { delivered->emplace(); };
  Get(
      *type, [delivered](Component& screen) { delivered->emplace(screen); }, std::move(options));
  co_await Until([&] { return delivered->has_value(); });
  const Ref<Component> screen = **delivered;
  if (!screen) co_return;
  open(*screen);
  // The action has to have switched the screen on by now: one that is still inactive ends the wait
  // at once.
  co_await Until(
      [&] { return !screen || !screen->GetObject().IsActive() || IsLeaving(screen->GetObject()); });
}

Task ScreenManager::Covered() {
  const FrameTime& time = GetWorld().Time();
  const Seconds latest = time.now + kLongestCovering;
  // Without a running sequence quiet starts at 3, so the first pass returns at once unless a
  // screen is opening. With one it starts at 0, and three frames have to go by. A frame with
  // something opening resets the count: at 2 it falls back to 0, and three more calm frames are
  // needed. After one second the loop ends in either case.
  for (int quiet = GetService<SequenceManager>()->IsRunning() ? 0 : kFramesToFollow;
       time.now < latest; ++quiet) {
    if (IsOpeningOne()) quiet = 0;
    if (quiet >= kFramesToFollow) co_return;
    co_await NextFrame();
  }
}

bool ScreenManager::IsOpeningOne() const {
  if (!LoadRequests.empty()) return true;
  return _foremost && _foremost->IsActiveInHierarchy() &&
         std::ranges::any_of(_foremost->FindAll<IOpensOverAll>(), &IOpensOverAll::IsOpening);
}

bool ScreenManager::TryGet(const ComponentType& type, const Action& action) {
  Component* screen = Known(type);
  if (screen && action) action(*screen);
  return screen;
}

Component* ScreenManager::Known(const ComponentType& type) {
  const auto isIt = [&](const Ref<Component>& each) {
    return each && &each->GetType() == &type && !IsLeaving(each->GetObject()) &&
           !IsSetAside(each->GetObject());
  };
  // Searches from the back, so the latest registered screen of a type wins. One that is set aside
  // isn't found, which makes Get load another instead of pulling it forward.
  const auto known = std::find_if(_screens.rbegin(), _screens.rend(), isIt);
  return known == _screens.rend() ? nullptr : known->Get();
}

bool ScreenManager::IsSetAside(const Object& screen) {
  const auto isBelow = [&](const Ref<Component>& each) {
    return each && each->As<ISetsScreensAside>() && each->GetObject().IsActive() &&
           !IsLeaving(each->GetObject()) &&
           each->Get<UiRoot>()->Order() > screen.Get<UiRoot>()->Order();
  };
  // ComesForward is asked before the list is searched because it makes sure that the screen has a
  // UiRoot, whose order isBelow reads.
  return screen.IsActive() && ComesForward(screen) && std::ranges::any_of(_screens, isBelow);
}

bool ScreenManager::ComesForward(const Object& screen) {
  const auto* root = screen.Get<UiRoot>();
  return root && root->Layer() == kSortingLayer && screen.Parent() == SafeAreaParent() &&
         !screen.Get<IMenuPages>();
}

void ScreenManager::Register(Component& instance) {
  LogInfo("Created {}", instance.GetType().name);
  std::erase(_screens, nullptr);
  _screens.emplace_back(instance);
}

Task ScreenManager::Serve(const ComponentType* type, Template<> source) {
  // A template that is there already answers within the request, which may come from a screen that
  // is just being destroyed.
  co_await NextFrame();
  // Between two scenes there is no parent for the screen.
  co_await Until([this] { return SafeAreaParent() != nullptr; });
  // The requests leave the map before any of them runs: an action may ask for the same type again,
  // and must not add to the list that is being walked.
  const std::vector<Request> requests = std::exchange(LoadRequests[type], {});
  LoadRequests.erase(type);
  for (const Request& request : requests) {
    Guarded(this, "a request for a screen", [&] {
      if (!TryGet(*type, request.action)) Open(*type, source, request);
    });
  }
  DispatchEvent(ScreenLoadEnded{type->name});
}

void ScreenManager::Fail(const ComponentType& type) {
  const std::vector<Request> requests = std::exchange(LoadRequests[&type], {});
  LoadRequests.erase(&type);
  for (const Request& request : requests) {
    if (request.options.OnFailed) request.options.OnFailed();
  }
}

void ScreenManager::Open(const ComponentType& type, const Template<>& source,
                         const Request& request) {
  // Made under an inactive parent, so that it isn't active in the tree before it has been switched
  // off itself; only then does it move to the scene.
  Object& screen = Instantiate(source, InactiveParent());
  screen.SetActive(false);
  screen.SetParent(SafeAreaParent());
  screen.GetRect().SetOffsets({}, {});
  screen.GetRect().SetScale(1);
  Sort(screen, request.options.OriginCanvas);

  const auto isIt = [&](const auto& component) { return &component->GetType() == &type; };
  const auto found = std::ranges::find_if(screen.Components(), isIt);
  if (found == screen.Components().end()) {
    LogError("Screen loaded with path {}, but expected component not found: {}", screen.Name(),
             type.name);
    if (request.options.OnFailed) request.options.OnFailed();
    return;
  }
  if (request.options.Registered) Register(**found);
  if (request.action) request.action(**found);
}

void ScreenManager::Sort(Object& screen, const Ref<UiRoot>& originCanvas) {
  _foremost = screen;
  auto& root = screen.GetOrAdd<UiRoot>();
  // Some bring a layer of their own, as pop-ups do.
  if (root.OverridesSorting() && root.Layer() != kSortingLayer) return;
  root.SetOverrideSorting(true);
  root.SetLayer(originCanvas ? originCanvas->Layer() : std::string(kSortingLayer));
  // Without an origin the screen takes the next free order. With one it lies just above that: an
  // origin at 2 while layerOrder is 8 gives 3 and leaves the 8, and an origin at 9 gives 10 and
  // raises layerOrder to 11.
  root.SetOrder(originCanvas ? originCanvas->Order() + 1 : layerOrder);
  layerOrder = std::max(layerOrder, root.Order() + 1);
  screen.GetOrAdd<TouchReceiver>();
}

std::vector<Object*> ScreenManager::Covers() {
  const Object* screens = SafeAreaParent();
  if (!screens) return {};
  std::vector<Object*> covers;
  std::ranges::copy_if(screens->Children(), std::back_inserter(covers), [](const Object* screen) {
    return screen->IsActive() && screen->Get<ICoversMenu>() && !IsLeaving(*screen);
  });
  return covers;
}

Object* ScreenManager::SafeAreaParent() {
  if (_safeAreaParent && !IsLeaving(*_safeAreaParent)) return _safeAreaParent.Get();
  _safeAreaParent = nullptr;
  const Object& container = GetObject().Root();
  // Just after a change of scenes the old one is still in the tree, so there can be two
  // containers; the first that isn't leaving counts.
  const std::vector<SceneContainer*> scenes = container.FindAll<SceneContainer>();
  const auto scene = std::ranges::find_if(
      scenes, [](const SceneContainer* each) { return !IsLeaving(each->GetObject()); });
  const auto* root = (scene == scenes.end() ? container : (*scene)->GetObject()).Find<UiRoot>();
  if (!root || IsLeaving(root->GetObject())) return nullptr;
  Object* safeArea = Hierarchy_Extensions::FindInChildren(&root->GetObject(), "SafeArea");
  // In a scene without that node, screens fill the whole UI root.
  Object* parent = safeArea ? safeArea : &root->GetObject();
  // What is shown before the first scene, like an alert, must not keep the scene's screens with it.
  if (scene != scenes.end()) _safeAreaParent = parent;
  return parent;
}

Object& ScreenManager::InactiveParent() {
  if (!_inactiveParent) {
    _inactiveParent = Object::Create("Inactive", &GetObject().Root());
    _inactiveParent->SetActive(false);
    _inactiveParent->GetRect().FillParent();
  }
  return *_inactiveParent;
}
