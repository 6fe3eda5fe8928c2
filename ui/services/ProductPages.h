#pragma once

#include "engine/Event.h"

#include <string>

/// A path is one on the product's own server, all else an address already. Stays a path while that isn't
/// known.
std::string ProductPage(const std::string& address);
/// Who shows such pages within the program, as in headsets, where the user doesn't see his browser.
struct ProductPageViewer : Engine::Tracked {
    Engine::Event<const std::string&> OnOpened;
};

/// Shows a page there, else in the user's browser.
void OpenProductPage(std::string address);
