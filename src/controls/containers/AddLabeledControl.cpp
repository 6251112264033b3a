#include "controls/containers/AddLabeledControl.h"

#include "gui/layouts/NyLayoutGrid.h"

NyLayout& GetFormLayout(NyControl& panel)
{
    return panel.GetLayouts().IsEmpty() ? panel.AddLayout<NyLayoutGrid>(2) : *panel.GetLayouts().Last();
}

NyStatic& AddLabeledControl(NyControl& panel, const NyContentHandle& label, NyControl& control)
{
    NyStatic& labelControl = panel.Add<NyStatic>(control.GetID() + "Label", label);
    labelControl.placing.ratio = {0, 0};
    control.placing.ratio.x = 100;
    control.SetLinkedControl(&labelControl);

    NyLayout& layout = GetFormLayout(panel);
    layout.Add(labelControl);
    layout.Add(control);
    return labelControl;
}
