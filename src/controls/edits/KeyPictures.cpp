#include "controls/edits/KeyPictures.h"

#include "core/NyGlobal.h"

#include <span>
#include <string_view>

namespace {

// '#' covers a pixel, '+' half of it.
constexpr std::string_view Keyboard[] = {
    "+#############+",
    "#             #",
    "# # # # # # # #",
    "#             #",
    "#  # # # # #  #",
    "#             #",
    "#   #######   #",
    "#             #",
    "+#############+",
};
constexpr std::string_view Enter[] = {
    "            #",
    "            #",
    "   #+       #",
    "  #+        #",
    " #+        +#",
    "############ ",
    " #+          ",
    "  #+         ",
    "   #+        ",
};
constexpr std::string_view Backspace[] = {
    "   +#########+",
    "  +#         #",
    " +#   #+ +#  #",
    "+#    +#+#+  #",
    "#      +#+   #",
    "+#    +#+#+  #",
    " +#   #+ +#  #",
    "  +#         #",
    "   +#########+",
};

NyAlphaMask MakeMask(std::span<const std::string_view> rows)
{
    const auto cover = [](char sign) -> std::uint8_t { return sign == '#' ? 255 : sign == '+' ? 110 : 0; };
    NyAlphaMask mask({static_cast<int>(rows.front().size()), static_cast<int>(rows.size())});
    int y = 0;
    for (const std::string_view row : rows)
        std::ranges::transform(row, mask.Row(y++), cover);
    return mask;
}

constinit NyGlobal<KeyPictures> pictures;

} // namespace

const KeyPictures& KeyPictures::Get()
{
    return *pictures;
}

KeyPictures::KeyPictures()
    : keyboard(MakeMask(Keyboard))
    , enter(MakeMask(Enter))
    , backspace(MakeMask(Backspace))
{
}
