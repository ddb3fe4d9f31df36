#pragma once

#include <functional>
#include <string>

#include "ui/UIView.h"

// Puts a template on the screen by itself, to look at it: as large as the window shows, at the scale of the design
// view. False when there is no such template. Its texts go through `localize`; a view is given the parameters.
bool ShowTemplate(const std::string& path, std::function<std::string(const std::string&)> localize = {},
                  ViewParameters parameters = {});
