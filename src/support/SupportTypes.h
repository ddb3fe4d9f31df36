#pragma once

// Registers the screens of the help desk by the names that templates use.
void RegisterSupportTypes();
