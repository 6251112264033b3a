#pragma once

#include "core/containers/NyCellTable.h"
#include "gui/NyPanel.h"

// A table of children with bars between its columns and rows, which the user drags.
class NySplitter : public NyPanel {
public:
    explicit NySplitter(NyControl* parent, const NyString& id = {}, bool withBackground = false);

    // Cells that still fit keep their controls.
    void SetCellCount(int columnCount, int rowCount);
    // The layout ratios of the child become the weights of its column and its row. Null empties the cell.
    // Throws outside the table.
    void SetCellControl(int column, int row, NyControl* child);

    NySize ComputeContentSize() override;
    NyFill GetFillFlags() const override;
    void UpdateGeometry() override;
    void Paint(NyDrawer& drawer) override;
    NyStdCursor GetCursorAt(NyPoint local) override;
    void GetHelpText(NyXmlItem& description) const override;
    bool HasBuiltInHelp() const override { return true; }
    void LoadFromXml(const NyXmlItem& element) override;
    bool SaveState(NyXmlItem& element) const override;
    void LoadState(const NyXmlItem& element) override;

protected:
    bool OnButtonDown(const NySystemEvent& event) override;
    bool OnButtonUp(const NySystemEvent& event) override;
    bool OnPointerMove(const NySystemEvent& event) override;
    void OnCaptureLost() override { EndDrag(); }

private:
    struct Band {
        double size = 100; // a weight before the first layout, pixels after it
        int minimum = 1;
    };
    // The columns or the rows, with the bar behind each but the last. Places count from the client area.
    struct Bands {
        void SetCount(int count);
        int GetMinimalLength() const;
        void DistributeSizes(int length);
        int GetStart(int index) const;
        int GetBarStart(int index) const { return GetStart(index + 1) - barSize; }
        int FindBar(int place) const; // -1 for none
        void Grab(int place);
        void ResizePair(int place);
        bool IsDragged() const { return dragged >= 0; }
        void Save(NyXmlItem& element, const NyString& pattern) const;
        void Load(const NyXmlItem& element, const NyString& pattern);

        NyList<Band> list;
        int barSize = 0;
        int dragged = -1;
        int grabOffset = 0; // within the dragged bar
    };

    template <class Visit>
    void ForEachControl(Visit visit) const;
    void ComputeMinimums();
    NyPoint ToClient(NyPoint local) const
    {
        return local - NyPoint{GetClientRect().left, GetClientRect().top};
    }
    void EndDrag();

    NyCellTable<NyWatched<>> cells;
    Bands columns;
    Bands rows;
};
