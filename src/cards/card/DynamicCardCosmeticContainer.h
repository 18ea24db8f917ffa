#pragma once

#include "engine/scene/Template.h"
#include "ui/binding/DataSubject.h"

struct CosmeticPlayerInfo;

/// A view of a skin, whose subject takes it as a whole.
class ICosmeticSubject {
 public:
  virtual ~ICosmeticSubject() = default;
  virtual void ParseData(const CosmeticPlayerInfo& cosmeticInfo) = 0;
};

/// A tile that shows one skin after the other while the player scrolls, and nothing for an entry
/// without a card.
class DynamicCardCosmeticContainer : public Component {
 public:
  void SetSubjectData(const CosmeticPlayerInfo& data);

  /// Null before the first skin.
  DataSubject* CardSubject() const { return instantiatedSubject.Get(); }
  /// How many views there have been.
  int Version() const { return version; }

 private:
  Template<DataSubject> cosmeticTemplate;  ///< its subject is an `ICosmeticSubject`

  Ref<DataSubject> instantiatedSubject;
  int version = 0;

  BOOST_DESCRIBE_CLASS(DynamicCardCosmeticContainer, (Component), (), (), (cosmeticTemplate))
};
