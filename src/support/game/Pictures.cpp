#include "support/game/Pictures.h"

#include <pugixml.hpp>

#include "engine/net/HttpClient.h"
#include "engine/render/PictureReader.h"
#include "engine/render/PictureWriter.h"
#include "platform/L.h"
#include "runtime/Random.h"
#include "runtime/RunOnThread.h"
#include "support/game/ImageUploader.h"

namespace UserSupport {

namespace {

constexpr int longestSide = 1024;
constexpr std::uintmax_t largestFile = 64 << 20;

// The storage's own words for why it has refused a picture; empty when it has taken it.
std::string ReadRefusal(const HttpExchange& exchange) {
    pugi::xml_document answer;
    answer.load_string(exchange.Body().c_str());
    const pugi::xml_node root = answer.document_element();
    for (const char* const part : {"Message", "Code"})
        if (const std::string reason = root.child(part).text().get(); !reason.empty()) return reason;
    return exchange.Error();
}

}  // namespace

Routine ReadTexture(std::filesystem::path file, EnumeratorResult<std::shared_ptr<Texture>> result) {
    result.value = nullptr;
    std::error_code error;
    if (const auto size = std::filesystem::file_size(file, error); error || size > largestFile) co_return;
    const auto reading = PictureReader::Read(file);
    while (!reading->IsDone()) co_yield NextFrame{};
    if (!reading->picture) co_return;
    co_yield RunOnThread([reading] { reading->picture = ShrinkPicture(std::move(*reading->picture), longestSide); });
    auto& [width, height, pixels] = *reading->picture;
    result.value = std::make_shared<Texture>();
    result.value->SetPixels(width, height, std::move(pixels));
}

Routine ReadPicture(std::filesystem::path file, EnumeratorResult<std::optional<ChosenPicture>> result) {
    result.value.reset();
    const EnumeratorResult<std::shared_ptr<Texture>> texture;
    co_yield ReadTexture(file, texture);
    if (!texture.value) co_return;
    const auto png = std::make_shared<std::string>();
    co_yield RunOnThread([png, picture = DecodedPicture{texture.value->Width(), texture.value->Height(),
                                                        texture.value->Pixels()}] { *png = EncodePng(picture); });
    result.value = ChosenPicture{file.stem().string(), texture.value, png};
}

Routine ImageUploader::Upload(ChosenPicture picture, EnumeratorResult<UploadResult> result) {
    result.value = {.error = L::Get("It was not possible to complete the request at this time, please check your "
                                    "internet connection or try again later.")};
    const auto request = requests->Make(CreateUserSupportConversationsGeneratePartialUploadRequestRequest, {},
                                        RequestPriority::Interactive);
    co_yield request->Execute();
    const auto& parameters = request->GetResponse().GetResult().result;
    if (!request->GetResponse().WasSuccessful() || !parameters || !parameters->partialRequest) co_return;

    const PartialRequestDTO& form = *parameters->partialRequest;
    const std::string name = form.key + "_" + MakeGuid() + ".png";
    const auto exchange = HttpClient::Send({.url = parameters->postUrl,
                                            .form = {{"AWSAccessKeyId", form.awsAccessKeyId},
                                                     {"policy", form.policy},
                                                     {"signature", form.signature},
                                                     {"acl", form.acl},
                                                     {"Cache-Control", form.cacheControl},
                                                     {"key", name},
                                                     {"fileName", name},
                                                     {"Content-Type", "image/png"}},
                                            .file = HttpRequest::File{"file", name, "image/png", *picture.png}});
    co_yield exchange;
    result.value = {.error = ReadRefusal(*exchange)};
    if (result.value.error.empty()) result.value.url = parameters->postUrl + name;
}

}  // namespace UserSupport
