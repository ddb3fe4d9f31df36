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
    // The link counts as handled when this returns, so whatever must last has to be stored by then.
    virtual void Handle(const DeepLink& link) = 0;
};

class IDeepLinkHandlersRegistry {
public:
    virtual ~IDeepLinkHandlersRegistry() = default;
    virtual void Add(std::shared_ptr<IDeepLinkHandler> handler) = 0;  // ignored when the domain has a handler already
    virtual std::shared_ptr<IDeepLinkHandler> GetHandler(std::string_view domain) const = 0;  // null: there is none
};

// Called by a program that was opened by a link. It leaves the link among the player's data, for the game that is
// running or about to start. An empty link only brings that game to the front.
void LeaveDeepLink(const std::filesystem::path& dataFolder, const std::string& url);
