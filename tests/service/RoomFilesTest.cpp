/*
 * Uploads files for an account and for rooms through the real routes, then checks that RoomFiles
 * removes what belongs to rooms that are no longer open. The test's set of open rooms is shared by
 * the routes and the watch, so changing it between the two plays the part of a restart.
 */
#include "service/RoomFiles.h"

#include "engine/files/Files.h"
#include "service/routes/FileRoutes.h"
#include "tests/ServiceTest.h"

using namespace Service;

class RoomFilesTest : public ServiceTest {
protected:
    RoomFilesTest() {
        AddFileRoutes(router, database, Folder() / "files",
                      [this](const std::string& room) { return open.contains(room); });
    }

    /// The status of the answer.
    int Send(const std::string& place) {
        Question question{.texts = {{"name", "CT"}, {"file_type", "dicom_file"}}};
        for (const char* part : {"file", "thumbnail"}) {
            question.files[part] = Folder() / part;
            EXPECT_TRUE(Engine::WriteFile(question.files[part], "x"));
            question.digests[part] = "of x";
        }
        // An empty place is the account's own upload; "/rooms/Hand" is one for a room, refused
        // with 404 unless that room is open.
        const std::optional<Router::Found> route = router.Find("POST", "/api/nuvelta/files/me" + place);
        question.names = route->names;
        return (*route->answering)(question).status;
    }
    std::size_t PartsKept() {
        return std::size_t(std::distance(std::filesystem::directory_iterator(Folder() / "files"), {}));
    }
    std::unique_ptr<RoomFiles> Watch(int patience) {
        return std::make_unique<RoomFiles>(
            KeptFiles(database, Folder() / "files"), [this] { return open; }, std::chrono::seconds(patience));
    }

    std::set<std::string> open;
    Database database{Folder() / "service.db"};
    Router router;
};

TEST_F(RoomFilesTest, AServiceStartsWithoutWhatAnEarlierOneHasLeftOfRooms) {
    EXPECT_EQ(Send("/rooms/Hand"), 404);
    EXPECT_EQ(Send("/rooms/"), 404);
    open = {"Hand", "Foot"};
    EXPECT_EQ(Send(""), 200);
    EXPECT_EQ(Send("/rooms/Hand"), 200);
    EXPECT_EQ(Send("/rooms/Foot"), 200);
    ASSERT_TRUE(Engine::WriteFile(Folder() / "files/room-lost", "x"));
    // Three uploads of two parts each make 6, and the stray file makes 7.
    EXPECT_EQ(PartsKept(), 7u);

    open = {"Foot"}; // on another server
    // With 60 seconds of patience just the stray file goes, 7 to 6. With none, Hand's two parts go
    // as well, which leaves 4.
    for (const auto& [patience, parts] : {std::pair(60, 6u), {0, 4u}}) {
        const auto watch = Watch(patience);
        EXPECT_TRUE(WaitUntil([&] { return PartsKept() == parts; })) << patience;
    }
    EXPECT_EQ(database.Run("SELECT count(*) FROM files")[0][0], Database::Value(2));
}
