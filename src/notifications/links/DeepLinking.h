#pragma once

#include "analytics/Analytics.h"
#include "base/DateTime.h"
#include "notifications/DeepLinks.h"

// Where a link waits until the game handles it.
class IDeepLinkRetriever {
public:
    virtual ~IDeepLinkRetriever() = default;
    virtual bool HasDeepLink() = 0;
    virtual std::string GetUrl() const = 0;
    virtual void Consume() = 0;
};

// The file of LeaveDeepLink. It outlasts a game that is killed before it has handled the link. Any web page can send
// one, so only short links with the game's own scheme count.
class DeepLinkFile final : public IDeepLinkRetriever {
public:
    DeepLinkFile(const std::filesystem::path& dataFolder, std::string scheme);

    bool HasDeepLink() override;
    std::string GetUrl() const override { return url; }
    void Consume() override;

    bool IsNew();  // whether a link has come since the last call

private:
    std::filesystem::path file;
    std::string scheme, url;
    DateTime known;
};

class DeepLinkHandlersRegistry final : public IDeepLinkHandlersRegistry {
public:
    void Add(std::shared_ptr<IDeepLinkHandler> handler) override { handlers.emplace(handler->GetDomain(), handler); }
    std::shared_ptr<IDeepLinkHandler> GetHandler(std::string_view domain) const override {
        const auto found = handlers.find(domain);
        return found == handlers.end() ? nullptr : found->second;
    }

private:
    std::map<std::string, std::shared_ptr<IDeepLinkHandler>, std::less<>> handlers;
};

// Hands a link that waits to its handler, and reports it.
class DeepLinksController {
public:
    DeepLinksController(std::shared_ptr<IDeepLinkRetriever> retriever,
                        std::shared_ptr<IDeepLinkHandlersRegistry> registry, std::shared_ptr<IAnalytics> analytics)
        : retriever(std::move(retriever)), registry(std::move(registry)), analytics(std::move(analytics)) {}

    void HandleDeepLink();

private:
    void NotifyDeepLinkHandlers(const std::string& url);

    std::shared_ptr<IDeepLinkRetriever> retriever;
    std::shared_ptr<IDeepLinkHandlersRegistry> registry;
    std::shared_ptr<IAnalytics> analytics;
};
