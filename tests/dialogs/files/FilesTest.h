#pragma once

#include "controls/containers/NyStatic.h"
#include "controls/edits/NyEdit.h"
#include "dialogs/files/NyDirectoryTreeControl.h"
#include "dialogs/files/NyFileListBox.h"
#include "tests/support/GuiTest.h"

#include <gmock/gmock.h>
#include <set>
#include <sys/prctl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

// A folder to work in, and a user who answers questions.
class FilesTest : public GuiTest {
protected:
    // Each of these deals with the next window that comes up, and keeps what it says.
    void ThenEnter(const NyString& text)
    {
        Then([this, text] {
            Read();
            Find<NyEdit>("Editor").SetText(text);
            Key(NyKey::Enter);
        });
    }
    void ThenAnswer(bool yes)
    {
        Then([this, yes] {
            Read();
            yes ? Click(Find("Button0")) : Key(NyKey::Enter);
        });
    }
    void ThenAcknowledge() { ThenAnswer(true); }

    // All below the folder, as `find` would print it. Links are not followed.
    std::set<std::string> OnDisk() const
    {
        std::set<std::string> paths;
        for (const auto& entry : fs::recursive_directory_iterator(disk / ""))
            paths.insert(entry.path().lexically_relative(disk / ""));
        return paths;
    }
    static std::string Shown(const NyFileListBox& list)
    {
        NyStringList texts;
        for (int i = 0; i < list.GetItemCount(); ++i)
            texts.Append(list.GetItem(i).GetContent()->GetText());
        return ToSystemPath(texts.Join("|"));
    }
    static std::string Shown(const NyDirectoryTreeControl& tree)
    {
        NyStringList texts;
        for (int i = 0; i < tree.CountRows(); ++i)
            texts.Append(tree.GetItemAtIndex(i)->GetContent()->GetText());
        return ToSystemPath(texts.Join("|"));
    }

    TemporaryFolder disk;
    std::string said;

private:
    void Read() { said = ToSystemPath(TextOf("Info")); }
};

// Until the end of its block the folder has these rights, and a test that root runs is bound by them too.
class LimitedRights {
public:
    LimitedRights(const TemporaryFolder& disk, const std::string& name, fs::perms rights)
        : folder(disk / name)
    {
        constexpr uid_t Nobody = 65534;
        fs::permissions(disk / "", fs::perms::all);
        fs::permissions(folder, rights);
        if (isRoot)
            Become(Nobody);
    }
    ~LimitedRights()
    {
        if (isRoot)
            Become(0);
        fs::permissions(folder, fs::perms::owner_all);
    }

private:
    // Root stays the saved user, which is the way back. The leak checker must still be allowed to look in.
    static void Become(uid_t user)
    {
        EXPECT_EQ(setresuid(user, user, 0), 0);
        prctl(PR_SET_DUMPABLE, 1);
    }

    const bool isRoot = geteuid() == 0;
    const fs::path folder;
};
