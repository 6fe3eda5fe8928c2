#include "core/settings/Cryptor.h"

#include "engine/Runtime.h"
#include "engine/files/Cipher.h"

#include <algorithm>

using namespace Engine;

static_assert(sizeof(SETTINGS_KEY_NONVR) == 33 && sizeof(SETTINGS_KEY_VR) == 33, "Keys have 32 characters");
const std::string_view Cryptor::ENCRYPTION_KEY_NONVR = SETTINGS_KEY_NONVR;
const std::string_view Cryptor::ENCRYPTION_KEY_VR = SETTINGS_KEY_VR;

namespace {

struct SelectedKey : Tracked {
    std::string_view text = Cryptor::ENCRYPTION_KEY_NONVR;
};

std::string_view& _selectedEncryptionKey() { return Runtime::Current().Single<SelectedKey>()->text; }

} // namespace

void Cryptor::SetIsVR(bool isVR) {
    _selectedEncryptionKey() = isVR ? ENCRYPTION_KEY_VR : ENCRYPTION_KEY_NONVR;
}

std::string Cryptor::Hash(std::string_view value) { return ToHex(Sha1(value)); }

std::string Cryptor::Encrypt(std::string_view value) {
    return value.empty() ? std::string() : ToBase64(*EncryptAes(value, _selectedEncryptionKey()));
}

Result<std::string> Cryptor::Decrypt(std::string_view value) {
    if (value.empty())
        return std::string();
    const Result<std::string> secret = FromBase64(value);
    return secret ? DecryptAes(*secret, _selectedEncryptionKey()) : secret;
}

std::string Cryptor::GetRandomString(int length) {
    constexpr int most = 64;
    return ToBase64(RandomBytes(most)).substr(0, std::size_t(std::clamp(length, 0, most)));
}
