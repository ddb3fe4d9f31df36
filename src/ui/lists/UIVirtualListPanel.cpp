#include "ui/lists/UIVirtualListPanel.h"

#include <algorithm>
#include <cmath>

void UIVirtualListPanel::Describe(Description<UIVirtualListPanel>& type) {
    type.Extends<UIListPanel>()
        .Field("numberOfCellsInPool", &UIVirtualListPanel::numberOfCellsInPool)
        .Field("numberOfPreparedCells", &UIVirtualListPanel::numberOfPreparedCells);
}

void UIVirtualListPanel::InitializeList(const SceneObject& cellPrefab, int totalNumberOfCells,
                                        std::shared_ptr<IVirtualListDataProvider> provider) {
    totalCells = std::max(0, totalNumberOfCells);
    dataProvider = std::move(provider);
    cellSize = GetElementSize(cellPrefab);
    disableCellVisibility = true;  // the pool shows and hides the cells here

    activeCells.clear();
    pool.clear();
    BeginAdding();
    for (int i = 0; i < std::min(numberOfCellsInPool, totalCells); ++i) {
        SceneObject& cell = SceneObject::Clone(cellPrefab, &ScrollRoot());
        AddToContent(cell.Need<UIElement>());
        ActivateCell(i, cell);
        pool.push_back({i, &cell});
    }
    EndAdding();
    SetTotalContentSize(TotalContentSize().x, cellSize.y * static_cast<float>(totalCells));
    SetScroll(startFromTop ? -TotalContentSize() : vec2(0));
    for (const Cell& cell : pool) cell.object->SetLocalPosition({0, -5000, 0});
}

void UIVirtualListPanel::Disabled() {
    activeCells.clear();
    pool.clear();
}

void UIVirtualListPanel::ActivateCell(int index, SceneObject& object) {
    dataProvider->FillCellWithData(index, object);
    const vec2 size = GetElementSize(object);
    object.SetLocalPosition({size.x / 2, size.y * static_cast<float>(totalCells - index) - size.y / 2, 0});
    object.SetActive(true);
}

void UIVirtualListPanel::OnUpdate() {
    UIListPanel::OnUpdate();
    if (totalCells == 0 || cellSize.y <= 0) return;
    const CellRange range = GetCellRange();
    UpdatePool(range);
    ActivateNewCells(range);
}

UIVirtualListPanel::CellRange UIVirtualListPanel::GetCellRange() {
    const float y = ScrollRoot().LocalPosition().y, half = Size().y / 2;
    const auto rowsUpTo = [this](float height) {
        return static_cast<int>(
            std::clamp(std::abs(std::nearbyint(height / cellSize.y)), 0.0f, static_cast<float>(totalCells)));
    };
    return {std::clamp(totalCells - rowsUpTo(y - half) - numberOfPreparedCells, 0, totalCells),
            std::clamp(totalCells + numberOfPreparedCells - rowsUpTo(y + half), 0, totalCells)};
}

void UIVirtualListPanel::UpdatePool(CellRange range) {
    std::erase_if(activeCells, [&](const Cell& cell) {
        if (!cell.object) return true;
        const bool isGone = cell.index > range.bottom || cell.index < range.top || !cell.object->IsActive();
        if (isGone) pool.push_back(cell);
        return isGone;
    });
}

void UIVirtualListPanel::ActivateNewCells(CellRange range) {
    for (int i = range.top; i < range.bottom && !pool.empty(); ++i) {
        if (std::ranges::find(activeCells, i, &Cell::index) != activeCells.end()) continue;
        const Handle<SceneObject> object = pool.front().object;
        pool.erase(pool.begin());
        if (!object) continue;
        ActivateCell(i, *object);
        activeCells.push_back({i, object});
    }
}
