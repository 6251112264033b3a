/*
 * Creates a folder with a unique name under the system's temporary directory, reads and writes
 * files in it by relative name, and deletes it with its contents at the end.
 */
#pragma once

#include "core/files/Paths.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

// A folder for one test, gone after it with all that the test has left in it.
class TemporaryFolder {
public:
    TemporaryFolder()
    {
        std::string pattern = std::filesystem::temp_directory_path() / "quellmere-XXXXXX";
        // Replaces the six X in place, which is why the pattern is a string that can be written
        // to.
        folder = mkdtemp(pattern.data());
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    ~TemporaryFolder() { std::filesystem::remove_all(folder); }

    std::filesystem::path operator/(const std::string& name) const { return folder / name; }
    NyString Path(const std::string& name = {}) const
    {
        // Joining an empty name would add a slash at the end, so the folder is then given as it
        // is.
        return FromSystemPath(name.empty() ? folder.native() : (folder / name).native());
    }

    void Write(const std::string& name, const std::string& contents = {}) const
    {
        // Lets a name such as "a/b.txt" be written before "a" exists.
        std::filesystem::create_directories((folder / name).parent_path());
        std::ofstream(folder / name, std::ios::binary) << contents;
    }
    std::string Read(const std::string& name) const
    {
        // A file that cannot be opened reads as empty text.
        std::ifstream file(folder / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

private:
    std::filesystem::path folder;
};
