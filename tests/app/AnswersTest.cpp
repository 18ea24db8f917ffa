/*
 * Sends the client answers that it never asked for, first empty and then filled, and again after a
 * log-out. The database services must stay loaded meanwhile, no caught exception may be in the
 * log, and after another log-out each service must be able to load again.
 */
#include "data/DatabaseService.h"
#include "tests/progression/ProgressTest.h"
#include "tests/protocol/FilledRecord.h"

namespace {
/// Answers that nobody has asked for, with nothing in them or with things that nobody knows.
class AnswersTest : public ProgressTest {
 protected:
  // Goes by the name: a command "FooResponse" is an answer, "FooRequest" and "TestFooResponse" are
  // not.
  static bool IsAnswer(const TypeInfo& type) {
    const std::string_view name = type.name;
    return (type.flags & IsCommand) && name.find("Res") != name.npos &&
           name.find("Request") == name.npos && !name.starts_with("Test");
  }
  // The filler puts something into the error and result fields too. This resets them, also in
  // nested results, so that the answer doesn't pass for a failure. A field named `Error` must be a
  // string, as the cast checks nothing.
  static void MakeSuccess(const TypeInfo& type, void* record) {
    for (const FieldInfo& field : type.fields) {
      const TypeInfo& of = field.Type();
      void* value = field.In(record);
      if (field.name == "Error") static_cast<std::string*>(value)->clear();
      if (!field.name.starts_with("Result")) continue;
      if (of.kind == TypeInfo::Kind::Enum) StoreInteger(of, value, 0);
      if (of.kind == TypeInfo::Kind::Record) MakeSuccess(of, value);
    }
  }
  void HearAll(bool filled) {
    for (const TypeInfo* type : AllRecords()) {
      if (!IsAnswer(*type)) continue;
      const std::shared_ptr<void> record(type->make(), type->free);
      if (filled) RecordFiller().Fill(*type, record.get());
      if (filled) MakeSuccess(*type, record.get());
      AnyCommand(record, *type).Dispatch(Service<GameEventDispatcher>());
    }
  }
};

TEST_F(AnswersTest, NoneBreaksAnything) {
  HearAll(false);
  for (auto* service : ServiceLocator::I()->GetAll<IDatabaseService>(DataServices::All(), &view)) {
    EXPECT_TRUE(service->IsLoaded()) << TypeName(typeid(*service));
  }
  // The second round meets what the first has left behind.
  for (int time = 0; time < 2; ++time) {
    HearAll(true);
    Frame();
  }
  view.DispatchEvent(PlayerLogOut{});
  HearAll(false);
  HearAll(true);
  Skip(1);
  EXPECT_EQ(Logged("Exception caught"), 0);

  view.DispatchEvent(PlayerLogOut{});
  for (auto* service : ServiceLocator::I()->GetAll<IDatabaseService>(DataServices::All(), &view)) {
    service->Load();
    EXPECT_TRUE(PlayUntil([&] { return service->IsLoaded(); })) << TypeName(typeid(*service));
  }
}
}  // namespace
