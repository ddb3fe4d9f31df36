#pragma once

#include "support/PretendHelpDesk.h"
#include "ui/UIView.h"

// Letters of every kind, and a staff that answers at once: `./play --show Gallery/HelpDesk`.
class HelpDeskGallery final : public UIView {
public:
    static void Describe(Description<HelpDeskGallery>& type);

protected:
    void Started() override;

private:
    void ShowNone();
    void ShowFew();
    void ShowMany();
    void ShowNews();
    void CutOff() { desk->isReachable = !desk->isReachable; }
    void Open();

    std::shared_ptr<UserSupport::PretendHelpDesk> desk = std::make_shared<UserSupport::PretendHelpDesk>();
};
