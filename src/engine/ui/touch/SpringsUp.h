#pragma once

/// A screen that comes in with a movement. What is on it can be seen meanwhile, but takes no tap
/// before it stands.
class SpringsUp {
 public:
  virtual ~SpringsUp() = default;
  virtual bool IsOpening() const = 0;
};
