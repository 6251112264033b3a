#pragma once

// Lets interfaces in XML name every layout and every control of the library.
void RegisterXmlElements();
