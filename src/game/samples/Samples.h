// Three screens that show how lists, questions and texts are used: `./play --show UI/Samples`. A row of the list asks
// whether its kitten shall be changed, and a form takes its new name and colour.
#pragma once

#include "ui/TextInput.h"
#include "ui/UIPickerPanel.h"
#include "ui/UISprite.h"
#include "ui/UIView.h"

struct SampleKitten {
    std::string name;
    int color = 0;
    std::string Picture() const;
    static constexpr int colorCount = 5;
};

class SampleRow final : public Component {
public:
    static void Describe(Description<SampleRow>& type);

    void SetPlace(int place);
    const SampleKitten& Kitten() const { return kitten; }
    void SetKitten(SampleKitten changed);
    Event<SampleRow&> chosen;

protected:
    void Created() override;

private:
    void Clicked() { chosen.Raise(*this); }

    SampleKitten kitten;
    Handle<UILabel> number, name, points;
    Handle<UISprite> background, portrait;
    Subscription pressed, released;
};

class SamplesView final : public UIView {
public:
    static void Describe(Description<SamplesView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void Destroyed() override { dialog->Terminate(); }

private:
    Routine AskForChange(Handle<SampleRow> row);

    Handle<SceneObject> list, rowTemplate;
    std::vector<Subscription> rows;
    std::shared_ptr<Fiber> dialog = std::make_shared<Fiber>();
};

// Takes a kitten, and closes with another one or without any.
class SampleKittenView final : public UIView {
public:
    static void Describe(Description<SampleKittenView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override;

private:
    void TakeKitten();
    void CloseClicked() { Close(); }

    Handle<InputFieldsForm> form;
    Handle<UILabel> complaint;
    Handle<SceneObject> colors, slotTemplate;
    Subscription submitted, selected, tapped;
};
