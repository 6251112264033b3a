#pragma once

class NyControl;
class NyStyle;

// Runs the configuration window for the kind of the style. True when it has changed the style.
bool ConfigureStyle(NyStyle& style, NyControl* owner);
