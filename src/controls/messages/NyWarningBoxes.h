#pragma once

#include "core/NyObject.h"
#include "core/WarningMessage.h"

#include <memory>

class NyDesktop;

// While this lives, each ShowWarningMessage opens a box on the desktop. Without a window manager, as when the
// skin is missing, that is a plain one in a font of the system.
class NyWarningBoxes : public NyObject {
public:
    static std::unique_ptr<NyObject> Create(NyDesktop& desktop)
    {
        return std::make_unique<NyWarningBoxes>(desktop);
    }
    explicit NyWarningBoxes(NyDesktop& usedDesktop);
    NyWarningBoxes(const NyWarningBoxes&) = delete;
    NyWarningBoxes& operator=(const NyWarningBoxes&) = delete;
    ~NyWarningBoxes() override;

private:
    void Post(const NyString& text);

    NyDesktop& desktop;
    const NyWarningReceiver receiver = [this](const NyString& text) { Post(text); };
};
