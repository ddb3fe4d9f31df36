#pragma once

void RegisterPrivacyTypes();
