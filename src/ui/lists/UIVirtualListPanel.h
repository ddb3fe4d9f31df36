#pragma once

#include <memory>
#include <vector>

#include "ui/UIListPanels.h"

// Puts the data of a row into a cell.
class IVirtualListDataProvider {
public:
    virtual ~IVirtualListDataProvider() = default;
    virtual void FillCellWithData(int index, SceneObject& cell) = 0;
};

// A column of any number of equal rows that needs only a few cells: those that scroll out of sight are filled again for
// the rows that come in. The first row is at the top. To be initialised anew when it was switched off.
class UIVirtualListPanel final : public UIListPanel {
public:
    static void Describe(Description<UIVirtualListPanel>& type);

    void InitializeList(const SceneObject& cellPrefab, int totalNumberOfCells,
                        std::shared_ptr<IVirtualListDataProvider> provider);

    int numberOfCellsInPool = 30;
    int numberOfPreparedCells = 5;  // beyond each end of what is seen

protected:
    void Enabled() override {}
    void Disabled() override;
    void OnUpdate() override;

private:
    struct Cell {
        int index;
        Handle<SceneObject> object;
    };
    struct CellRange {
        int top, bottom;  // the first row, and the one after the last
    };
    CellRange GetCellRange();
    void UpdatePool(CellRange range);
    void ActivateNewCells(CellRange range);
    void ActivateCell(int index, SceneObject& object);

    std::vector<Cell> activeCells, pool;
    int totalCells = 0;
    vec2 cellSize{0};
    std::shared_ptr<IVirtualListDataProvider> dataProvider;
};
