#include "accounts/settings/PlayerRegistry.h"

#include "core/settings/SPrefs.h"
#include "engine/Runtime.h"
#include "engine/Text.h"
#include "engine/files/Settings.h"

using namespace Engine;

namespace {

Settings& Store() { return Runtime::Current().Settings(); }

std::int32_t Number(const std::string& key, std::int32_t standard = 0) {
    if (!Store().Number(key))
        Store().Set(key, standard);
    return *Store().Number(key);
}

std::string ProtectedText(const std::string& key) {
    if (!SPrefs::HasKey(key))
        SPrefs::SetString(key, "");
    return SPrefs::GetString(key);
}

std::int32_t ProtectedNumber(const std::string& key) {
    if (!SPrefs::HasKey(key))
        SPrefs::SetInt(key, 0);
    return SPrefs::GetInt(key);
}

std::string VersionKey(const std::string& languageindex) { return "LanguageVersion_" + languageindex; }
std::string SelectedKey(const std::string& languageindex) { return "SelectedLanguage_" + languageindex; }

} // namespace

std::string PlayerRegistry::GetEmail() { return ProtectedText("3DvitPlayerUserName"); }
void PlayerRegistry::SetEmail(const std::string& email) { SPrefs::SetString("3DvitPlayerUserName", email); }
std::string PlayerRegistry::GetPassword() { return ProtectedText("3DvitPlayerUserPass"); }
void PlayerRegistry::SetPassword(const std::string& password) {
    SPrefs::SetString("3DvitPlayerUserPass", password);
}
std::string PlayerRegistry::GetAccountKey() { return ProtectedText("AccountKey"); }
void PlayerRegistry::SetAccountKey(const std::string& key) { SPrefs::SetString("AccountKey", key); }
std::int32_t PlayerRegistry::GetDomainIndex() { return ProtectedNumber("domain_index"); }
void PlayerRegistry::SetDomainIndex(std::int32_t index) { SPrefs::SetInt("domain_index", index); }
std::string PlayerRegistry::GetDicomRestoreScene() { return ProtectedText("DicomRestoreScene"); }
void PlayerRegistry::SetDicomRestoreScene(const std::string& RestoreSceneName) {
    SPrefs::SetString("DicomRestoreScene", RestoreSceneName);
}

std::int32_t PlayerRegistry::GetQualityLevel() { return Number("Quality"); }
void PlayerRegistry::SetQualityLevel(std::int32_t level) { Store().Set("Quality", level); }
std::int32_t PlayerRegistry::GetScreenWidth() { return Number("MinimizedWidth", 1280); }
std::int32_t PlayerRegistry::GetScreenHeight() { return Number("MinimizedHeight", 720); }
void PlayerRegistry::SetScreenSize(std::int32_t width, std::int32_t height) {
    Number("MinimizedWidth", width);
    Number("MinimizedHeight", height);
}
std::int32_t PlayerRegistry::GetEnvironmentIndex() { return Number("environment"); }
void PlayerRegistry::SetEvironmentIndex(std::int32_t index) { Store().Set("environment", index); }

std::string PlayerRegistry::GetBundleHash(const std::string& bundleIndex) {
    return Store().Text("bundle_" + bundleIndex).value_or("");
}
void PlayerRegistry::SetBundleHash(const std::string& bundleIndex, const std::string& hash) {
    Store().Set("bundle_" + bundleIndex, hash);
}
std::int32_t PlayerRegistry::GetBundlesCount() {
    const std::int32_t count = Number("bundlecount");
    // A damaged number would name catalogues without end.
    return count > 0 && GetBundleHash(std::to_string(count - 1)).empty() ? 0 : count;
}
void PlayerRegistry::SetBundlesCount(std::int32_t count) { Store().Set("bundlecount", count); }
std::int32_t PlayerRegistry::GetBundlesBuildNumber() { return Number("addressables_build_number"); }
void PlayerRegistry::SetBundlesBuildNumber(std::int32_t number) {
    Store().Set("addressables_build_number", number);
}

std::int32_t PlayerRegistry::GetPrimaryLanguage() { return Number("PrimaryLanguage"); }
void PlayerRegistry::SetPrimaryLanguage(std::int32_t languageindex) {
    Store().Set("PrimaryLanguage", languageindex);
}
std::int32_t PlayerRegistry::GetSecondaryLanguage() { return Number("SecondaryLanguage", 1); }
void PlayerRegistry::SetSecondaryLanguage(std::int32_t languageindex) {
    Store().Set("SecondaryLanguage", languageindex);
}
std::int32_t PlayerRegistry::GetLanguageVersion(const std::string& languageindex) {
    return Number(VersionKey(languageindex));
}
bool PlayerRegistry::HasLanguageVersion(const std::string& languageindex) {
    return Store().Has(VersionKey(languageindex));
}
void PlayerRegistry::SetLanguageVersion(const std::string& languageindex, std::int32_t languageversion) {
    Store().Set(VersionKey(languageindex), languageversion);
}

bool PlayerRegistry::HasDownloadedLanguage(std::int32_t index) {
    const std::string languageindex = std::to_string(index);
    if (!Store().Has(SelectedKey(languageindex)) && (index == 0 || index == 1))
        SetDownloadedLanguage(languageindex);
    return Store().Has(SelectedKey(languageindex));
}
void PlayerRegistry::SetDownloadedLanguage(const std::string& languageindex) {
    const std::optional<std::int32_t> index = ParseInt(languageindex);
    Require(index && *index == std::int16_t(*index), "A language's index is a number");
    Store().Set(SelectedKey(languageindex), *index);
}
void PlayerRegistry::DeleteLanguage(const std::string& languageindex) {
    Store().Remove(VersionKey(languageindex));
    Store().Remove(SelectedKey(languageindex));
}
