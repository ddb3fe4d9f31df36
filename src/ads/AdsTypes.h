#pragma once

void RegisterAdsTypes();
