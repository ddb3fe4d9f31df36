#pragma once

#include "runtime/Routine.h"
#include "ui/UIView.h"

// Runs a routine behind a view that asks to wait, and closes the view however the routine ends.
inline Routine RunBehind(Handle<UIView> progress, Routine routine) {
    co_yield OnExit{[progress] {
        if (progress) progress->Close(0);
    }};
    co_yield routine;
}
