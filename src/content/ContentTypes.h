#pragma once

void RegisterContentTypes();
