#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/ServiceLocator.h"
#include "engine/scene/Template.h"

class UiRoot;

/// How a screen is asked for, if not in the usual way.
struct ScreenOptions {
  /// Whoever asks for its type later gets the same one. Otherwise each request makes a new one.
  bool Registered = true;
  /// The root of the screen right above which it is to lie; without one it lies above all.
  Ref<UiRoot> OriginCanvas;
  /// Called instead of the action when there is no such screen. Whoever waits for the screen gives
  /// one, and is then called either way. Other requests are dropped while the same screen is being
  /// loaded, so that a double tap opens it once.
  std::function<void()> OnFailed;
};

// A screen's template is asked for, and the screen has been made from it.
struct ScreenLoadBegan {
  std::string Name;
};
struct ScreenLoadEnded {
  std::string Name;
};

/// A screen has closed.
struct ScreenClosedEvent {
  Ref<Object> Screen;
};

/// Opens screens by their type; the template of `ShopScreen` is `Screens/ShopScreen`:
///
///     GetService<ScreenManager>()->Get<ShopScreen>([](ShopScreen& shop) { shop.Open(); });
///
/// A screen arrives switched off, under the scene's node "SafeArea", above the earlier ones; one
/// that is open comes forward, unless it is set aside. It is gone with its scene. One whose
/// template names a layer of `content/SortingLayers.jsonc`, as pop-ups do, keeps to that.
///
/// Code in a layer below the screen's asks for an interface of it, which names it in `kScreen`.
class ScreenManager : public Component, public IContainerService {
 public:
  /// Calls back within this call when the screen is there already, else once it is loaded.
  template <class T>
  void Get(std::function<void(std::type_identity_t<T>&)> inAction = {},
           ScreenOptions options = {}) {
    Get(TypeOf<T>(), Untyped<T>(std::move(inAction)), std::move(options));
  }
  void Get(const ComponentType& type, std::function<void(Component&)> inAction,
           ScreenOptions options = {});

  /// Lasts until the screen that `open` switches on is gone, or couldn't be had:
  ///
  ///     co_await screens->Show<ShopScreen>([](ShopScreen& shop) { shop.Open(); });
  template <class T>
  Task Show(std::function<void(std::type_identity_t<T>&)> open, ScreenOptions options = {}) {
    return Show(&TypeOf<T>(), Untyped<T>(std::move(open)), std::move(options));
  }

  /// False: there is none, and nothing is loaded. An open one stays where it is.
  template <class T>
  bool TryGet(std::function<void(std::type_identity_t<T>&)> inAction = {}) {
    return TryGet(TypeOf<T>(), Untyped<T>(std::move(inAction)));
  }

  /// For a screen that closes: it stays as it is until this has ended, which is at once unless a
  /// whole screen opens over it.
  Task Covered();

  /// For screens that are a part of another one.
  void Register(Component& instance);
  void BringToTop(Object& screen) { Sort(screen, {}); }
  /// It is still there, but not for long.
  static bool IsLeaving(const Object& object);
  /// It is open, and lies below an `ISetsScreensAside`.
  bool IsSetAside(const Object& screen);
  /// The open screens that lie over the scene and its pages, each an `ICoversMenu`. The latest is
  /// the last.
  std::vector<Object*> Covers();
  /// What the screens lie on; null between two scenes.
  Object* SafeAreaParent();
  /// Forgets all screens.
  void Unload() { _screens.clear(); }

 private:
  using Action = std::function<void(Component&)>;
  struct Request {
    Action action;
    ScreenOptions options;
  };

  template <class T>
  static const ComponentType& TypeOf() {
    if constexpr (std::is_base_of_v<Component, T>) {
      return ComponentType::Of<T>();
    } else {
      return Named(T::kScreen);
    }
  }
  static const ComponentType& Named(std::string_view screen);
  template <class T>
  static Action Untyped(std::function<void(T&)> action) {
    if (!action) return nullptr;
    return [action = std::move(action)](Component& screen) {
      if constexpr (std::is_base_of_v<Component, T>) {
        action(static_cast<T&>(screen));
      } else {
        action(*screen.As<T>());
      }
    };
  }

  Task Show(const ComponentType* type, Action open, ScreenOptions options);
  bool TryGet(const ComponentType& type, const Action& action);
  Component* Known(const ComponentType& type);

  Task Serve(const ComponentType* type, Template<> source);
  void Fail(const ComponentType& type);
  void Open(const ComponentType& type, const Template<>& source, const Request& request);
  bool IsOpeningOne() const;
  /// Neither the menu nor a part of another screen: those stay where they are.
  bool ComesForward(const Object& screen);
  void Sort(Object& screen, const Ref<UiRoot>& originCanvas);

  Object& InactiveParent();

  /// The registered ones, the latest last.
  std::vector<Ref<Component>> _screens;
  Ref<Object> _foremost;  // the last one brought to the front
  /// By the type whose template is being loaded.
  std::map<const ComponentType*, std::vector<Request>> LoadRequests;
  int layerOrder = 0;
  Ref<Object> _safeAreaParent;
  Ref<Object> _inactiveParent;
};
