#pragma once

#include <cstdint>
#include <string>

/// Typed access to what the program keeps on the device between runs. Reading a missing setting stores its
/// default, except where it says otherwise.
class PlayerRegistry {
public:
    // Protected: the remembered sign-in, its server (0 global, 1 China), and a scene to be restored.
    static std::string GetEmail();
    static void SetEmail(const std::string& email);
    static std::string GetPassword();
    static void SetPassword(const std::string& password);
    static std::string GetAccountKey();
    static void SetAccountKey(const std::string& key);
    static std::int32_t GetDomainIndex();
    static void SetDomainIndex(std::int32_t index);
    static std::string GetDicomRestoreScene();
    static void SetDicomRestoreScene(const std::string& RestoreSceneName);

    static std::int32_t GetQualityLevel();
    static void SetQualityLevel(std::int32_t level);
    static std::int32_t GetScreenWidth();
    static std::int32_t GetScreenHeight();
    /// The first size stored stays.
    static void SetScreenSize(std::int32_t width, std::int32_t height);
    /// Of what surrounds the user of a headset.
    static std::int32_t GetEnvironmentIndex();
    static void SetEvironmentIndex(std::int32_t index);

    /// Empty for an unknown catalogue, and then stores nothing.
    static std::string GetBundleHash(const std::string& bundleIndex);
    static void SetBundleHash(const std::string& bundleIndex, const std::string& hash);
    static std::int32_t GetBundlesCount();
    static void SetBundlesCount(std::int32_t count);
    static std::int32_t GetBundlesBuildNumber();
    static void SetBundlesBuildNumber(std::int32_t number);

    static std::int32_t GetPrimaryLanguage();
    static void SetPrimaryLanguage(std::int32_t languageindex);
    static std::int32_t GetSecondaryLanguage();
    static void SetSecondaryLanguage(std::int32_t languageindex);
    static std::int32_t GetLanguageVersion(const std::string& languageindex);
    static bool HasLanguageVersion(const std::string& languageindex);
    static void SetLanguageVersion(const std::string& languageindex, std::int32_t languageversion);
    /// The first two languages count as downloaded from the start, and are marked so here.
    static bool HasDownloadedLanguage(std::int32_t index);
    static void SetDownloadedLanguage(const std::string& languageindex);
    static void DeleteLanguage(const std::string& languageindex);
};
