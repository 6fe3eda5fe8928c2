/*
 * Digests a certificate's public key alone, so certificates that share a key share a fingerprint.
 */
#include "engine/network/Fingerprint.h"

#include "engine/files/Cipher.h"

#include <openssl/crypto.h>
#include <openssl/x509.h>

#include <algorithm>

namespace Engine {

std::string FingerprintOf(const x509_st* certificate) {
    // Starts as null so that OpenSSL allocates the buffer, which is freed below.
    unsigned char* bytes = nullptr;
    const int size = i2d_X509_PUBKEY(X509_get_X509_PUBKEY(certificate), &bytes);
    const std::string key(reinterpret_cast<const char*>(bytes), std::size_t(std::max(size, 0)));
    OPENSSL_free(bytes);
    return ToBase64(Sha256(key));
}

} // namespace Engine
