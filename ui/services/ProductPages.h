#pragma once

#include <string>

/// Shows a page in the user's browser. A path is one on the product's own server.
void OpenProductPage(std::string address);
