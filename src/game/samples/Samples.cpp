#include "game/samples/Samples.h"

#include <array>

#include "base/Text.h"
#include "ui/Dialogs.h"

namespace {

constexpr int rowCount = 200;
constexpr std::array names{"Mia",    "Leo",   "Momo",  "Luna",  "Felix", "Cleo",   "Socks",
                           "Pepper", "Simba", "Olive", "Tiger", "Coco",  "Biscuit"};
constexpr std::array<const char*, SampleKitten::colorCount> colors{"Red", "Blue", "Green", "Yellow", "Purple"};

}  // namespace

std::string SampleKitten::Picture() const { return fmt::format("goal{}", colors[static_cast<std::size_t>(color)]); }

// ---- A row

void SampleRow::Describe(Description<SampleRow>& type) {
    type.Extends<Component>()
        .Field("number", &SampleRow::number)
        .Field("name", &SampleRow::name)
        .Field("points", &SampleRow::points)
        .Field("background", &SampleRow::background)
        .Field("portrait", &SampleRow::portrait)
        .Message("Clicked", &SampleRow::Clicked);
}

void SampleRow::Created() {
    auto& button = Owner().Need<UIButton>();
    pressed = button.pressedDown.Subscribe([this](UIButton&) { background->SetSpriteName("row-own"); });
    released = button.buttonReleased.Subscribe([this](UIButton&) { background->SetSpriteName("row"); });
}

void SampleRow::SetPlace(int place) {
    number->SetText(std::to_string(place));
    const int score = 26000 - 127 * place;
    points->SetText(fmt::format("{} {:03}", score / 1000, score % 1000));
}

void SampleRow::SetKitten(SampleKitten changed) {
    kitten = std::move(changed);
    Owner().SetName(kitten.name);
    name->SetText(kitten.name);
    portrait->SetSpriteName(kitten.Picture());
}

// ---- The list

void SamplesView::Describe(Description<SamplesView>& type) {
    type.Extends<UIView>().Field("list", &SamplesView::list).Field("rowTemplate", &SamplesView::rowTemplate);
}

void SamplesView::ViewLoad(const ViewParameters&) {
    auto& panel = *list->GetInTree<UIListPanel>(true);
    panel.autoContentSizePadding.height = 62;  // the ribbon hangs over the top
    rows.clear();
    panel.BeginAdding();
    for (int i = 0; i < rowCount; ++i) {
        SceneObject& object = SceneObject::Clone(*rowTemplate);
        auto& row = object.Need<SampleRow>();
        row.SetPlace(i + 1);
        row.SetKitten({names[static_cast<std::size_t>(i) % names.size()], i % SampleKitten::colorCount});
        rows.push_back(row.chosen.Subscribe([this](SampleRow& chosen) {
            if (dialog->IsTerminated()) dialog->Start(AskForChange(&chosen));
        }));
        panel.AddToContent(object.Need<UIElement>());
    }
    panel.EndAdding();
}

Routine SamplesView::AskForChange(Handle<SampleRow> row) {
    auto& manager = UIViewManager::Instance();
    const auto question = manager.ShowView<MessageBoxView>(
        row->Kitten().name, std::string("Shall this kitten have another name?"), std::string("Yes"), std::string("No"));
    co_yield question.WaitForClose();
    if (question.ClosingNumber() != 0) co_return;

    const auto form = manager.ShowView<SampleKittenView>(row->Kitten());
    co_yield form.WaitForClose();
    const auto* kitten = std::any_cast<SampleKitten>(&form.ClosingResult());
    if (kitten && row) row->SetKitten(*kitten);
}

// ---- The form

void SampleKittenView::Describe(Description<SampleKittenView>& type) {
    type.Extends<UIView>()
        .Field("form", &SampleKittenView::form)
        .Field("complaint", &SampleKittenView::complaint)
        .Field("colors", &SampleKittenView::colors)
        .Field("slotTemplate", &SampleKittenView::slotTemplate)
        .Message("TakeKitten", &SampleKittenView::TakeKitten)
        .Message("CloseClicked", &SampleKittenView::CloseClicked);
}

void SampleKittenView::ViewLoad(const ViewParameters&) {
    const SampleKitten& kitten = NeedParameter<SampleKitten>(0);
    complaint->SetText({});
    form->SetFieldValues({{"Name", kitten.name}});
    submitted = form->submit.Subscribe([this](const std::string&) { TakeKitten(); });
    selected = form->selected.Subscribe([this] { complaint->SetText({}); });

    auto& picker = *colors->GetInTree<UIPickerPanel>(true);
    picker.BeginAdding();
    for (int color = 0; color < SampleKitten::colorCount; ++color) {
        SceneObject& slot = SceneObject::Clone(*slotTemplate);
        slot.GetInTree<UISprite>()->SetSpriteName(SampleKitten{{}, color}.Picture());
        picker.AddToContent(slot.Need<UIElement>());
    }
    picker.EndAdding();
    picker.SetSnapIndex(kitten.color, false);
    tapped = picker.onContentClicked.Subscribe(
        [&picker](SceneObject& slot) { picker.SetSnapIndex(slot.ChildIndex(), true); });
}

// The keyboard is there at once.
void SampleKittenView::ViewDidAppear() { Owner().GetInTree<InputField>()->OnSelected(); }

void SampleKittenView::TakeKitten() {
    if (form->IsInputValid())
        return Close(SampleKitten{form->GetValues()["Name"], colors->GetInTree<UIPickerPanel>()->SnapIndex()});
    ViewDidAppear();  // another try
    complaint->SetText(std::string(Text::Trim(form->GetErrorMessage())));
}
