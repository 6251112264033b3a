#include "tests/support/ScopedVariable.h"
#include "tests/support/TemporaryFolder.h"

#include <gtest/gtest.h>

#include <clocale>

namespace {

// With COMMA_LOCALE in the environment all tests run in a host that writes 0,5 for a half. Few systems have
// such a locale installed, so one is made from the one that all have.
class CommaLocale final : public testing::Environment {
public:
    void SetUp() override
    {
        if (!std::getenv("COMMA_LOCALE"))
            return;
        std::ifstream original("/usr/lib/locale/C.utf8/LC_NUMERIC", std::ios::binary);
        std::string numbers(std::istreambuf_iterator<char>(original), {});
        const auto point = numbers.find('.');
        ASSERT_NE(point, numbers.npos);
        numbers[point] = ',';

        const TemporaryFolder folder;
        folder.Write("comma/LC_NUMERIC", numbers);
        const ScopedVariable path("LOCPATH", folder / "");
        ASSERT_TRUE(std::setlocale(LC_NUMERIC, "comma"));
        char half[8];
        std::snprintf(half, sizeof half, "%.1f", 0.5);
        ASSERT_STREQ(half, "0,5");
    }
};

const testing::Environment* const commaLocale = testing::AddGlobalTestEnvironment(new CommaLocale);

} // namespace
