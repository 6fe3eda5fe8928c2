/*
 * Starts the service and keeps it up. The options decide which routes the router gets, whether the
 * server opens on this machine or for others, and whose rooms it shares; only when all that stands
 * does it serve. For programs on this machine it ends with the last of them, for others when it is
 * ended. Run's locals depend on each other, so that the order in which they are declared is also
 * the order in which they may be destroyed, backwards. Failures travel up as a Result to main,
 * which makes an exit code of them.
 */
#include "engine/Log.h"
#include "engine/Process.h"
#include "engine/Text.h"
#include "engine/files/FileLock.h"
#include "engine/files/Files.h"
#include "service/Database.h"
#include "service/Installation.h"
#include "service/Options.h"
#include "service/RoomFiles.h"
#include "service/http/Server.h"
#include "service/http/ThisMachine.h"
#include "service/rooms/RoomServer.h"
#include "service/routes/AccountRoutes.h"
#include "service/routes/ContentRoutes.h"
#include "service/routes/FileRoutes.h"
#include "service/routes/PageRoutes.h"
#include "service/routes/StartRoutes.h"

#include <chrono>
#include <iostream>
#include <thread>

#include <sys/stat.h>
#include <unistd.h>

using namespace Engine;
using namespace Service;

namespace {

/// Built beside the programs. Trials may bring their own, and so may the service's folder.
std::filesystem::path ContentFolder(const std::filesystem::path& folder, const Trial* trial) {
    // With an error code the check doesn't throw: a folder that is missing just leaves the choice
    // to the next one.
    std::error_code missing;
    if (trial && std::filesystem::is_directory(trial->ContentFolder(), missing))
        return trial->ContentFolder();
    if (std::filesystem::is_directory(folder / "content", missing))
        return folder / "content";
    return FolderOfProgram() / "content";
}

/// Ends with the last program that holds `programs.lock`. Its address stands in the folder meanwhile.
Result<> ServePrograms(Server& server, Installation& installation, const std::filesystem::path& folder,
                       std::optional<FileLock>& noProgramLeft) {
    // The credential is part of the address, which is why only the owner may read the file it is
    // written to.
    const std::string address =
        "http://" + installation.Credential() + "@127.0.0.1:" + std::to_string(installation.Port());
    const std::filesystem::path addressFile = folder / "address";
    if (Result<> written = WriteFile(addressFile, address + "\n", Readers::Owner); !written)
        return written;
    // The flush matters: a program that waits for this line through a pipe would otherwise not see
    // it while the service runs.
    std::cout << address << std::endl;

    // Serve keeps this thread busy, so another one waits for the lock. Once it is held alone, no
    // program holds it any more, and Stop lets Serve return. The lock goes into the caller's
    // variable, so that it is still held after this function has returned.
    std::thread watch([&] {
        noProgramLeft.emplace(folder / "programs.lock", FileLock::Kind::Alone);
        server.Stop();
    });
    server.Serve();
    // A thread that is destroyed before it was joined ends the process. It also uses the server
    // and the lock by reference, so it has to be over before they go.
    watch.join();
    std::error_code gone; // it was only there for programs
    std::filesystem::remove(addressFile, gone);
    return {};
}

/// Opens the server for other machines, and tells where they find it: "HOST:PORT#FINGERPRINT".
Result<std::string> OpenForOthers(Server& server, const Options& options) {
    std::string name = options.name.empty() ? AddressOfThisMachine() : options.name;
    // Without a certificate file one is made for both the address and the name of this machine, so
    // that it fits either way of reaching it.
    const bool isOwn = options.certificate.empty();
    const Result<Certificate> certificate =
        isOwn ? Certificate::MakeOwn(options.data, {name, NameOfThisMachine()})
              : Certificate::Read(options.certificate, options.key);
    if (!certificate)
        return Error(certificate.Why());
    // TLS clients compare the name they connect to with the one in the certificate. So a
    // certificate that was brought along gives its name in place of the bare address, unless
    // --name says otherwise.
    if (options.name.empty() && !isOwn && !certificate->Name().empty())
        name = certificate->Name();
    if (server.OpenForOthers(options.port, *certificate) == 0)
        return Error("Port " + std::to_string(options.port) + " is taken. --port N takes another one.");
    return name + ":" + std::to_string(options.port) + "#" + certificate->Fingerprint();
}

/// Until it is ended.
void ServeOthers(Server& server, const std::string& credential, const std::string& place,
                 const Options& options) {
    // Whoever copies the line leaves the address in a file of his own, and no password in the list of
    // processes.
    std::cout << "Programs:  (umask 077; echo 'https://" << credential << "@" << place
              << "' >~/.vitrane-service); ./run --service @$HOME/.vitrane-service"
              << "\nBrowsers:  https://" << SplitOnce(place, '#').first << "/"
              << (options.certificate.empty()
                      ? "  (they warn that nobody vouches for its certificate; go on all the same)"
                      : "")
              << std::endl;
    server.Serve();
}

// Runs on a thread of its own, where an exception that got out would end the whole process. It is
// logged instead, and the service goes on without those digests.
void AddDigests(const KeptFiles& files, const std::stop_token& end) {
    try {
        files.AddDigests(end);
    } catch (...) {
        Log::Exception("The digests of older files can't be worked out");
    }
}

// What fails here is only logged. Passed on, it would reach TryToRun and keep the service from
// starting.
void TellNamesApart(const KeptFiles& files) {
    try {
        files.TellNamesApart();
    } catch (...) {
        Log::Exception("Files of one name can't get names of their own");
    }
}

/// Writes to standard output how it is reached, once it answers. Otherwise tells why there is no service.
Result<> Run(const Options& options, Trial* trial) {
    ::umask(077); // what users keep is their own
    const std::filesystem::path& folder = options.data;
    // The folder comes first, since the lock, the database and all else lie in it.
    if (Result<> made = MakeOwnFolder(folder); !made)
        return made;
    std::optional<FileLock> noProgramLeft; // goes last, so that the next program waits until all is over
    // Taken before the database is opened, so that a second service on the same folder gives up
    // without having touched it.
    const std::optional<FileLock> only = FileLock::Try(folder / "service.lock", FileLock::Kind::Alone);
    if (!only)
        return Error("The service runs already.");
    // Declared ahead of the router, the server and the threads that use it by reference, so that
    // it is destroyed after them.
    Database database(folder / "service.db");
    const Content content(ContentFolder(folder, trial));
    Router router;
    AddStartRoutes(router, database, content);
    if (!options.accounts)
        AddAccountRoutes(router, database, DiskOf(folder));
    AddContentRoutes(router, content);
    if (options.isForBrowsers) // beside these programs' own
        AddPageRoutes(router, FolderOfProgram().parent_path() / "browser" / "page");

    // When another server has the accounts, its credential is asked for here too, and the account
    // and file routes are left out. Questions are then passed on to it, and no account keys are
    // looked up in this database.
    Installation installation(database);
    const std::string credential =
        options.accounts ? options.accounts->credential : installation.Credential();
    Server server(router, credential, folder / "incoming", trial);
    if (options.accounts)
        server.PassOnTo(*options.accounts);
    else if (options.isForBrowsers)
        server.LetIn([&database](const std::string& email, const std::string& key) {
            return IsAccountKey(database, email, key);
        });
    // Stays empty unless the service is open for others; rooms over NATS are then given no address
    // for it.
    std::string place;
    if (options.isForOthers) {
        const Result<std::string> opened = OpenForOthers(server, options);
        if (!opened)
            return Error(opened.Why());
        place = *opened;
    } else {
        // The same port as before where possible: programs know content by its address.
        const int port = server.Open(installation.Port());
        if (port == 0)
            return Error("The service finds no free port.");
        // Open may have had to take another port than the stored one. Storing what it answered
        // makes the next start ask for the same again.
        installation.SetPort(port);
    }
    Result<std::unique_ptr<SharedRooms>> shared =
        options.nats.empty() ? OwnRooms(&database)
                             : RoomsOverNats(options.nats, place.empty() ? "" : "https://" + place);
    if (!shared)
        return Error(shared.Why());
    // The rooms get their sockets from the server, which hands them over with what it has already
    // received on them. This is set up before Serve is called.
    RoomServer rooms(server.WhoMayAsk(), std::move(*shared));
    server.HandOverRooms([&](int socket, std::string address, std::string received) {
        rooms.Add(socket, std::move(address), std::move(received));
    });
    // Declared last, these two go first: the digests are asked to stop and joined, then the thread
    // of the room files, while the database and the rooms they use still exist.
    std::optional<RoomFiles> roomFiles;
    std::jthread digests;
    if (!options.accounts) {
        // Done before the file routes are added, so that nobody asks for files while their names
        // change.
        TellNamesApart({database, folder / "files"});
        // Holds the rooms by reference. The file routes and the room files each get a copy, and so
        // see which rooms are open at the moment they ask.
        const auto openRooms = [&rooms] { return rooms.OpenRooms(); };
        AddFileRoutes(router, database, folder / "files",
                      [=](const std::string& room) { return openRooms().contains(room); });
        constexpr std::chrono::seconds OthersAreHeard(300); // also when the nats-server was gone for a while
        // With rooms of its own the service knows at once which are open, so the patience is 0.
        // Over NATS a room must be missing for 300 seconds on end before its copies go.
        roomFiles.emplace(KeptFiles(database, folder / "files"), openRooms,
                          options.nats.empty() ? std::chrono::seconds(0) : OthersAreHeard);
        // This may take minutes, so it runs beside the serving rather than before it.
        digests =
            std::jthread([&](const std::stop_token& end) { AddDigests({database, folder / "files"}, end); });
    }
    if (!options.isForOthers)
        return ServePrograms(server, installation, folder, noProgramLeft);
    ServeOthers(server, credential, place, options);
    return {};
}

// Makes a Result of exceptions as well, such as those from a constructor, which can't return one.
// So main has a single way to tell of a failure.
Result<> TryToRun(const Options& options, Trial* trial) {
    try {
        return Run(options, trial);
    } catch (const std::exception& error) {
        return Error(error.what());
    }
}

} // namespace

// Exits with 2 when the options are wrong, 1 when the service couldn't run and 0 when it ended as
// it should.
int main(int count, char** words) {
    const Result<Options> options = Options::Parse({words + 1, words + count});
    if (!options) {
        Log::Error(options.Why());
        return 2;
    }
    KeepMemoryTogether();
    // Lives here rather than in Run because the server there keeps only a pointer to it; null
    // means no trial.
    std::optional<Trial> trial;
    if (!options->trial.empty())
        trial.emplace(options->trial);
    const Result<> ran = TryToRun(*options, trial ? &*trial : nullptr);
    if (ran)
        return 0;
    Log::Error(ran.Why());
    if (::isatty(STDOUT_FILENO) == 0)
        std::cout << ran.Why() << std::endl; // the program that waits for an address tells its user
    return 1;
}
