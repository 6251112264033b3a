#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <string>
#include <vector>

namespace {

namespace fs = std::filesystem;

// The order in which the build declares the folders: each may use itself and those before it.
const std::vector<std::string> floors = [] {
    std::vector<std::string> names;
    std::ifstream build(fs::path(SOURCE_ROOT) / "CMakeLists.txt");
    const std::regex name("[a-z0-9/]+");
    std::string line;
    while (std::getline(build, line) && line.find("quellmere_floors(") == line.npos) { }
    while (std::getline(build, line)) {
        for (std::sregex_token_iterator word(line.begin(), line.end(), name), end; word != end; ++word)
            names.push_back(*word);
        if (line.find(')') != line.npos)
            break;
    }
    return names;
}();

auto FloorOf(const fs::path& file)
{
    return std::find(floors.begin(), floors.end(), file.parent_path().string());
}

// Drawers stand on the primitives, which stand on the bitmap.
bool ArePartners(const std::string& a, const std::string& b)
{
    return (a == "graphics" && b == "raster") || (a == "raster" && b == "graphics");
}

} // namespace

TEST(Architecture, NoFileIncludesFromAHigherFloor)
{
    const fs::path src = fs::path(SOURCE_ROOT) / "src";
    const std::regex include("^#include \"(.+)\"");
    ASSERT_FALSE(floors.empty());
    for (const auto& entry : fs::recursive_directory_iterator(src)) {
        if (!entry.is_regular_file())
            continue;
        const auto own = FloorOf(fs::relative(entry.path(), src));
        EXPECT_NE(own, floors.end()) << entry.path() << " lies on no floor";
        std::ifstream file(entry.path());
        std::smatch match;
        for (std::string line; std::getline(file, line);) {
            if (!std::regex_search(line, match, include))
                continue;
            const auto used = FloorOf(match[1].str());
            EXPECT_NE(used, floors.end()) << entry.path() << ": " << line;
            if (own != floors.end() && used != floors.end()) {
                EXPECT_TRUE(used <= own || ArePartners(*own, *used)) << entry.path() << ": " << line;
            }
        }
    }
}
