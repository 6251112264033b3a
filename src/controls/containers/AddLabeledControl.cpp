#include "controls/containers/AddLabeledControl.h"

#include "gui/layouts/NyLayoutGrid.h"

namespace {

class Label final : public NyStatic {
public:
    Label(NyControl* parent, NyControl& control, const NyContentHandle& shown)
        : NyStatic(parent, control.GetID() + "Label", shown)
        , named(&control)
    {
    }

    void ShowHelp(NyHelpMode mode, NyControl& target) override
    {
        NyStatic::ShowHelp(mode, named && GetHelp().IsEmpty() ? *named.Get() : target);
    }

private:
    const NyWatched<> named;
};

} // namespace

NyLayout& GetFormLayout(NyControl& panel)
{
    return panel.GetLayouts().IsEmpty() ? panel.AddLayout<NyLayoutGrid>(2) : *panel.GetLayouts().Last();
}

NyStatic& AddLabeledControl(NyControl& panel, const NyContentHandle& label, NyControl& control)
{
    NyStatic& labelControl = panel.Add<Label>(control, label);
    labelControl.placing.ratio = {0, 0};
    control.placing.ratio.x = 100;
    control.SetLinkedControl(&labelControl);

    NyLayout& layout = GetFormLayout(panel);
    layout.Add(labelControl);
    layout.Add(control);
    return labelControl;
}
