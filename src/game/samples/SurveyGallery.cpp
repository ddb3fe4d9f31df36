#include "game/samples/SurveyGallery.h"

#include "boot/ManagerRepository.h"
#include "engine/assets/Resources.h"
#include "inventory/IInventoryManager.h"
#include "liveops/surveys/SurveyManager.h"
#include "runtime/JsonSerializer.h"

SurveyMetaData LoadSampleSurvey() {
    return JsonSerializer::Decode<SurveyMetaData>(Resources::LoadBytes("Gallery/Survey.json").value_or(""))
        .value_or(SurveyMetaData());
}

void SurveyGallery::Describe(Description<SurveyGallery>& type) {
    type.Extends<UIView>().Field("reports", &SurveyGallery::reports).Message("AskClicked", &SurveyGallery::AskClicked);
}

void SurveyGallery::Ask() {
    reports->SetText("");
    const auto events = std::make_shared<AnalyticsMemory>();
    const auto manager = std::make_shared<SurveyManager>(events, ManagerRepository::Get<IInventoryManager>());
    fiber->Start(manager->StartSurvey("sample", LoadSampleSurvey(), [this, events] {
        std::string lines;
        for (const auto& event : events->events) lines += (lines.empty() ? "" : "\n") + event.parameters.ToText();
        reports->SetText(lines);
    }));
}
