#pragma once

#include "ui/binding/DataSubject.h"

// Subjects that fill the buttons of game modes by themselves. Each has a title that tells the kind
// of mode, and an untagged text with its name.

/// The run: its picture, and as "Reward" what it earns, if "ParsedRewardSuccessfully". One that is
/// over may have "ClaimableRewards".
class CentralCircuitDataSubject : public DataSubject {
 public:
  void Started() override;

 private:
  void LanguageChanged() override { Publish(); }
  void Publish();

  BOOST_DESCRIBE_CLASS(CentralCircuitDataSubject, (DataSubject), (), (), ())
};

/// Today's challenge: its picture, and the time of the next one.
class DailyChallengeDataSubject : public DataSubject {
 public:
  void Created() override;

 private:
  void Publish();

  BOOST_DESCRIBE_CLASS(DailyChallengeDataSubject, (DataSubject), (), (), ())
};
