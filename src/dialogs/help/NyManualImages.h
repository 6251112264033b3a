#pragma once

#include "bitmaps/NyBitmap.h"
#include "core/text/NyStringList.h"

class NyCaptionButton;
class NyControl;

// The pictures of a manual, in the folder "images" beside it. All are cut from one picture of the window.
//
// The folder may hold the user's own files too. So a list in it names the pictures that were written, and the
// next manual removes those and no others.
class NyManualImages {
public:
    NyManualImages(const NyString& manualFolder, NyControl& control);
    NyManualImages(const NyManualImages&) = delete;
    NyManualImages& operator=(const NyManualImages&) = delete;
    ~NyManualImages();

    // Each call writes a file of its own, and gives its address as seen from the manual.
    NyString SaveImageAsPng(const NyControl& control, const NyString& subfolder = {});
    NyString SaveCaptionButtonImage(NyControl& owner, NyCaptionButton& button);

private:
    void RemoveEarlierImages();
    NyString Save(const NyBitmap& image, const NyString& subfolder, NyString name);

    const NyString folder;
    NyBitmap windowImage;
    NyStringList written; // paths within the folder
};
