#include <algorithm>
#include <array>
#include <ranges>

#include "base/Text.h"
#include "platform/L.h"
#include "support/core/ConversationStores.h"

namespace UserSupport {

namespace {

std::optional<DateTime> ToPlayersTime(const std::string& text) {
    const auto date = DateTime::ParseAny(text);
    return date ? std::optional(date->ToLocal()) : std::nullopt;
}

}  // namespace

bool FileAttachment::IsImage() const {
    return fileType == "image/png" || fileType == "image/jpeg" || fileType == "image/jpg";
}
bool FileAttachment::IsFile() const { return !GetIconPath().empty(); }
std::string FileAttachment::GetIconPath() const {
    if (fileType == "application/pdf") return "UserSupportFileIcons/pdf";
    if (fileType == "video/mp4") return "UserSupportFileIcons/mp4";
    return {};
}

std::optional<DateTime> Backup::LastModified() const { return ToPlayersTime(lastModified); }

std::string Backup::GetPrettyFormattedDate() const {
    constexpr std::array days{"Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"};
    constexpr std::array months{"January", "February", "March",     "April",   "May",      "June",
                                "July",    "August",   "September", "October", "November", "December"};
    const auto date = LastModified();
    if (!date) return {};
    const auto sinceMonday = (date->ticks / TimeSpan::FromDays(1).ticks) % 7;  // the first day of year 1 was one
    return Text::Fill(L::Get("{0}, {1} {2} {3}"), {L::Get(days[sinceMonday]), date->Format("dd"),
                                                   L::Get(months[date->GetParts().month - 1]), date->Format("yyyy")});
}

std::vector<Attachment> Message::GetUnclaimedAttachments() const {
    std::vector<Attachment> unclaimed;
    std::ranges::copy_if(attachments, std::back_inserter(unclaimed), std::not_fn(&Attachment::claimed));
    return unclaimed;
}
bool Message::HasUnclaimedAdsOff() const {
    return std::ranges::any_of(attachments, [](const Attachment& a) { return a.name == ADS_OFF && !a.claimed; });
}
std::vector<FileAttachment> Message::GetFiles() const {
    std::vector<FileAttachment> files;
    for (const UserSupportFileAttachmentDTO& file : fileAttachments) files.push_back({file});
    return files;
}
std::optional<Backup> Message::GetBackup() const { return backup ? std::optional(Backup{*backup}) : std::nullopt; }
std::optional<DateTime> Message::CreatedAt() const { return ToPlayersTime(createdAt); }

std::vector<Message> IUnreadMessages::GetMessagesWithContext(std::string_view context) const {
    std::vector<Message> found;
    std::ranges::copy_if(GetNewMessagesAvailableOnServer(), std::back_inserter(found),
                         [&](const Message& message) { return message.context == context; });
    return found;
}
bool IUnreadMessages::HasMessageWithDifferentContext(std::string_view context) const {
    return std::ranges::any_of(GetNewMessagesAvailableOnServer(),
                               [&](const Message& message) { return message.context != context; });
}

std::vector<Message> Conversations::GetMessagesWithGifts() const {
    std::vector<Message> found;
    std::ranges::copy_if(messages, std::back_inserter(found),
                         [](const Message& message) { return !message.GetUnclaimedAttachments().empty(); });
    return found;
}
std::optional<Message> Conversations::GetPendingBackup() const {
    for (const Message& message : messages | std::views::reverse)
        if (message.HasPendingBackup()) return message;
    return std::nullopt;
}

}  // namespace UserSupport
