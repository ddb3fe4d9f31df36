// Three screens that show how lists, questions and texts are used: `./play --show UI/Samples`. A row of the list asks
// whether its kitten shall have another name, and a form takes the name.
#pragma once

#include "ui/TextInput.h"
#include "ui/UIListPanels.h"
#include "ui/UISprite.h"
#include "ui/UIView.h"

class SampleRow final : public Component {
public:
    static void Describe(Description<SampleRow>& type);

    void Show(int number, const std::string& name);
    std::string Name() const { return name->Text(); }
    void SetName(std::string text);
    Event<SampleRow&> chosen;

protected:
    void Created() override;

private:
    void Clicked() { chosen.Raise(*this); }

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
    Routine AskForName(Handle<SampleRow> row);

    Handle<SceneObject> list, rowTemplate;
    std::vector<Subscription> rows;
    std::shared_ptr<Fiber> dialog = std::make_shared<Fiber>();
};

// Changes a name, its parameter. Closes with the new one, a text, or without any.
class SampleNameView final : public UIView {
public:
    static void Describe(Description<SampleNameView>& type);

protected:
    void ViewLoad(const ViewParameters& parameters) override;
    void ViewDidAppear() override;

private:
    void TakeName();
    void CloseClicked() { Close(); }

    Handle<InputFieldsForm> form;
    Handle<UILabel> complaint;
    Subscription submitted, selected;
};
