#pragma once

#include "engine/Result.h"

#include <filesystem>
#include <memory>
#include <string>
#include <vector>

struct x509_st;

namespace Service {

/// What the service shows other machines, so that they know whom they speak to.
class Certificate {
public:
    /// PEM files. The certificate may be followed by those that vouch for it.
    static Engine::Result<Certificate> Read(std::filesystem::path file, std::filesystem::path key);
    /// One that the service has made itself for these names, and keeps in the folder. The key, and with it
    /// the fingerprint, stays the same for good.
    static Engine::Result<Certificate> MakeOwn(const std::filesystem::path& folder,
                                               const std::vector<std::string>& names);

    const std::filesystem::path& File() const { return _file; }
    const std::filesystem::path& Key() const { return _key; }
    /// As programs want it (engine/network/Fingerprint.h).
    std::string Fingerprint() const;
    bool IsFor(const std::string& name) const;
    /// The first name that is no pattern; empty without any.
    std::string Name() const;

private:
    std::filesystem::path _file, _key;
    std::shared_ptr<x509_st> _certificate;
};

} // namespace Service
