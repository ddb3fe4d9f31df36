#include "ads/network/AdTransitionView.h"

#include "engine/app/Time.h"

void AdTransitionView::ShowElements() {
    fullscreenButton->SetActive(false);
    elements->SetActive(true);
    Time::SetScale(1);  // networks halt the game, and may forget it so
}
