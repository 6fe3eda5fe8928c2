#include "engine/Cipher.h"
#include "engine/FileLock.h"
#include "engine/Files.h"
#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/Text.h"
#include "service/AccountRoutes.h"
#include "service/ContentRoutes.h"
#include "service/Database.h"
#include "service/FileRoutes.h"
#include "service/PageRoutes.h"
#include "service/Server.h"
#include "service/StartRoutes.h"

#include <iostream>
#include <thread>

#include <sys/stat.h>

using namespace Engine;
using namespace Service;

namespace {

std::string RandomText(std::size_t length) {
    constexpr std::string_view Letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";
    constexpr std::size_t Even =
        256 / Letters.size() * Letters.size(); // beyond it some letters came too often
    std::string text;
    while (text.size() < length) {
        for (const char byte : RandomBytes(length - text.size())) {
            if (std::uint8_t(byte) < Even)
                text += Letters[std::uint8_t(byte) % Letters.size()];
        }
    }
    return text;
}

/// 24 characters, made once for this folder.
std::string Credential(Database& database) {
    std::optional<std::string> credential = database.Fact("credential");
    if (!credential) {
        credential = "vitrane:" + RandomText(16);
        database.SetFact("credential", *credential);
    }
    return *credential;
}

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
/// program that holds `programs.lock`.
int Run(const std::filesystem::path& folder, Trial* trial) {
    ::umask(077); // what users keep is their own
    if (const Result<> made = MakeOwnFolder(folder); !made) {
        Log::Error(made.Why());
        return 1;
    }
    std::optional<FileLock> noProgramLeft; // goes last, so that the next program waits until all is over
    const std::optional<FileLock> only = FileLock::Try(folder / "service.lock", FileLock::Kind::Alone);
    if (!only) {
        Log::Error("The service runs already.");
        return 1;
    }
    Database database(folder / "service.db");
    const Content content(ContentFolder(folder, trial));
    Router router;
    AddStartRoutes(router, database, content);
    AddAccountRoutes(router, database);
    AddFileRoutes(router, database, folder / "files");
    AddContentRoutes(router, content);
    AddPageRoutes(router, FolderOfProgram().parent_path() / "browser" / "page"); // beside these programs' own

    // The same port as before where possible: programs know content by its address.
    const std::string credential = Credential(database);
    Server server(router, credential, folder / "incoming", trial);
    const int port = server.Open(ParseInt(database.Fact("port").value_or("")).value_or(0));
    if (port == 0) {
        Log::Error("The service finds no free port.");
        return 1;
    }
    database.SetFact("port", std::to_string(port));
    const std::string address = "http://" + credential + "@127.0.0.1:" + std::to_string(port);
    const std::filesystem::path addressFile = folder / "address";
    if (const Result<> written = WriteFile(addressFile, address + "\n", Readers::Owner); !written) {
        Log::Error(written.Why());
        return 1;
    }
    std::cout << address << std::endl;

    std::thread watch([&] {
        noProgramLeft.emplace(folder / "programs.lock", FileLock::Kind::Alone);
        server.Stop();
    });
    server.Serve();
    watch.join();
    std::error_code gone; // it was only there for programs
    std::filesystem::remove(addressFile, gone);
    return 0;
}

} // namespace

/// vitrane-service FOLDER [TRIAL]
int main(int count, char** arguments) {
    if (count < 2) {
        Log::Error("The service is started by the program, which names a folder for its data.");
        return 2;
    }
    std::optional<Trial> trial;
    if (count > 2)
        trial.emplace(arguments[2]);
    try {
        return Run(arguments[1], trial ? &*trial : nullptr);
    } catch (const std::exception& error) {
        Log::Error(std::string("The service can't run: ") + error.what());
        return 1;
    }
}
