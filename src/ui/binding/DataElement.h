#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>

/// One value that a view shows: typed, with a tag that tells it from others of its type, and a
/// version that rises at each change. Observers go by the version alone; they never compare values.
///
/// A new kind is a small class with its fields, a constructor, getters and the debug text:
///
///     class TitleDataElement : public DataElementOf<TitleDataElement> { ... };
class DataElement {
 public:
  virtual ~DataElement() = default;

  const std::string& DataTag() const { return _dataTag; }
  /// Once: an element keeps its first tag.
  void SetDataTag(std::string_view tag);
  int32_t Version() const { return _version; }

  /// Says that a value was changed in place. Observers look when the element is published again.
  void MarkStale() { ++_version; }
  /// Takes the values of another one of the same class, and keeps the tag.
  void UpdateWith(const DataElement& other);
  /// With the same tag and version. Lists are shared.
  virtual std::shared_ptr<DataElement> ShallowCopy() const = 0;

  std::string ClassName() const;
  std::string ToString() const;

 protected:
  DataElement() = default;
  DataElement(const DataElement&) = default;
  /// Assigning passes on values; tag and version are an element's own.
  DataElement& operator=(const DataElement&) { return *this; }

  /// The values as text, for the log and the debugger.
  virtual std::string DataToString() const = 0;
  virtual void UpdateWithInternal(const DataElement& other) = 0;

 private:
  std::string _dataTag;
  int32_t _version = 1;
};

/// Copies an element by its class's own copy constructor and assignment.
template <class Self>
class DataElementOf : public DataElement {
 public:
  std::shared_ptr<DataElement> ShallowCopy() const override {
    return std::make_shared<Self>(static_cast<const Self&>(*this));
  }

 protected:
  void UpdateWithInternal(const DataElement& other) override {
    static_cast<Self&>(*this) = static_cast<const Self&>(other);
  }
};
