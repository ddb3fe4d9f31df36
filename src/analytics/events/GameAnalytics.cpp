/*
 * Adds to each BasicEvent where in the game it happened. AnalyticsContext listens to the flow
 * stack and remembers the part of the game that was entered last, while the decorator registered
 * by Build writes the path of flows, the version of the configuration and that context into the
 * event.
 */
#include "analytics/GameAnalytics.h"

#include <algorithm>

#include "analytics/PuzzleCoreCommonAnalyticsSystemBuilder.h"
#include "base/TypeName.h"
#include "boot/BuilderOf.h"

namespace {

// Gives the class of the actual object without its namespaces. Without a colon rfind returns npos,
// and adding 1 wraps to 0, which keeps the whole name.
std::string ClassNameOf(const IFlow& flow) {
    const std::string name = TypeName(typeid(flow));
    return name.substr(name.rfind(':') + 1);
}

}  // namespace

std::string AnalyticsContext::CreateContextString() const {
    // Indexed by the enumerator, so the texts must stand in the order of MasterContext.
    constexpr const char* texts[] = {"main", "daily", "gate", "tournament", "onelifechallenge", "treasurehunt"};
    return texts[static_cast<int>(master)];
}

void AnalyticsContext::Follow(IFlowStack& flowStack) {
    // The handler uses this, so the subscription must not outlive the context.
    flowChanged = flowStack.changed.Subscribe([this](const std::shared_ptr<IFlow>& top, const std::shared_ptr<IFlow>&) {
        constexpr std::pair<std::string_view, MasterContext> parts[] = {
            {"MainMapFlow", MasterContext::Main},
            {"OneLifeChallengeMapFlow", MasterContext::OneLifeChallenge},
            {"GateFlow", MasterContext::Gate},
            {"TournamentMapFlow", MasterContext::Tournament},
            {"DailyQuestMapFlow", MasterContext::DailyQuest},
            {"TreasureHuntMapFlow", MasterContext::TreasureHunt}};
        if (!top) return;
        const auto part =
            std::ranges::find(parts, ClassNameOf(*top), &std::pair<std::string_view, MasterContext>::first);
        // Flows outside the table leave the context as it is: something opened on top of GateFlow
        // still counts as "gate". The same holds when the stack runs empty.
        if (part != std::end(parts)) master = part->second;
    });
}

void AnalyticsContext::RemoveSubContext(std::string_view name) {
    // Takes away one entry even if the name was added several times, and ignores an unknown name.
    if (const auto found = std::ranges::find(names, name); found != names.end()) names.erase(found);
}

std::string AnalyticsContext::GetSubContextStackAsString() const {
    std::string text;
    // The names "a" and "b" give "a:b".
    for (const std::string& name : names) text.append(text.empty() ? "" : ":").append(name);
    return text;
}

std::string MakeFlowStackAsPath(const IFlowStack& flowStack) {
    std::string path;
    for (const auto& flow : flowStack.TraverseStack()) {
        if (flow) path.append(path.empty() ? "" : "/").append(ClassNameOf(*flow));
    }
    return path;
}

PuzzleCoreCommonAnalyticsSystem PuzzleCoreCommonAnalyticsSystemBuilder::Build() {
    const auto& [flowStack, configuration, analytics, context] = needed;
    // The flows hold services that hold analytics.
    analytics->RegisterDecorator<BasicEvent>(
        [flows = std::weak_ptr(flowStack), configuration, context](BasicEvent& event) {
            // Once the flow stack is gone, the event keeps the location it had.
            if (const auto present = flows.lock()) event.flowLocation = MakeFlowStackAsPath(*present);
            event.configVersion = configuration->GetVersion();
            event.context = context->CreateContextString();
        });
    return {};
}
// Creates the code of BuilderOf for this builder here, so that other files can link to it.
template BuilderInfo BuilderOf<PuzzleCoreCommonAnalyticsSystemBuilder>();
