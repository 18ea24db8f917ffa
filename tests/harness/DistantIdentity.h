#pragma once

#include "engine/device/LocalIdentity.h"
#include "engine/scene/Task.h"

namespace harness {

/// The way from a phone to the identity provider.
struct IdentityLine {
  Seconds delay = 0;
  bool isSilent = false;  // what is asked is heard once it isn't any more
  bool isBroken = false;
};

/// The local identity provider, at the other end of a line that may be slow, silent or broken.
class DistantIdentity : public LocalIdentity {
 public:
  DistantIdentity(const std::filesystem::path& folder, const IdentityLine& line)
      : LocalIdentity(folder), _line(line) {}

  Future<std::string> CheckDependencies() override;
  Future<std::string> Token(User user, bool fresh) override;
  Future<IdentityResult> Link(User user, IdentityCredential credential) override;
  Future<IdentityResult> Unlink(User user, std::string providerId) override;
  Future<IdentityResult> Delete(User user) override;

 protected:
  Future<IdentityResult> FindGuest() override;
  Future<IdentityResult> FindLinked(IdentityCredential credential) override;

 private:
  template <class T>
  Future<T> Ask(std::function<Future<T>()> question);

  const IdentityLine& _line;
};

}  // namespace harness
