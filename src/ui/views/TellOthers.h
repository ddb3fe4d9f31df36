#pragma once

#include "base/Event.h"
#include "engine/scene/SourceLine.h"
#include "ui/UIView.h"

// Raises an event about a view. Those who hear of it keep it neither from coming nor from going: their errors are
// reported, and whoever waits for the view goes on.
inline void TellOthers(const Event<UIView&>& event, UIView& view) {
    GuardMoment(view, "a listener to the life", [&] { event.Raise(view); });
}
