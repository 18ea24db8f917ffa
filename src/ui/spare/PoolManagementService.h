#pragma once

#include <list>

#include "core/Singleton.h"
#include "ui/screens/WidgetPool.h"

/// Components of things that are used again. Both are also told to parts that are switched off.
class IPoolable {
 public:
  virtual ~IPoolable() = default;
  /// It is about to be shown: for the first time, or again.
  virtual void OnSpawn(bool newInstance) = 0;
  virtual void OnRecycle() = 0;
};

/// The things of one source that wait to be used again.
class RecyclePool {
 public:
  static constexpr size_t MAX_POOL_SIZE = 200;

  /// Keeps the template: a copy of what it is made from, as it is now.
  RecyclePool(Object& privateCopy, std::string name, Object& recycling);

  /// The one that has waited longest, or a new one.
  Object& GetRecycledOrInst(Under parent);
  /// A full pool destroys it. One that waits already stays as it is.
  void Recycle(Object& instance, bool reparent);

  const Ref<Object> Template;
  const std::string TemplateName;
  int SpawnCount = 0;
  std::vector<Ref<Object>> Recycled;

 private:
  Ref<Object> Recycling;
};

/// For what comes and goes many times a second: nothing is destroyed, it waits under a node that is
/// switched off, and comes back. Screens and lists are `WidgetOwner`s instead.
class PoolManagementService : public Singleton<PoolManagementService> {
 public:
  Object& Recycling();

  Object& Spawn(const WidgetSource& source, Under parent, bool activate = true);
  void RecycleWidget(const WidgetSource& source, Object& instance, bool reparent = true);
  void RecycleWidgets(const WidgetSource& source, const std::vector<Object*>& instances,
                      bool reparent = true);
  /// Sources of one name share a pool, and are all made like the first.
  RecyclePool& GetOrAddPool(const WidgetSource& source);

 private:
  struct Pool {
    WidgetSource source;
    RecyclePool pool;
  };
  std::list<Pool> pools;
  Ref<Object> _recycling;
};

/// Gives a thing that is used again the place, size and turn that it was made with.
class PoolingTransformResetter : public Component, public IPoolable {
 public:
  void OnSpawn(bool newInstance) override;
  void OnRecycle() override {}

 private:
  Vec2 _sizeDelta;
  Vec2 _anchorMin, _anchorMax;
  Vec2 _anchoredPosition;
  Vec3 _localScale;
  Vec3 _localRotation;

  BOOST_DESCRIBE_CLASS(PoolingTransformResetter, (Component), (), (), ())
};
