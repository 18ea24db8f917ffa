#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/device/Texts.h"
#include "engine/scene/Object.h"
#include "ui/binding/DataElement.h"

template <class T>
class DataObserver;

/// The data of a view. Its screen or widget publishes values here; the observers on the nodes below
/// show them, each the one of its type and tag:
///
///     _data->Set(StringDataElement(player.Name), "Name");
///     _data->Set(IntDataElement(player.Rank), "Rank");
///
/// They redraw once, before the frame is drawn, however often a value was published in it.
class DataSubject : public Component {
 public:
  /// An element under the tag it was published with.
  struct Entry {
    std::string tag;
    std::shared_ptr<DataElement> element;
    /// "IntDataElement_Health"
    std::string Key() const { return element->ClassName() + "_" + tag; }
  };

  /// Stores a copy, or passes the values on to the element that is there: whoever found that one
  /// keeps seeing the latest. Observers redraw for equal values too. An element that was changed in
  /// place is published by passing itself.
  void Set(const DataElement& newData, std::string_view tag = {});

  /// The element of exactly this class, or null. It outlives its place in the subject.
  template <std::derived_from<DataElement> T>
  std::shared_ptr<T> Get(std::string_view tag) const {
    return std::static_pointer_cast<T>(Find(typeid(T), tag));
  }
  template <std::derived_from<DataElement> T>
  std::shared_ptr<T> Get() const {
    return Get<T>(std::string_view());
  }
  using Component::Get;
  template <std::derived_from<DataElement> T>
  bool TryGet(std::shared_ptr<T>& outElement, std::string_view tag = {}) const {
    return (outElement = Get<T>(tag)) != nullptr;
  }

  /// Publishes all that another subject holds; what only this one has stays.
  void CopyData(const DataSubject* source);
  /// Observers keep the elements that they found, and with them what they show.
  void ClearData();
  /// A new number whenever something was published.
  uint32_t Revision() const { return _revision; }
  /// In the order in which they were first published.
  const std::vector<Entry>& Data() const { return _data; }
  std::string ToString() const;

  void Attach(DataObserver<DataElement>& observer);
  void Detach(DataObserver<DataElement>& observer);

  void AfterFrame() final;

 protected:
  /// A subject that publishes words that code has put together does so again.
  virtual void LanguageChanged() {}

 private:
  std::shared_ptr<DataElement> Find(const std::type_info& type, std::string_view tag) const;
  void Notify();
  void TellLanguage();
  void ForObservers(void (DataObserver<DataElement>::*call)());

  std::vector<Entry> _data;
  std::vector<Ref<DataObserver<DataElement>>> _observers;
  std::vector<Ref<DataObserver<DataElement>>> _toNotify;  // a member for its memory only
  uint32_t _revision = 0;
  uint32_t _shownRevision = 0;
  uint32_t _language = Texts::Revision();

  BOOST_DESCRIBE_CLASS(DataSubject, (Component), (), (), ())
};
