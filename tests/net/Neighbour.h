#pragma once

#include <filesystem>

#include "engine/Background.h"
#include "engine/device/IdentityToken.h"
#include "engine/net/DirectListener.h"
#include "protocol/Command.h"

/// Somebody else's client of the same server, word by word. `folder` holds the server's key.
class Neighbour {
 public:
  explicit Neighbour(const std::filesystem::path& folder) {
    const IdentityToken token{.userId = "neighbour",
                              .expires = DateTime::UtcNow() + TimeSpan::FromHours(1)};
    Send("SessionStartRequest", fmt::format(R"({{"Uid":"neighbour","Token":"{}"}})",
                                            token.Sign(LocalIdentityKey(folder))));
    EXPECT_TRUE(Hears("ChangeSceneCommand"));
  }
  ~Neighbour() { _line->Close(); }

  void Send(const AnyCommand& command) { Send(command.Name(), command.ToJson()); }
  /// After what he heard last time, once all that is on its way has arrived.
  bool Hears(const char* text) {
    Background::Finish();
    const size_t at = _heard.find(text);
    if (at != _heard.npos) _heard.erase(0, at + 1);
    return at != _heard.npos;
  }

 private:
  void Send(std::string_view name, std::string_view data) {
    _line->Send(fmt::format(R"({{"command_type":"{}","command_data":{}}})", name, data));
  }

  std::string _heard;
  std::shared_ptr<DirectListener::Line> _line =
      DirectListener::Line::Open([this](std::string text) { _heard += text; });
};
