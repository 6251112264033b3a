#pragma once

#include "gui/NyControl.h"
#include "gui/content/NyContentHandle.h"

// A control that shows a content and is measured by it.
class NyControlContent : public NyControl {
public:
    NyControlContent(NyControl* parent, const NyString& id, const NyContentHandle& shown = {});

    void SetContent(const NyContentHandle& shown);
    // Without repainting.
    void SetContentQuiet(const NyContentHandle& shown);
    // What is measured and painted now. A class may show another content in place of the one that was set.
    virtual NyContentHandle GetContent() const { return content; }
    // The one that was set. Whoever changes it repaints.
    NyContentHandle& GetContentHandle() { return content; }
    const NyContentHandle& GetContentHandle() const { return content; }

    void LoadFromXml(const NyXmlItem& element) override;
    NySize ComputeContentSize() override;
    int ComputePlasticSize(NyAxis given, int extent) override;
    void DrawBackground(NyDrawer& drawer) override;
    void Paint(NyDrawer& drawer) override;

protected:
    // May adapt a content that has just been set.
    virtual void OnContentChanged(NyContentHandle&) { }

private:
    NyContentHandle content;
};
