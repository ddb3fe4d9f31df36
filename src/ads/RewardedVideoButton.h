#pragma once

#include "ads/IRewardedVideoPresenter.h"

class ButtonWithSpinner;

// The button that offers a video tells whether there is one now, or why not. Asked each frame.
void ReflectVideo(ButtonWithSpinner& button, const IRewardedVideoPresenter& videos, AdGroupContext placement);
