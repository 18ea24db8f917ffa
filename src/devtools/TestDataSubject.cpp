/*
 * Sets a fixed title when created and one with a random number whenever the test button is
 * clicked.
 */
#include "devtools/TestDataSubject.h"

#include "engine/Random.h"
#include "engine/reflect/Register.h"
#include "ui/binding/ValueElements.h"

REGISTER_COMPONENT(TestDataSubject);

void TestDataSubject::Created() {
  Set(TitleDataElement("Test Title"));
}

void TestDataSubject::OnClickTest() {
  Set(TitleDataElement(fmt::format("Button Title {}", Random::Current().Int(0, 100))));
}
