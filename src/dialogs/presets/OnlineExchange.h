#pragma once

#include "core/text/NyString.h"

#include <optional>

class NyControl;
class NyPresetManager;

// The page of the exchange on the maker's server. Empty while no server is configured.
NyString GetPresetExchangeAddress();

// Runs a PresetExchange on a worker, under a progress window. Gives how many presets were added, and throws
// what went wrong. Nothing when it was cancelled, by the user or because the owner goes.
std::optional<int> ExchangeOnline(const NyPresetManager& manager, const NyString& address, NyControl* owner);

// The same with the maker's server, also while the automatic exchange is off. The user is told how it went.
void ExchangeNow(const NyPresetManager& manager, NyControl& owner);
