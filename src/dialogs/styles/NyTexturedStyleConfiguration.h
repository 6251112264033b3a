#pragma once

#include "dialogs/styles/NyBaseStyleConfiguration.h"
#include "styles/NyTexturedStyle.h"

class NyListBox;

// The window in which the user chooses a skin, its zoom and its main colours.
class NyTexturedStyleConfiguration : public NyBaseStyleConfiguration {
public:
    NyTexturedStyleConfiguration(NyControl* owner, NyTexturedStyle& configured);

protected:
    void ApplySettings(const NyXmlItem& settings) override;

private:
    NyControl& AddWarning();
    NyControl& AddStyleList(const NyTexturedStyle& configured);
    NyControl& AddPanel(const NyString& id, const NyString& caption);
    void AddZoomRow(NyControl& panel, const NyString& id, const NyString& label, double& factor);
    void OnSettingsChanged();
    void SelectSkin(const NyString& name);

    NyListBox* styleList = nullptr;
    NyVector2DT<double> zoom;
};
