#include "game/samples/Samples.h"

#include <array>

#include "base/Text.h"
#include "ui/Dialogs.h"

namespace {

constexpr int rowCount = 200;
constexpr std::array names{"Mia",    "Leo",   "Momo",  "Luna",  "Felix", "Cleo",   "Socks",
                           "Pepper", "Simba", "Olive", "Tiger", "Coco",  "Biscuit"};
constexpr std::array colors{"Red", "Blue", "Green", "Yellow", "Purple"};

}  // namespace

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
    released = button.buttonReleased.Subscribe([this](UIButton&) { background->SetSpriteName("row-other"); });
}

void SampleRow::Show(int place, const std::string& kitten) {
    number->SetText(std::to_string(place));
    SetName(kitten);
    const int score = 26000 - 127 * place;
    points->SetText(fmt::format("{} {:03}", score / 1000, score % 1000));
    portrait->SetSpriteName(fmt::format("goal{}", colors[static_cast<std::size_t>(place) % colors.size()]));
}

void SampleRow::SetName(std::string text) {
    Owner().SetName(text);
    name->SetText(std::move(text));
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
        row.Show(i + 1, names[static_cast<std::size_t>(i) % names.size()]);
        rows.push_back(row.chosen.Subscribe([this](SampleRow& chosen) {
            if (dialog->IsTerminated()) dialog->Start(AskForName(&chosen));
        }));
        panel.AddToContent(object.Need<UIElement>());
    }
    panel.EndAdding();
}

Routine SamplesView::AskForName(Handle<SampleRow> row) {
    auto& manager = UIViewManager::Instance();
    const auto question = manager.ShowView<MessageBoxView>(
        row->Name(), std::string("Shall this kitten have another name?"), std::string("Yes"), std::string("No"));
    co_yield question.WaitForClose();
    if (question.ClosingNumber() != 0) co_return;

    const auto form = manager.ShowView<SampleNameView>(row->Name());
    co_yield form.WaitForClose();
    const auto* name = std::any_cast<std::string>(&form.ClosingResult());
    if (name && row) row->SetName(*name);
}

// ---- The name

void SampleNameView::Describe(Description<SampleNameView>& type) {
    type.Extends<UIView>()
        .Field("form", &SampleNameView::form)
        .Field("complaint", &SampleNameView::complaint)
        .Message("TakeName", &SampleNameView::TakeName)
        .Message("CloseClicked", &SampleNameView::CloseClicked);
}

void SampleNameView::ViewLoad(const ViewParameters&) {
    complaint->SetText({});
    form->SetFieldValues({{"Name", *Parameter<std::string>(0)}});
    submitted = form->submit.Subscribe([this](const std::string&) { TakeName(); });
    selected = form->selected.Subscribe([this] { complaint->SetText({}); });
}

// The keyboard is there at once.
void SampleNameView::ViewDidAppear() { Owner().GetInTree<InputField>()->OnSelected(); }

void SampleNameView::TakeName() {
    if (form->IsInputValid()) return Close(form->GetValues()["Name"]);
    ViewDidAppear();  // another try
    complaint->SetText(std::string(Text::Trim(form->GetErrorMessage())));
}
