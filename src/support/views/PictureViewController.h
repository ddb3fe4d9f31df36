#pragma once

#include "support/UserSupport.h"
#include "support/core/SupportServices.h"
#include "support/views/SupportDialogs.h"

namespace UserSupport {

// The player sends one of his pictures.
class PictureViewController final : public IUIViewController,
                                    public std::enable_shared_from_this<PictureViewController> {
public:
    explicit PictureViewController(SupportServices services) : services(std::move(services)) {}
    Routine Run() override;

private:
    Routine Choose();
    Routine Read(std::filesystem::path file);
    Routine Send();
    Routine Tell(std::string problem);

    SupportServices services;
    Handle<ImageUploadPreviewView> view;
    std::optional<ChosenPicture> picture;
    std::shared_ptr<Fiber> fiber = std::make_shared<Fiber>();  // reads or sends a picture
};

}  // namespace UserSupport
