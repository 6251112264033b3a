#include "presets/PresetsFile.h"

#include "core/NyGlobal.h"
#include "core/WarningMessage.h"
#include "core/files/NyFile.h"
#include "core/files/NyFileLock.h"
#include "core/files/Paths.h"
#include "presets/PresetTree.h"

namespace {

class PresetsFiles {
public:
    PresetsFile& Get(const NyString& prefix, const NyString& path)
    {
        const NyLockGuard guard(lock);
        for (const auto& file : files) {
            if (file->path == path)
                return *file;
        }
        files.Append(std::make_unique<PresetsFile>(prefix, path));
        return *files.Last();
    }

private:
    NyLock lock;
    NyList<std::unique_ptr<PresetsFile>> files;
};

constinit NyGlobal<PresetsFiles> presetsFiles;

// A folder above that of the maker.
NyString GetOlderPath(const NyString& path)
{
    return CombinePath(GetPathDirectory(GetPathDirectory(path)), GetFileName(path));
}

} // namespace

PresetsFile& PresetsFile::Get(const NyString& prefix)
{
    if (prefix.IsEmpty())
        throw NyException(NyError::InvalidArgument, "Presets without a name have no file.");
    const NyString folder = NyFile::GetSystemPath(NyFile::SystemPathKind::UserData);
    return presetsFiles->Get(prefix, CombinePath(folder, prefix + "presets.xml"));
}

PresetsFile::PresetsFile(const NyString& prefix, const NyString& filePath)
    : path(filePath)
    , rootName(prefix + "presets")
    , olderPath(GetOlderPath(filePath))
{
}

PresetsFile::Version::Version(const NyString& file)
{
    struct stat status;
    if (stat(ToSystemPath(file).c_str(), &status) != 0)
        return;
    inode = status.st_ino;
    size = status.st_size;
    seconds = status.st_mtim.tv_sec;
    nanoseconds = status.st_mtim.tv_nsec;
}

bool PresetsFile::Read(const std::function<void(const NyXmlItem& root)>& visit)
{
    const NyLockGuard guard(lock);
    TakeOverOlderFile();
    try {
        Load();
    } catch (const NyException&) {
        return false;
    }
    visit(root);
    return true;
}

void PresetsFile::Change(const std::function<void(NyXmlItem& root)>& change)
{
    const NyLockGuard guard(lock);
    TakeOverOlderFile();
    NyFile::CreatePath(GetPathDirectory(path));
    const NyFileLock otherProcesses(GetLockPath());
    LoadToChange();
    change(root);
    CompressPresets(root);
    Save();
}

// Beside the file itself: others may know it by a link of another name.
NyString PresetsFile::GetLockPath() const
{
    return NyFile::FollowLinks(path) + ".lock";
}

void PresetsFile::Load()
{
    const Version current(path);
    if (loaded == current)
        return;
    loaded.reset();
    root.Clear();
    root.name = rootName;
    if (!NyFile::IsMissing(path) && root.LoadFromFile(path) != NyXmlItem::WholeDocument)
        throw NyException::InvalidContents("The presets file is not complete.");
    loaded = current;
}

// Reads the file in any case: the tree must be the one that is on the disk now.
void PresetsFile::LoadToChange()
{
    loaded.reset();
    root.name = rootName;
    const NyString kept = root.LoadToChange(path);
    if (kept.IsEmpty())
        return;
    root.name = rootName;
    ShowWarningMessage(FormatText(
        Translate("Presets file \"{0}\" could not be read. It has been kept as \"{1}\"."), path, kept));
}

void PresetsFile::Save()
{
    root.SaveToFile(path, NyXmlLayout::Indented);
    loaded = Version(path);
}

// Beside the file itself. One may be a link to the other.
bool PresetsFile::HasOlderFile() const
{
    const Version older(olderPath);
    const Version current(path);
    return older.inode != 0 && current.inode != 0 && older != current;
}

// Waits until there is a file to take the presets to. When that fails the older file stays for the next time.
void PresetsFile::TakeOverOlderFile()
{
    if (!HasOlderFile())
        return;
    GuardEntrance("Merge older presets", [this] {
        const NyFileLock otherProcesses(GetLockPath());
        if (HasOlderFile()) // a file that another process saves meanwhile looks like two
            MergeOlderFile();
    });
}

void PresetsFile::MergeOlderFile()
{
    NyXmlItem older;
    if (older.LoadFromFile(olderPath) != NyXmlItem::WholeDocument)
        return;
    Load();
    loaded.reset();
    if (MergePresets(root, older, 0) > 0)
        Save();
    // A preset that was skipped for its name may be another one.
    if (HoldsPresetsOf(root, older))
        NyFile::Delete(olderPath);
    else
        NyFile::SetAside(olderPath, "merged");
}
