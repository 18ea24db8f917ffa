#include "net/AppleAuthService.h"
#include "server/Service.h"

namespace server {
namespace {
AppleAuthRevokeTokenResponse RevokeAppleToken(Player&, const AppleAuthRevokeTokenRequest&) {
  return {};
}

const Service account{RevokeAppleToken};
}  // namespace
}  // namespace server
