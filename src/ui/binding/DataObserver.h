#pragma once

#include <memory>
#include <string>

#include "engine/scene/Object.h"
#include "ui/binding/DataElement.h"
#include "ui/binding/DataSubject.h"

/// A part of a view that shows one value of the nearest data subject above it (or on its own node).
/// A new one says how to draw, and describes its tag first, so that templates read well:
///
///     /// Shows whether a player is there.
///     class OnlineObserver : public DataObserver<BoolDataElement> {
///       void UpdateState() override { Target(_dot).SetColor(TypedData()->Value() ? _on : _off); }
///
///       Ref<Graphic> _dot = MayBeMissing;
///       Color _on, _off;
///       BOOST_DESCRIBE_CLASS(OnlineObserver, (DataObserver<BoolDataElement>), (), (),
///                            (_dataTag, _dot, _on, _off))
///     };
///
///     { "Image": "Icons[Dot]", "OnlineObserver": "IsOnline" }
///
/// It redraws when its value was published, even while it is switched off: so it can switch its own
/// node on again. But a node that was never on has no observer yet; it starts active.
template <class T = DataElement>
class DataObserver;

/// What all observers have in common, as the subjects know them.
template <>
class DataObserver<DataElement> : public Component {
 public:
  /// Found once and kept. Null: there is none above.
  DataSubject* GetDataSubject();
  /// Moves to another subject; null goes back to the nearest. A value that was found already stays.
  void SetDataSubjectOverride(DataSubject* newSubject);
  /// Redraws if the value has a newer version than the one that is shown.
  void StaleUpdate();
  /// Observers of words or numbers write them anew.
  virtual void LanguageChanged() {}

  // Derived classes use the hooks below.
  void Created() final;
  void Enabled() final;
  void Started() final;
  void Disabled() final;
  void Destroyed() final;

 protected:
  /// Draws the value. The first time may come before `ObserverAwake`.
  virtual void UpdateState() = 0;
  virtual bool TryGetData() { return false; }

  virtual void ObserverAwake() {}
  virtual void ObserverStart() {}
  virtual void ObserverOnEnable() {}
  virtual void ObserverOnDisable() {}
  virtual void ObserverOnDestroy() {}

  /// What to draw on: the component that the template names, or else the one beside the observer.
  template <class C>
  C& Target(Ref<C>& named) const {
    HasTarget(named);
    return *named;
  }
  template <class C>
  bool HasTarget(Ref<C>& named) const {
    if (named) return true;
    if constexpr (std::is_same_v<C, Object>) {
      named = GetObject();
    } else {
      named = GetObject().Get<C>();
    }
    return bool(named);
  }

  void Redraw() {
    if (_data) UpdateState();
  }
  bool ForceRefresh() const { return _version < 0; }

  std::string _dataTag;
  std::shared_ptr<DataElement> _data;
  Ref<DataSubject> _dataSubject;

 private:
  void Bind();

  Ref<DataSubject> _dataSubjectOverride = MayBeMissing;
  int32_t _version = 0;  // the one that is shown

  BOOST_DESCRIBE_CLASS(DataObserver, (Component), (), (), (_dataSubjectOverride))
};

template <class T>
class DataObserver : public DataObserver<DataElement> {
 public:
  /// Null until it was published. Inside `UpdateState` it is there.
  T* TypedData() const { return static_cast<T*>(_data.get()); }

 protected:
  bool TryGetData() override {
    // The subject never replaces an element, so the first that is found serves for good.
    if (_data && !ForceRefresh()) return true;
    _data = _dataSubject ? _dataSubject->template Get<T>(_dataTag) : nullptr;
    return _data != nullptr;
  }

  BOOST_DESCRIBE_CLASS(DataObserver, (DataObserver<DataElement>), (), (), ())
};
