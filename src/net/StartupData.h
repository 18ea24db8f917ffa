#pragma once

/// What the data services need, loaded in one batch. A session isn't ready before it is there, and
/// no scene is entered while it is due.
class IStartupData {
 public:
  virtual ~IStartupData() = default;
  virtual void RequestDatabases() = 0;
  /// They were asked for and aren't all there yet, however often the line has failed meanwhile.
  virtual bool DatabasesLoading() const = 0;
  /// At least once since the player has logged in.
  virtual bool HaveCome() const = 0;
  /// They have come and are being told, which takes some frames.
  virtual bool IsTelling() const = 0;
};
