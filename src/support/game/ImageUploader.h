#pragma once

#include "cloud/client/RequestFactory.h"
#include "cloud/client/UserSupportRecords.h"
#include "support/game/Pictures.h"

namespace UserSupport {

// Uploads pictures to the storage for files, with a form that the backend has signed.
class ImageUploader final : public IImageUploader, public std::enable_shared_from_this<ImageUploader> {
public:
    explicit ImageUploader(std::shared_ptr<RequestFactory> requests) : requests(std::move(requests)) {}
    Routine Upload(ChosenPicture picture, EnumeratorResult<UploadResult> result) override;

private:
    std::shared_ptr<RequestFactory> requests;
};

}  // namespace UserSupport
