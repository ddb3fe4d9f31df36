// A popup that needs no class of its own: a name, and a function that adds what it wants to show now.
//
//   popups->RegisterPopupObject(std::make_shared<MapPopup>("TeaTimePopup", [tea](int, MapPopupFlow& flow) {
//       const auto isReady = [tea] { return tea->IsReady(); };
//       if (isReady()) flow.AddPopup(ShowIf(isReady, [tea] { return tea->Serve(); }));
//   }));
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "platform/MapPopupManager.h"

class MapPopup final : public IMapPopup {
public:
    using Ask = std::function<void(int unlockedLevelIndex, MapPopupFlow& flow)>;
    MapPopup(std::string_view name, Ask ask) : name(name), ask(std::move(ask)) {}
    std::string_view Name() const override { return name; }
    void TryShowPopup(int unlockedLevelIndex, MapPopupFlow& flow) override { ask(unlockedLevelIndex, flow); }

private:
    std::string name;
    Ask ask;
};

// Shows something unless this is false when its turn has come: an earlier popup or another device may have changed it.
inline Routine ShowIf(std::function<bool()> isDue, std::function<Routine()> show) {
    if (isDue()) co_yield show();
}
