#pragma once

#include "tests/support/ScopedVariable.h"
#include "tests/support/TemporaryFolder.h"

// A temporary folder in which the library finds the settings of the user.
class SettingsFolder : public TemporaryFolder {
private:
    const ScopedVariable variable{"XDG_CONFIG_HOME", *this / ""};
};
