#pragma once

// What a file selector consists of.
struct NyFileSelectorOptions {
    enum class FileIcons { Never, Always, UnlessAlike }; // alike: the filters allow one extension only

    bool captions = false;
    bool directoryButtons = true;
    bool fileButtons = true;
    bool directoryIcons = true;
    FileIcons fileIcons = FileIcons::UnlessAlike;
    bool showTree = true; // without it the user stays in one folder
};
