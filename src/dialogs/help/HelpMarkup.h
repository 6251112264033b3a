#pragma once

#include "core/text/NyString.h"

class NyControl;

// Help texts are rich text with a few more tags: name, shortcut, shortcutnop, control, value, reference,
// symbol, example and range. They begin with what they describe:
//
//     <name>Gain</name> goes from <range>-48 to +48 dB</range>.

// The control that answers for this one: itself, or the first above it that does not use its parent's help.
NyControl& FindHelpControl(NyControl& control);
// What the caption buttons and the children of the control mean, each in a block of its own.
NyString CollectChildHelp(const NyControl& control);
// What the control means and how it is used, as a whole document. Empty when it has no help.
NyString ComposeHelp(NyControl& control);

// What stands between the first name tags.
NyString GetHelpTitle(const NyString& help);
// The help tags become classes of the same names.
NyString HelpTextToHtml(NyString help);
