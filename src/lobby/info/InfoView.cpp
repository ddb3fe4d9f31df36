#include "lobby/InfoView.h"

#include "runtime/FiberAnimation.h"
#include "runtime/FiberHelper.h"

// ---- A page

void InfoViewPage::Element::Describe(Description<Element>& type) {
    type.Field("widget", &Element::widget).Field("time", &Element::time).Field("goesTo", &Element::goesTo);
}

void InfoViewPage::Describe(Description<InfoViewPage>& type) {
    type.Extends<Component>()
        .Field("elementsToShow", &InfoViewPage::elementsToShow)
        .Field("skeletonAnimation", &InfoViewPage::skeletonAnimation)
        .Field("elementsAppearAlphaCurve", &InfoViewPage::elementsAppearAlphaCurve)
        .Field("elementsAppearScaleCurve", &InfoViewPage::elementsAppearScaleCurve)
        .Field("elementsAppearMoveCurve", &InfoViewPage::elementsAppearMoveCurve);
    type.Field("elementsTimingsMultiplier", &InfoViewPage::elementsTimingsMultiplier)
        .Field("elementAnimationDuration", &InfoViewPage::elementAnimationDuration)
        .Field("animationDelay", &InfoViewPage::animationDelay)
        .Field("fadeScale", &InfoViewPage::fadeScale)
        .Field("fadeAlpha", &InfoViewPage::fadeAlpha)
        .Field("animateOnStart", &InfoViewPage::animateOnStart);
}

void InfoViewPage::Started() {
    if (animateOnStart) fiber->Start(StartAnimation());
}

Routine InfoViewPage::StartAnimation() {
    if (skeletonAnimation) skeletonAnimation->Reload();
    for (Element& element : elementsToShow) {
        SceneObject& object = element.widget->Owner();
        if (!isInitialized) element.place = object.LocalPosition();
        object.SetLocalPosition(element.place);
        element.widget->SetAlpha(0);
        if (fadeScale) object.SetLocalScale(0);  // together with what lies on it
    }
    isInitialized = true;
    co_yield FiberHelper::Wait(animationDelay);
    std::vector<Routine> appearances;
    for (const Element& element : elementsToShow) appearances.push_back(Show(element));
    co_yield FiberHelper::RunParallel(std::move(appearances));
}

Routine InfoViewPage::Show(Element element) {
    const float pace = skeletonAnimation && skeletonAnimation->timeScale > 0 ? skeletonAnimation->timeScale : 1;
    co_yield FiberHelper::Wait(element.time * elementsTimingsMultiplier / pace);
    const Handle<SceneObject> object = &element.widget->Owner();
    std::vector<Routine> motions;
    if (fadeScale)
        motions.push_back(FiberAnimation::ScaleTransform(object, vec3(0), vec3(1), elementsAppearScaleCurve,
                                                         elementAnimationDuration));
    if (fadeAlpha)
        motions.push_back(FiberAnimation::Animate(elementAnimationDuration, elementsAppearAlphaCurve,
                                                  [widget = element.widget](float alpha) { widget->SetAlpha(alpha); }));
    if (element.goesTo)
        motions.push_back(FiberAnimation::MoveTransform(object, object->Position(), element.goesTo->Position(),
                                                        elementsAppearMoveCurve, elementAnimationDuration));
    co_yield FiberHelper::RunParallel(std::move(motions));
}

// ---- The view

void InfoView::Describe(Description<InfoView>& type) {
    type.Extends<UIView>()
        .Field("pages", &InfoView::pages)
        .Field("previousPageButton", &InfoView::previousPageButton)
        .Field("nextPageButton", &InfoView::nextPageButton);
    type.Message("NextButtonClicked", &InfoView::NextButtonClicked)
        .Message("PreviousButtonClicked", &InfoView::PreviousButtonClicked);
}

void InfoView::ShowPage(int index) {
    const int count = static_cast<int>(pages.size());
    if (index < 0 || index >= count) return;
    currentPageIndex = index;
    for (int i = 0; i < count; ++i) pages[static_cast<std::size_t>(i)]->Owner().SetActive(i == index);
    if (previousPageButton) previousPageButton->SetActive(index > 0);
    if (nextPageButton) nextPageButton->SetActive(index < count - 1);
    fiber->Start(pages[static_cast<std::size_t>(index)]->StartAnimation());
}
