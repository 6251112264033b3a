#pragma once

#include "bitmaps/NyAlphaMask.h"

// The pictures of the keyboard on the screen and of its button, which no style has.
struct KeyPictures {
    static const KeyPictures& Get();
    KeyPictures();

    NyAlphaMask keyboard;
    NyAlphaMask enter;
    NyAlphaMask backspace;
};
