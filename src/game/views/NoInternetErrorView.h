#pragma once

#include "ui/Dialogs.h"

// Something needs the internet, and there is none: (title, message, title of the button). What isn't given stays as the
// template has it.
class NoInternetErrorView final : public UIView {
public:
    static void Describe(auto& type) {
        type.template Extends<UIView>()
            .Field("frame", &NoInternetErrorView::frame)
            .Field("message", &NoInternetErrorView::message)
            .Field("button", &NoInternetErrorView::button);
        type.Message("ButtonClicked", &UIView::CloseWith<0>);
    }

protected:
    void ViewLoad(const ViewParameters& parameters) override;

private:
    Handle<UIInstantiator> frame, button;
    Handle<UILabel> message;
};
