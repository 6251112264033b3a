#pragma once

#include "core/containers/NyPointerHolder.h"
#include "gui/NyControl.h"
#include "gui/content/NyContentHandle.h"
#include "values/NyValue.h"

// Shows all steps of a value side by side, or items of its own, and lets the user pick one.
class NySelector : public NyControl {
public:
    // The value is borrowed as a pointer, or owned when it comes as a std::unique_ptr.
    NySelector(NyControl* parent, const NyString& id, NyPointerHolder<NyValue> shown = {});

    // Its steps take the place of all items.
    void SetValue(NyPointerHolder<NyValue> shown);
    NyValue* GetValue() const { return value.Get(); }
    void AddItem(const NyContentHandle& caption);
    int GetItemCount() const { return items.Count(); }

    int GetSelected() const { return selected.Get(); }
    void SetSelected(int index, bool notify = false);
    // Add the items first: the variable is brought into their range, and the value follows it.
    void BindSelected(NyValueBinding<int> variable);

    // In local coordinates. -1 for no item.
    NyRect GetItemRect(int index) const;
    int ItemFromPoint(NyPoint local) const;

    NySize ComputeContentSize() override;
    void UpdateGeometry() override;
    void Actualise() override;
    void Paint(NyDrawer& drawer) override;
    NyStdCursor GetCursorAt(NyPoint) override { return NyStdCursor::Link; }
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

    bool vertical = false;
    bool highlightStyle = false;   // the selected item stands on a solid plate, not on a faint one
    bool alwaysBackground = false; // else only with the focus

protected:
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnPointerMove(const NySystemEvent& event) override;
    bool OnKeyDown(const NySystemEvent& event) override;
    void OnMouseLeave() override { SetHovered(-1); }

private:
    void ApplySelection(int index);
    void SetHovered(int index);
    void PaintItem(NyDrawer& drawer, int index, NyColor shape);

    NyPointerHolder<NyValue> value;
    NyList<NyContentHandle> items;
    NyValueBinding<int> selected;
    int hovered = -1;
};
