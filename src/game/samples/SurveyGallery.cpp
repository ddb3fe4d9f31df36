#include "game/samples/SurveyGallery.h"

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "liveops/surveys/SurveyManager.h"
#include "runtime/JsonSerializer.h"

void SurveyGallery::Describe(Description<SurveyGallery>& type) {
    type.Extends<UIView>().Field("reports", &SurveyGallery::reports).Message("AskClicked", &SurveyGallery::AskClicked);
}

void SurveyGallery::Ask() {
    reports->SetText("");
    const auto events = std::make_shared<AnalyticsMemory>();
    const auto survey =
        JsonSerializer::Decode<SurveyMetaData>(Resources::LoadBytes("Gallery/Survey.json").value_or(""));
    const auto manager = std::make_shared<SurveyManager>(events);
    fiber->Start(manager->StartSurvey("sample", survey.value_or(SurveyMetaData()), [this, events] {
        std::string lines;
        for (const auto& event : events->events) lines += (lines.empty() ? "" : "\n") + event.parameters.ToText();
        reports->SetText(lines);
    }));
}
