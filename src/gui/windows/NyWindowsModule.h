#pragma once

#include "gui/windows/NyWindows.h"
#include "io/NyModule.h"

// The module of a library that has windows. It makes the window manager, or shares that of the Ny library
// which has loaded it.
class NyWindowsModule : public NyModule {
public:
    NyWindowsModule();

    // Of the product, with its maker.
    virtual NyString GetFullName() const { return name; }

    // Both on the GUI thread, the second before that ends. The first does nothing while there is a window
    // manager; the second spares one that was taken over.
    void CreateWindows(NyDesktop& desktop, NyWindowServices windowServices);
    void DestroyWindows() { ownWindows.reset(); }

    // The loaded library draws with our window manager.
    void DLLLoaded(NyDynamicLibrary& library) override;

protected:
    // For a library that brings styles.
    virtual int CreateStyle(const NyString& /*styleName*/) { return 0; }
    virtual void RegisterStyle(bool /*registers*/) { }

private:
    std::unique_ptr<NyWindows> ownWindows;
};
