/*
 * Hands the analytics service to a new tooltip listener; std::get by type needs exactly one such
 * pointer in the tuple.
 */
#include "analytics/TooltipsSystemBuilder.h"

#include "boot/BuilderOf.h"

TooltipsSystem TooltipsSystemBuilder::Build() {
    return {std::make_shared<AnalyticsTooltipListener>(std::get<std::shared_ptr<IAnalytics>>(needed))};
}
template BuilderInfo BuilderOf<TooltipsSystemBuilder>();
