#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/files/FileLock.h"
#include "engine/files/Files.h"
#include "service/Database.h"
#include "service/Installation.h"
#include "service/http/Server.h"
#include "service/rooms/RoomServer.h"
#include "service/routes/AccountRoutes.h"
#include "service/routes/ContentRoutes.h"
#include "service/routes/FileRoutes.h"
#include "service/routes/PageRoutes.h"
#include "service/routes/StartRoutes.h"

#include <iostream>
#include <thread>

#include <sys/stat.h>

using namespace Engine;
using namespace Service;

namespace {

/// Built beside the programs. Trials may bring their own, and so may the service's folder.
std::filesystem::path ContentFolder(const std::filesystem::path& folder, const Trial* trial) {
    std::error_code missing;
    if (trial && std::filesystem::is_directory(trial->ContentFolder(), missing))
        return trial->ContentFolder();
    if (std::filesystem::is_directory(folder / "content", missing))
        return folder / "content";
    return FolderOfProgram() / "content";
}

/// Writes its address, once it answers, to standard output and into the folder, and ends with the last
/// program that holds `programs.lock`. Otherwise tells why there is no service.
Result<> Run(const std::filesystem::path& folder, Trial* trial) {
    ::umask(077); // what users keep is their own
    if (Result<> made = MakeOwnFolder(folder); !made)
        return made;
    std::optional<FileLock> noProgramLeft; // goes last, so that the next program waits until all is over
    const std::optional<FileLock> only = FileLock::Try(folder / "service.lock", FileLock::Kind::Alone);
    if (!only)
        return Error("The service runs already.");
    Database database(folder / "service.db");
    const Content content(ContentFolder(folder, trial));
    Router router;
    AddStartRoutes(router, database, content);
    AddAccountRoutes(router, database);
    AddFileRoutes(router, database, folder / "files");
    AddContentRoutes(router, content);
    AddPageRoutes(router, FolderOfProgram().parent_path() / "browser" / "page"); // beside these programs' own

    // The same port as before where possible: programs know content by its address.
    Installation installation(database);
    const std::string credential = installation.Credential();
    Server server(router, credential, folder / "incoming", trial);
    const int port = server.Open(installation.Port());
    if (port == 0)
        return Error("The service finds no free port.");
    installation.SetPort(port);
    RoomServer rooms(server.WhoMayAsk());
    server.HandOverRooms([&](int socket, std::string received) { rooms.Add(socket, std::move(received)); });
    const std::string address = "http://" + credential + "@127.0.0.1:" + std::to_string(port);
    const std::filesystem::path addressFile = folder / "address";
    if (Result<> written = WriteFile(addressFile, address + "\n", Readers::Owner); !written)
        return written;
    std::cout << address << std::endl;

    std::thread watch([&] {
        noProgramLeft.emplace(folder / "programs.lock", FileLock::Kind::Alone);
        server.Stop();
    });
    server.Serve();
    watch.join();
    std::error_code gone; // it was only there for programs
    std::filesystem::remove(addressFile, gone);
    return {};
}

Result<> TryToRun(const std::filesystem::path& folder, Trial* trial) {
    try {
        return Run(folder, trial);
    } catch (const std::exception& error) {
        return Error(error.what());
    }
}

} // namespace

/// vitrane-service FOLDER [TRIAL]
int main(int count, char** arguments) {
    if (count < 2) {
        Log::Error("The service is started by the program, which names a folder for its data.");
        return 2;
    }
    KeepMemoryTogether();
    std::optional<Trial> trial;
    if (count > 2)
        trial.emplace(arguments[2]);
    const Result<> ran = TryToRun(arguments[1], trial ? &*trial : nullptr);
    if (ran)
        return 0;
    Log::Error(ran.Why());
    std::cout << ran.Why() << std::endl; // the program that waits for an address tells its user
    return 1;
}
