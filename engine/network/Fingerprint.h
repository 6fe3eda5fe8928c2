#pragma once

#include <string>

struct x509_st;

namespace Engine {

/// By which a certificate is known when nobody vouches for it: SHA-256 of its public key, in Base64.
std::string FingerprintOf(const x509_st* certificate);

/// What is said when somebody else answers.
constexpr const char* WrongFingerprint = "The certificate there has another fingerprint.";

} // namespace Engine
