#pragma once

#include "engine/Math.h"
#include "engine/device/DateTime.h"
#include "protocol/players/PlayerInfoAndStats.h"
#include "ui/binding/DataElement.h"

// What isn't about anything in particular: numbers, texts, times.

class BoolDataElement : public DataElementOf<BoolDataElement> {
 public:
  explicit BoolDataElement(bool value) : _value(value) {}
  bool Value() const { return _value; }

 private:
  std::string DataToString() const override;
  bool _value;
};

class IntDataElement : public DataElementOf<IntDataElement> {
 public:
  explicit IntDataElement(int32_t value) : _value(value) {}
  /// Takes over the bits: what is too large becomes negative.
  explicit IntDataElement(uint32_t value) : _value(int32_t(value)) {}
  int32_t Value() const { return _value; }

 private:
  std::string DataToString() const override;
  int32_t _value;
};

class StringDataElement : public DataElementOf<StringDataElement> {
 public:
  explicit StringDataElement(std::string value) : _value(std::move(value)) {}
  const std::string& Value() const { return _value; }

 private:
  std::string DataToString() const override;
  std::string _value;
};

/// A player's title, which not everybody has.
class TitleDataElement : public DataElementOf<TitleDataElement> {
 public:
  explicit TitleDataElement(std::string title) : _title(std::move(title)) {}
  const std::string& Title() const { return _title; }

 private:
  std::string DataToString() const override;
  std::string _title;
};

class PlayerNameDataElement : public DataElementOf<PlayerNameDataElement> {
 public:
  explicit PlayerNameDataElement(PlayerNameAndHash nameAndHash)
      : _nameAndHash(std::move(nameAndHash)) {}
  /// A player who has chosen no name gets one of the game's, in the current language.
  explicit PlayerNameDataElement(const PlayerInfoAndStats& player);
  const PlayerNameAndHash& NameAndHash() const { return _nameAndHash; }

 private:
  std::string DataToString() const override;
  PlayerNameAndHash _nameAndHash;
};

/// In UTC.
class TimeDataElement : public DataElementOf<TimeDataElement> {
 public:
  explicit TimeDataElement(DateTime time) : _time(time) {}
  DateTime Time() const { return _time; }

 private:
  std::string DataToString() const override;
  DateTime _time;
};

/// How much of something is done.
class ProgressDataElement : public DataElementOf<ProgressDataElement> {
 public:
  ProgressDataElement(int64_t progress, int64_t max) : _progress(progress), _max(max) {}
  int64_t Progress() const { return _progress; }
  int64_t Max() const { return _max; }

 private:
  std::string DataToString() const override;
  int64_t _progress;
  int64_t _max;
};

class Vector3DataElement : public DataElementOf<Vector3DataElement> {
 public:
  explicit Vector3DataElement(Vec3 value) : _value(value) {}
  Vec3 Value() const { return _value; }

 private:
  std::string DataToString() const override;
  Vec3 _value;
};

/// A turn in space, in degrees about x, y and z like all of ours.
class QuaternionDataElement : public DataElementOf<QuaternionDataElement> {
 public:
  explicit QuaternionDataElement(Vec3 degrees) : _value(degrees) {}
  Vec3 Value() const { return _value; }

 private:
  std::string DataToString() const override;
  Vec3 _value;
};
