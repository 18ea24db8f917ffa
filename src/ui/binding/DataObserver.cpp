/*
 * Ties an observer to its subject when it is created, redraws it when its value has a newer
 * version than the shown one, and unties it when it is destroyed.
 */
#include "ui/binding/DataObserver.h"

DataSubject* DataObserver<>::GetDataSubject() {
  if (!_dataSubject) _dataSubject = _dataSubjectOverride;
  if (!_dataSubject) _dataSubject = FindAbove<DataSubject>();
  return _dataSubject.Get();
}

void DataObserver<>::SetDataSubjectOverride(DataSubject* newSubject) {
  if (_dataSubject) _dataSubject->Detach(*this);
  _dataSubject = newSubject;
  Bind();
}

void DataObserver<>::Bind() {
  DataSubject* subject = GetDataSubject();
  if (!subject) return;
  // An observer that was given a subject before being switched on is attached already.
  subject->Detach(*this);
  subject->Attach(*this);
  StaleUpdate();
}

void DataObserver<>::StaleUpdate() {
  if (!TryGetData() || _version >= _data->Version()) return;
  UpdateState();
  // Stored after the redraw, so that a redraw that throws leaves the old number and is tried again
  // at the next notification.
  _version = _data->Version();
}

void DataObserver<>::Created() {
  Bind();
  ObserverAwake();
}
void DataObserver<>::Enabled() {
  ObserverOnEnable();
}
void DataObserver<>::Started() {
  ObserverStart();
}
void DataObserver<>::Disabled() {
  ObserverOnDisable();
}
void DataObserver<>::Destroyed() {
  if (_dataSubject) _dataSubject->Detach(*this);
  ObserverOnDestroy();
}
