#pragma once

#include "engine/reflect/Json.h"

/// Gives every field of a record, at any depth, a value that is neither its default nor another
/// field's.
class RecordFiller {
 public:
  void Fill(const TypeInfo& type, void* value, int depth = 0) {
    const int number = ++_last;
    switch (type.kind) {
      case TypeInfo::Kind::Bool:
        *static_cast<bool*>(value) = !*static_cast<bool*>(value);
        break;
      case TypeInfo::Kind::Int:
        // More digits than a double has.
        StoreInteger(type, value, type.size == 8 ? INT64_MIN + number : -number);
        break;
      case TypeInfo::Kind::Unsigned:
        if (type.size == 8) {
          *static_cast<uint64_t*>(value) = UINT64_MAX - uint64_t(number);
        } else {
          StoreInteger(type, value, number);
        }
        break;
      case TypeInfo::Kind::Enum: {
        const int64_t before = ReadInteger(type, value);
        for (const EnumValue& each : type.values) {
          if (each.value != before) StoreInteger(type, value, each.value);
        }
        break;
      }
      case TypeInfo::Kind::Float:
      case TypeInfo::Kind::Custom:
        FillFromJson(type, value, number);
        break;
      case TypeInfo::Kind::Text:
        *static_cast<std::string*>(value) =
            fmt::format("{} \"é\" \\ <b>\n\x01 \xF0\x9F\x90\xB8", number);
        break;
      case TypeInfo::Kind::Record:
        for (const FieldInfo& field : type.fields) Fill(field.Type(), field.In(value), depth + 1);
        break;
      case TypeInfo::Kind::List:
        // Records within themselves end here.
        type.list->resize(value, depth > 8 ? 0 : 2);
        for (size_t i = 0; i < type.list->size(value); ++i) {
          Fill(type.list->item(), type.list->at(value, i), depth + 1);
        }
        break;
      case TypeInfo::Kind::Map:
        // One entry: hash maps keep no order.
        Fill(type.map->item(), type.map->add(value, "1"), depth + 1);
        break;
      case TypeInfo::Kind::Optional:
        Fill(type.holder->item(), type.holder->fill(value), depth + 1);
        break;
      default:
        ADD_FAILURE() << type.name << " can't travel";
    }
  }

 private:
  /// For types with a form of their own: the first that they take.
  static void FillFromJson(const TypeInfo& type, void* value, int number) {
    for (const std::string& text :
         {fmt::format("{}.25", number), fmt::format("\"2026-12-24T18:30:00.{:07}Z\"", number),
          fmt::format("[{}.5, 1]", number), fmt::format("[{}.5, 1, 0.25, 0.5]", number)}) {
      const JsonDocument json(text);
      if (type.read ? type.read(json.Root(), value) : ReadJson(json.Root(), type, value)) return;
    }
  }

  int _last = 0;
};
