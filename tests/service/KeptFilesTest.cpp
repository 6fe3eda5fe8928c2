#include "service/KeptFiles.h"

#include "engine/files/Cipher.h"
#include "engine/files/Files.h"
#include "tests/FullDisk.h"

#include <gtest/gtest.h>

using namespace Service;

namespace {

/// As older versions did: without a digest.
void Keep(Database& database, const std::filesystem::path& folder, const std::string& name,
          const std::string& bytes) {
    std::filesystem::create_directories(folder);
    ASSERT_TRUE(Engine::WriteFile(folder / name, bytes));
    database.Run("INSERT INTO files (email, unique_hash, name, thumbnail, file, file_type, "
                 "additional_resources, size, created_at, updated_at) "
                 "VALUES ('me', ?, 'n', '', ?, 't', '', ?, '', '')",
                 {name, name, std::int64_t(bytes.size())});
}

} // namespace

TEST(KeptFiles, OlderOnesGetTheirDigestsLater) {
    const TemporaryFolder folder;
    Database database(folder / "service.db");
    const KeptFiles files(database, folder / "files");
    Keep(database, files.Folder(), "knee", "bytes");
    EXPECT_EQ(files.DigestOf("knee")->sha256, "");
    std::stop_source over;
    over.request_stop();
    files.AddDigests(over.get_token());
    EXPECT_EQ(files.DigestOf("knee")->sha256, "");
    files.AddDigests({});
    EXPECT_EQ(files.DigestOf("knee")->sha256, Engine::ToHex(Engine::Sha256("bytes")));
    EXPECT_EQ(files.DigestOf("knee")->length, 5);
    EXPECT_FALSE(files.DigestOf("hip"));
}

TEST(KeptFiles, ThoseOfOneNameGetNamesOfTheirOwn) {
    const TemporaryFolder folder;
    Database database(folder / "service.db");
    const KeptFiles files(database, folder / "files");
    const std::string longest(220, 'n');
    const struct {
        const char *hash, *name, *type;
        std::string later;
    } kept[] = {
        {"oldest", "Knee", "scene", "Knee (4)"},
        {"old", "Knee", "scene", "Knee (3)"},
        {"2", "Knee (2)", "scene", "Knee (2)"},
        {"scan", "Knee", "scan", "Knee"},
        {"room", "Knee", "scene", "Knee"},
        {"new", "Knee", "scene", "Knee"},
        {"long", longest.c_str(), "scene", std::string(200, 'n') + " (2)"},
        {"longer", longest.c_str(), "scene", longest},
    };
    for (const auto& [hash, name, type, later] : kept) {
        Keep(database, files.Folder(), hash, "bytes");
        database.Run("UPDATE files SET name = ?, file_type = ? WHERE unique_hash = ?",
                     {std::string(name), std::string(type), std::string(hash)});
    }
    database.Run("INSERT INTO room_files VALUES ('room', 'Class 1')");
    for (int start = 0; start < 2; ++start) {
        files.TellNamesApart();
        for (const auto& [hash, name, type, later] : kept)
            EXPECT_EQ(database.Run("SELECT name FROM files WHERE unique_hash = ?", {std::string(hash)})[0][0],
                      Database::Value(later))
                << hash;
    }
}

TEST(KeptFiles, AreDeletedFromAFullDisk) {
    const FullDisk disk(2048);
    if (!disk)
        GTEST_SKIP() << "only who may mount a disk has a full one";
    Database database(disk / "service.db");
    const KeptFiles files(database, disk / "files");
    constexpr int Count = 30;
    for (int i = 0; i < Count; ++i)
        Keep(database, files.Folder(), std::to_string(i), std::string(20'000, 'x'));
    disk.Fill();
    for (int i = 0; i < Count; ++i) {
        EXPECT_TRUE(files.Delete(std::to_string(i))) << i;
        EXPECT_FALSE(std::filesystem::exists(files.Folder() / std::to_string(i)));
        disk.Fill();
    }
    EXPECT_FALSE(files.Delete("0"));
}
