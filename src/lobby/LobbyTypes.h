#pragma once

void RegisterLobbyTypes();
