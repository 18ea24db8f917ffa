#pragma once

#include "ui/binding/DataSubject.h"

/// For trying out observers without a screen: a title that a button changes.
class TestDataSubject : public DataSubject {
 public:
  void Created() override;
  void OnClickTest();

  BOOST_DESCRIBE_CLASS(TestDataSubject, (DataSubject), (OnClickTest), (), ())
};
