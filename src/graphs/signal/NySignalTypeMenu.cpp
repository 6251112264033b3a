/*
 * Builds a fresh menu at each showing and passes on what was chosen as one integer: the number of
 * a shape, or a Command. The pictures are drawn once, at the first showing, and kept for later
 * menus.
 */
#include "graphs/signal/NySignalTypeMenu.h"

#include "controls/menus/NyMenu.h"
#include "graphs/signal/DrawWave.h"
#include "modulation/SignalTables.h"
#include "values/UnitTexts.h"

NySignalTypeMenu::NySignalTypeMenu() = default;
NySignalTypeMenu::~NySignalTypeMenu() = default;

void NySignalTypeMenu::Show(NyControl& owner)
{
    menu = std::make_unique<NyMenu>(&owner, "SignalTypeMenu");
    menu->SetColumnCount(2);
    // Needs the menu, whose drawer supplies the color, and must come before the items, which are
    // given the addresses of the pictures.
    if (pictures.empty())
        DrawPictures();
    for (int shape = 0; shape < SignalShapeCount; ++shape) {
        const NyString name = GetIdentifier(SignalShapeNames, shape);
        NyContentHandle content = NyContentHandle::FromStringAndBitmap(name, &pictures[shape]);
        content.Edit().spaceBetweenTextAndBitmap = 8;
        // The shape number is the item's value, so shapes must stay below 100, where the commands
        // begin.
        menu->AddItem(content, shape);
    }

    menu->AddSeparator();
    menu->AddSeparator();
    const auto add = [this](const NyString& title, const NyString& description, Command command) {
        menu->AddItem(std::make_unique<NyMenuItem>(
            Translate(title), Translate(description), NyStdIcon::Process, command));
    };
    add("Presets", "Shows preset manager window.", Presets);
    add("Randomize", "Generates random settings using presets.", Randomize);

    menu->HiddenEvent.Connect(this, [this] {
        // Tests the item and not the value, since 0 is a valid shape. A menu closed without a
        // choice posts nothing.
        if (menu->GetChosenItem())
            ChoiceEvent.Post(this, menu->GetChosenValue());
    });
    menu->Show(&owner);
}

void NySignalTypeMenu::DrawPictures()
{
    constexpr NySize Size{54, 25};
    const NyColor color = menu->CreateDrawer().GetStyleColor(NyStdColor::Shape);
    for (int shape = 0; shape < SignalShapeCount; ++shape)
        pictures.push_back(MakeWavePicture(GetSignalShapeTable(shape), Size, Size.y / 2, color));
}
