#pragma once

#include <string_view>

class UILabel;

// Letters on a button or a ribbon have the colour of its edge around them: button-red, ribbon-purple.
void OutlineLikeEdge(UILabel& label, std::string_view spriteName);
