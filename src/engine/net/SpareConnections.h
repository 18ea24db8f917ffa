#pragma once

#include <memory>

#include "engine/net/NetStream.h"

/// Connections that a server keeps open for another request. A new one costs several round trips,
/// more than a small file takes. Belongs to the net thread.
namespace SpareConnections {

/// None, or one that may still have been closed by the server in the meantime.
std::unique_ptr<NetStream> Take(const Url& url);
/// For some seconds.
void Keep(const Url& url, std::unique_ptr<NetStream> stream);

}  // namespace SpareConnections
