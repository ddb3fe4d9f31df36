#pragma once

// The screens of the help desk, by the names that templates use.
void RegisterSupportTypes();
