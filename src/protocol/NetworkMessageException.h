#pragma once

#include <cstdint>
#include <exception>

/// A command could not be sent.
class NetworkMessageException : public std::exception {
 public:
  enum class ExceptionType : int32_t {
    Generic,
    NullSocket,     ///< there is no connection
    AlertsPresent,  ///< the player has to see an alert first
  };

  explicit NetworkMessageException(ExceptionType type) : Type(type) {}
  const char* what() const noexcept override {
    return Type == ExceptionType::NullSocket      ? "NullSocket"
           : Type == ExceptionType::AlertsPresent ? "AlertsPresent"
                                                  : "Generic";
  }

  const ExceptionType Type;
};
