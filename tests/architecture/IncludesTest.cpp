/*
 * Reads the #include lines of every regular file below src and fails where a file uses a folder
 * that comes later in the build's list of floors. FLOORS and SOURCE_ROOT have to be defined by the
 * build.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <regex>
#include <sstream>
#include <string>
#include <vector>

namespace {

namespace fs = std::filesystem;

// As the build declares them: each may use itself and those before it.
const std::vector<std::string> floors = [] {
    std::istringstream names(FLOORS);
    return std::vector<std::string>(std::istream_iterator<std::string>(names), {});
}();

// The first part of a relative path decides, so "core/NyException.h" gives core. An unknown part
// gives end().
auto FloorOf(const fs::path& file)
{
    return std::find(floors.begin(), floors.end(), file.begin()->string());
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
            // end() would count as the highest floor here, so paths that lie on none are reported
            // above and left out of the comparison.
            if (own != floors.end() && used != floors.end()) {
                EXPECT_TRUE(used <= own) << entry.path() << ": " << line;
            }
        }
    }
}
