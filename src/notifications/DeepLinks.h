// Links that open the game, such as `vantreldabbleroo://engagement-reward/summer?from=mail`. The host of a link says
// which handler it is for; modules add theirs while the game is built.
#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class DeepLink {
public:
    using Parameters = std::map<std::string, std::string, std::less<>>;

    static std::optional<DeepLink> Parse(const std::string& url);  // nothing when it is no absolute address

    const std::string& GetDomain() const { return domain; }           // in lower case
    const std::vector<std::string>& GetPath() const { return path; }  // its parts, decoded
    const Parameters& GetParameters() const { return parameters; }    // as they are written

private:
    std::string domain;
    std::vector<std::string> path;
    Parameters parameters;
};

class IDeepLinkHandler {
public:
    virtual ~IDeepLinkHandler() = default;
    virtual std::string GetDomain() const = 0;
    virtual void Handle(const DeepLink& link) = 0;  // whatever must last is stored when it returns
};

class IDeepLinkHandlersRegistry {
public:
    virtual ~IDeepLinkHandlersRegistry() = default;
    virtual void Add(std::shared_ptr<IDeepLinkHandler> handler) = 0;  // the first one of a domain stays
    virtual std::shared_ptr<IDeepLinkHandler> GetHandler(std::string_view domain) const = 0;  // null: there is none
};

// Who is opened by a link leaves it among the player's data, for the game that runs or begins there. An empty one only
// brings that game to the front.
void LeaveDeepLink(const std::filesystem::path& dataFolder, const std::string& url);
