#include "support/game/Pictures.h"

#include <pugixml.hpp>

#include "engine/net/HttpClient.h"
#include "engine/render/PictureReader.h"
#include "engine/render/PictureWriter.h"
#include "platform/L.h"
#include "runtime/Random.h"
#include "runtime/ThreadEnumerator.h"
#include "support/game/ImageUploader.h"

namespace UserSupport {

namespace {

constexpr int longestSide = 1024;
constexpr std::uintmax_t largestFile = 64 << 20;

struct Prepared {
    DecodedPicture picture;
    std::string png;
};

// Why the storage has refused a picture, in its own words; empty when it has taken it.
std::string ReadRefusal(const HttpExchange& exchange) {
    pugi::xml_document answer;
    answer.load_string(exchange.Body().c_str());
    const pugi::xml_node root = answer.document_element();
    for (const char* const part : {"Message", "Code"})
        if (const std::string reason = root.child(part).text().get(); !reason.empty()) return reason;
    return exchange.Error();
}

}  // namespace

Routine ReadPicture(std::filesystem::path file, EnumeratorResult<std::optional<ChosenPicture>> result) {
    result.value.reset();
    std::error_code error;
    if (const auto size = std::filesystem::file_size(file, error); error || size > largestFile) co_return;
    const auto reading = PictureReader::Read(file);
    while (!reading->isDone) co_yield NextFrame{};
    if (!reading->picture) co_return;
    const auto prepared = std::make_shared<Prepared>(Prepared{std::move(*reading->picture), {}});
    co_yield RunOnThread([prepared] {
        prepared->picture = ShrinkPicture(std::move(prepared->picture), longestSide);
        prepared->png = EncodePng(prepared->picture);
    });
    auto& [width, height, pixels] = prepared->picture;
    const auto texture = std::make_shared<Texture>();
    texture->SetPixels(width, height, std::move(pixels));
    result.value =
        ChosenPicture{file.stem().string(), texture, std::make_shared<const std::string>(std::move(prepared->png))};
}

Routine ImageUploader::Upload(ChosenPicture picture, EnumeratorResult<UploadResult> result) {
    result.value = {.error = L::Get("It was not possible to complete the request at this time, please check your "
                                    "internet connection or try again later.")};
    const auto request =
        requests->CreateUserSupportConversationsGeneratePartialUploadRequestRequest({}, RequestPriority::Interactive);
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
