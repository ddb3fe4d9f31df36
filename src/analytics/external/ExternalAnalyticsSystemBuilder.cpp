/*
 * Gives out a new ExternalAnalytics with each Build, owned jointly by those who receive it.
 */
#include "analytics/ExternalAnalyticsSystemBuilder.h"

#include "boot/BuilderOf.h"

ExternalAnalyticsSystem ExternalAnalyticsSystemBuilder::Build() { return {std::make_shared<ExternalAnalytics>()}; }
template BuilderInfo BuilderOf<ExternalAnalyticsSystemBuilder>();
