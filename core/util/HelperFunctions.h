#pragma once

#include <string>

/// Functions that all subsystems share.
class HelperFunctions {
public:
    /// Fit to be the name of one file or folder: no separator, and neither this folder nor the one above.
    static std::string ReplaceInvalidChars(std::string fileName);
};
