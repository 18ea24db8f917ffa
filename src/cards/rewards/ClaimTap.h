#pragma once

class Object;

/// Whether a tap on a view claims a reward. What is claimed is explained from then on, but not to
/// the second half of a double tap.
class ClaimTap {
 public:
  void Set(const Object& view, bool claims);
  bool Claims() const { return _claims; }

 private:
  bool _claims = false;
};
