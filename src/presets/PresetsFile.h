#pragma once

#include "core/threads/NyLock.h"
#include "io/xml/NyXmlItem.h"

#include <functional>
#include <optional>

#include <sys/stat.h>

// A presets file of the user. All that keep their presets in it, in any instance of the plug-in, share this
// object; while the file changes, other processes wait. The functions given to it must not call an owner of
// presets, whose own locks may be held by somebody who waits here.
class PresetsFile {
public:
    // The prefix stands before the names of the file and of its root. An empty one would mean a file of
    // somebody else, and throws.
    static PresetsFile& Get(const NyString& prefix);

    PresetsFile(const NyString& prefix, const NyString& filePath);

    // Without a file the tree is empty. False, and no visit, when there is one that cannot be read.
    bool Read(const std::function<void(const NyXmlItem& root)>& visit);
    // Changes what the file holds by now, so that nothing is lost that others have added, and saves it. When
    // anything throws, the file stays as it was. But a damaged file is renamed first, and the user told: it
    // is kept beside the new one.
    void Change(const std::function<void(NyXmlItem& root)>& change);

    const NyString path;
    const NyString rootName; // of a new file

private:
    // Tells whether a file is still the one that was read.
    struct Version {
        explicit Version(const NyString& file);
        bool operator==(const Version&) const = default;

        ino_t inode = 0; // 0 when there is no file
        off_t size = 0;
        time_t seconds = 0;
        long nanoseconds = 0;
    };

    NyString GetLockPath() const;
    void Load();
    void LoadToChange();
    void Save();
    bool HasOlderFile() const;
    void TakeOverOlderFile();
    void MergeOlderFile();

    const NyString olderPath; // where earlier versions of the product kept the file
    NyLock lock;
    NyXmlItem root;
    std::optional<Version> loaded; // what the tree was read from, while it holds just that
};
