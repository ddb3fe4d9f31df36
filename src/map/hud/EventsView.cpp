#include "map/hud/EventsView.h"

#include <algorithm>

#include "boot/ManagerRepository.h"
#include "engine/app/Time.h"
#include "ui/UIViewManager.h"

// ---- A row

void EventRow::Describe(Description<EventRow>& type) {
    type.Extends<Component>()
        .Field("status", &EventRow::status)
        .Field("playButton", &EventRow::playButton)
        .Field("lockedButton", &EventRow::lockedButton)
        .Field("badge", &EventRow::badge)
        .Message("OpenClicked", &EventRow::OpenClicked);
}

void EventRow::Show(std::shared_ptr<IEventEntrance> shown) {
    entrance = std::move(shown);
    Owner().SetActive(entrance != nullptr);
    if (entrance) Refresh();
}

void EventRow::Update() {
    waited += Time::Delta();
    if (waited >= 1) Refresh();
}

void EventRow::Refresh() {
    waited = 0;
    if (!entrance) return;
    const bool isUnlocked = entrance->IsUnlocked();
    playButton->SetActive(isUnlocked);
    lockedButton->SetActive(!isUnlocked);
    badge->SetActive(entrance->WantsAttention());
    const std::string text = entrance->Status();
    status->SetText(text);
    status->Owner().SetActive(!text.empty());
}

void EventRow::OpenClicked() {
    auto* view = UIViewManager::Instance().FindView<EventsView>();
    if (!entrance || !view) return;
    if (entrance->IsUnlocked()) view->Close(0);
    entrance->Open();
}

// ---- The view

void EventsView::Describe(Description<EventsView>& type) {
    type.Extends<UIView>()
        .Field("rows", &EventsView::rows)
        .Field("frame", &EventsView::frame)
        .Field("list", &EventsView::list)
        .Field("rowHeight", &EventsView::rowHeight)
        .Message("Dismiss", &UIView::CloseWith<0>);
}

void EventsView::ViewLoad(const ViewParameters&) {
    const auto entrances = ManagerRepository::Find<EventEntrances>();
    int missing = 0;
    for (const auto& row : rows) {
        std::shared_ptr<IEventEntrance> shown;
        for (const auto& entrance : entrances ? entrances->all : decltype(entrances->all)()) {
            if (entrance->Row() == row->Owner().Name()) shown = entrance;
        }
        missing += !shown;
        row->Show(std::move(shown));
    }
    const float less = static_cast<float>(missing) * rowHeight;
    frame->SetSizeAndDoLayout(frame->Size() - vec2(0, less));
    list->SetSizeAndDoLayout(list->Size() - vec2(0, less));
}
