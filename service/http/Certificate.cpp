/*
 * Loads a certificate with its private key from PEM files, or makes a self-signed pair and keeps
 * it in a folder. Read accepts only a pair that fits together. MakeOwn first tries what is kept,
 * then signs a new certificate with the kept key where there is one, and ends through Read again,
 * so both ways give an equally checked result.
 */
#include "service/http/Certificate.h"

#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "engine/network/Fingerprint.h"

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <algorithm>

namespace Service {

using namespace Engine;
namespace fs = std::filesystem;

namespace {

constexpr long Day = 24 * 60 * 60, Lasts = 800 * Day, Renewed = 90 * Day; // browsers take no longer ones

// Makes a deleter without state from a library's free function, so each OpenSSL object is freed on
// every return.
template <auto Function> struct By {
    template <class T> void operator()(T* thing) const { Function(thing); }
};
using PrivateKey = std::unique_ptr<EVP_PKEY, By<EVP_PKEY_free>>;
using Bytes = std::unique_ptr<BIO, By<BIO_free>>;

/// None for what isn't there, or is something else.
template <class T, class Read> T* ReadPem(const fs::path& file, Read read) {
    const Result<std::string> text = ReadFile(file);
    if (!text)
        return nullptr;
    // The BIO only points into text, which therefore has to outlive it.
    const Bytes bytes(BIO_new_mem_buf(text->data(), int(text->size())));
    T* found = read(bytes.get(), nullptr, nullptr, nullptr);
    // A failed parse leaves entries in this thread's OpenSSL error queue, where a later call's
    // check could take them for its own.
    ERR_clear_error();
    return found;
}

template <class Write> Result<> WritePem(const fs::path& file, Write write) {
    const Bytes bytes(BIO_new(BIO_s_mem()));
    char* text = nullptr;
    if (write(bytes.get()) != 1)
        return Error("There is no certificate.");
    // The text belongs to the BIO, so it is written out before that goes.
    const long size = BIO_get_mem_data(bytes.get(), &text);
    return WriteFile(file, {text, std::size_t(size)}, Readers::Owner);
}

/// For these names, which nobody vouches for.
std::shared_ptr<X509> Make(EVP_PKEY* key, const std::vector<std::string>& names) {
    const std::shared_ptr<X509> made(X509_new(), X509_free);
    X509_set_version(made.get(), X509_VERSION_3);
    std::string serial = RandomBytes(8); // browsers refuse two with the same one
    // With the top bit clear the number stays positive within eight bytes: 0xC5 in front becomes
    // 0x45.
    serial.front() &= 0x7F;
    const std::unique_ptr<BIGNUM, By<BN_free>> number(
        BN_bin2bn(reinterpret_cast<const unsigned char*>(serial.data()), int(serial.size()), nullptr));
    BN_to_ASN1_INTEGER(number.get(), X509_get_serialNumber(made.get()));
    X509_gmtime_adj(X509_getm_notBefore(made.get()), -Day); // clocks differ
    X509_gmtime_adj(X509_getm_notAfter(made.get()), Lasts);
    X509_set_pubkey(made.get(), key);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(made.get()), "CN", MBSTRING_ASC,
                               reinterpret_cast<const unsigned char*>("Vitrane"), -1, -1, 0);
    // Issuer and subject are the same, as the certificate is signed with its own key.
    X509_set_issuer_name(made.get(), X509_get_subject_name(made.get()));
    std::string all;
    for (const std::string& name : names) {
        const std::unique_ptr<ASN1_OCTET_STRING, By<ASN1_OCTET_STRING_free>> address(
            a2i_IPADDRESS(name.c_str()));
        all += (all.empty() ? "" : ",") + std::string(address ? "IP:" : "DNS:") + name;
    }
    const std::unique_ptr<X509_EXTENSION, By<X509_EXTENSION_free>> extension(
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, all.c_str()));
    // Signing comes last because the signature covers all fields and the extension; it returns the
    // signature's size, or 0 on failure.
    if (!extension || X509_add_ext(made.get(), extension.get(), -1) != 1 ||
        X509_sign(made.get(), key, EVP_sha256()) == 0)
        return nullptr;
    return made;
}

bool LastsLongEnough(const X509* certificate) {
    std::time_t then = std::time(nullptr) + Renewed;
    // Positive only if the end lies after that moment; an unreadable date gives 0 and so counts as
    // too short. Of 800 days, the last 90 are thus not used.
    return X509_cmp_time(X509_get0_notAfter(certificate), &then) > 0;
}

} // namespace

Result<Certificate> Certificate::Read(fs::path file, fs::path key) {
    Certificate read;
    read._certificate.reset(ReadPem<X509>(file, PEM_read_bio_X509), X509_free);
    if (!read._certificate)
        return Error(file.string() + " is no certificate.");
    const PrivateKey secret(ReadPem<EVP_PKEY>(key, PEM_read_bio_PrivateKey));
    // Compares the certificate's public key with that of the private one, so files of two
    // different pairs are refused.
    if (!secret || X509_check_private_key(read._certificate.get(), secret.get()) != 1)
        return Error(key.string() + " isn\u2019t the certificate\u2019s key.");
    read._file = std::move(file);
    read._key = std::move(key);
    return read;
}

Result<Certificate> Certificate::MakeOwn(const fs::path& folder, const std::vector<std::string>& names) {
    const fs::path file = folder / "certificate.pem", keyFile = folder / "key.pem";
    Result<Certificate> kept = Read(file, keyFile);
    // Kept only if it is readable, lasts, and covers every name; one added name is enough for a
    // new certificate.
    if (kept && LastsLongEnough(kept->_certificate.get()) &&
        std::ranges::all_of(names, [&](const std::string& name) { return kept->IsFor(name); }))
        return kept;

    // Read apart from the certificate, so an expired or missing certificate doesn't cost the key.
    PrivateKey key(ReadPem<EVP_PKEY>(keyFile, PEM_read_bio_PrivateKey));
    if (!key) {
        key.reset(EVP_EC_gen("P-256"));
        // The key is stored before anything is signed with it; if a later step fails, the next
        // call finds it and goes on from there.
        const Result<> written = WritePem(keyFile, [&](BIO* to) {
            return PEM_write_bio_PrivateKey(to, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
        });
        if (!written)
            return Error(written.Why());
    }
    const std::shared_ptr<X509> made = Make(key.get(), names);
    if (!made)
        return Error("There can be no certificate for " + names.front());
    const Result<> written = WritePem(file, [&](BIO* to) { return PEM_write_bio_X509(to, made.get()); });
    return written ? Read(file, keyFile) : Error(written.Why());
}

std::string Certificate::Fingerprint() const { return FingerprintOf(_certificate.get()); }

bool Certificate::IsFor(const std::string& name) const {
    // Both return 1 only for a match, and 0 or a negative number otherwise, so a plain truth test
    // would accept errors. The first compares host names, the second addresses.
    return X509_check_host(_certificate.get(), name.data(), name.size(), 0, nullptr) == 1 ||
           X509_check_ip_asc(_certificate.get(), name.c_str(), 0) == 1;
}

std::string Certificate::Name() const {
    const std::unique_ptr<GENERAL_NAMES, By<GENERAL_NAMES_free>> names(static_cast<GENERAL_NAMES*>(
        X509_get_ext_d2i(_certificate.get(), NID_subject_alt_name, nullptr, nullptr)));
    // Without the extension names is null, for which the count is -1, so the loop is skipped.
    for (int i = 0; i < sk_GENERAL_NAME_num(names.get()); ++i) {
        const GENERAL_NAME* name = sk_GENERAL_NAME_value(names.get(), i);
        if (name->type != GEN_DNS)
            continue;
        const std::string text(reinterpret_cast<const char*>(ASN1_STRING_get0_data(name->d.dNSName)),
                               std::size_t(ASN1_STRING_length(name->d.dNSName)));
        // Of "*.example.org" and "example.org" the second is returned, as a pattern is no name to
        // connect to.
        if (!text.starts_with('*'))
            return text;
    }
    return {};
}

} // namespace Service
