#include "gui/windows/NyWindowsModule.h"

NyWindowsModule::NyWindowsModule()
{
    AddService("NyWindowsConfiguration", [](const NyCallbackArguments& arguments) {
        NyWindows::Adopt(arguments.GetPointer<NyWindows>(0));
        return 0;
    });
    AddService("NyWindowsCreateStyle", [this](const NyCallbackArguments& arguments) {
        return CreateStyle(NyString::FromCString(arguments.GetPointer<const char>(0)));
    });
    AddService("NyWindowsRegisterStyle", [this](const NyCallbackArguments& arguments) {
        RegisterStyle(arguments.GetNumber(0) != 0);
        return 0;
    });
}

void NyWindowsModule::CreateWindows(NyDesktop& desktop, NyWindowServices windowServices)
{
    if (!NyWindows::Find())
        ownWindows = std::make_unique<NyWindows>(desktop, std::move(windowServices));
}

void NyWindowsModule::DLLLoaded(NyDynamicLibrary& library)
{
    NyModule::DLLLoaded(library);
    GuardEntrance("NyWindowsModule::DLLLoaded", [&] {
        if (NyWindows* windows = NyWindows::Find())
            library.AccessService("NyWindowsConfiguration", NyCallbackArguments(windows));
    });
}
