#pragma once

// The screen of the account's road has come, or gone.
struct DiscoveryRoadOpened {};
struct DiscoveryRoadClosed {};
