#pragma once

void RegisterMapEventTypes();
