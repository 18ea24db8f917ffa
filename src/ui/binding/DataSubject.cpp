/*
 * Holds a view's elements and brings its observers up to date at the end of a frame. Set changes
 * or adds an element and raises the revision; AfterFrame compares that number with the one last
 * shown and, if they differ, lets each attached observer check its own element's version.
 */
#include "ui/binding/DataSubject.h"

#include "engine/reflect/Register.h"
#include "engine/scene/Guard.h"
#include "ui/binding/DataObserver.h"

REGISTER_COMPONENT(DataSubject);

std::shared_ptr<DataElement> DataSubject::Find(const std::type_info& type,
                                               std::string_view tag) const {
  for (const Entry& entry : _data) {
    const DataElement& element = *entry.element;
    // One tag can serve several classes: an int element and a string element that are both tagged
    // "Rank" are separate entries.
    if (entry.tag == tag && typeid(element) == type) return entry.element;
  }
  return nullptr;
}

void DataSubject::Set(const DataElement& newData, std::string_view tag) {
  ++_revision;
  if (auto known = Find(typeid(newData), tag)) return known->UpdateWith(newData);
  auto element = newData.ShallowCopy();
  element->SetDataTag(tag);
  _data.push_back({std::string(tag), std::move(element)});
}

void DataSubject::CopyData(const DataSubject* source) {
  if (!source) return;
  // By value: the source may be this one.
  for (const Entry& entry : std::vector(source->_data)) {
    Set(*entry.element, entry.element->DataTag());
  }
}

void DataSubject::ClearData() {
  _data.clear();
  ++_revision;
}

std::string DataSubject::ToString() const {
  std::string text = "{\n";
  for (const Entry& entry : _data) text += entry.Key() + " : " + entry.element->ToString() + "\n";
  return text + "}";
}

void DataSubject::Attach(DataObserver<>& observer) {
  _observers.push_back(observer);
}

void DataSubject::Detach(DataObserver<>& observer) {
  const auto found = std::find(_observers.begin(), _observers.end(), Ref(observer));
  if (found != _observers.end()) _observers.erase(found);
}

void DataSubject::AfterFrame() {
  // Comes before Notify, so that words published anew by LanguageChanged are drawn in this same
  // frame.
  if (_language != Texts::Revision()) TellLanguage();
  if (_shownRevision != _revision) Notify();
}

void DataSubject::Notify() {
  // First, so that what a redraw publishes is seen in the next frame.
  _shownRevision = _revision;
  ForObservers(&DataObserver<>::StaleUpdate);
}

void DataSubject::TellLanguage() {
  _language = Texts::Revision();
  LanguageChanged();
  ForObservers(&DataObserver<>::LanguageChanged);
}

void DataSubject::ForObservers(void (DataObserver<>::*call)()) {
  // Redraws may create and destroy observers.
  _toNotify = _observers;
  for (const Ref<DataObserver<>>& observer : _toNotify) {
    // An observer destroyed by an earlier redraw in this loop reads as null by now. One attached
    // meanwhile isn't in the copy, but has brought itself up to date in Bind.
    if (!observer) continue;
    Guarded(observer.Get(), "a redraw", [&] { (observer.Get()->*call)(); });
  }
}
