#pragma once

/// The environments that a game server runs in.
enum class eServerLocation { None, RemoteProd, RemoteStaging, RemoteDev, Local, Custom, Branch };
