#pragma once

void RegisterEventMapTypes();
