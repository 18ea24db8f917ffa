#pragma once

#include <filesystem>

#include "engine/device/IdentityToken.h"
#include "engine/net/WebSocket.h"
#include "protocol/Command.h"
#include "server/GameServer.h"
#include "tests/engine/Waiting.h"

/// Somebody else's client of the same server, word by word.
class Neighbour {
 public:
  Neighbour(const server::GameServer& server, const std::filesystem::path& folder) {
    std::string error;
    _socket = WebSocket::Create(server.Url() + "/connect", error);
    _socket->OnMessage([this](std::string_view text) { _heard += text; });
    _socket->Open();
    EXPECT_TRUE(WaitUntil([this] { return _socket->GetState() == WebSocket::State::Open; }));
    const IdentityToken token{.userId = "neighbour",
                              .expires = DateTime::UtcNow() + TimeSpan::FromHours(1)};
    _socket->Send(fmt::format(
        R"({{"command_type":"SessionStartRequest","command_data":{{"Uid":"neighbour","Token":"{}"}}}})",
        token.Sign(LocalIdentityKey(folder))));
    EXPECT_TRUE(Hears("ChangeSceneCommand"));
  }
  void Send(const AnyCommand& command) {
    _socket->Send(fmt::format(R"({{"command_type":"{}","command_data":{}}})", command.Name(),
                              command.ToJson()));
  }
  /// After what he has heard the last time.
  bool Hears(const char* text) {
    size_t at = _heard.npos;
    WaitUntil([&] {
      _socket->DeliverMessages();
      at = _heard.find(text);
      return at != _heard.npos;
    });
    if (at != _heard.npos) _heard.erase(0, at + 1);
    return at != _heard.npos;
  }

 private:
  std::unique_ptr<WebSocket> _socket;
  std::string _heard;
};
