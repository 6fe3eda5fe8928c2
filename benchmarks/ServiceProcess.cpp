#include "benchmarks/ServiceProcess.h"

#include "engine/Process.h"
#include "engine/Require.h"
#include "engine/Text.h"
#include "engine/files/Cipher.h"

#include <algorithm>
#include <ctime>

#include <sys/wait.h>
#include <unistd.h>

using namespace Engine;

ServiceProcess::ServiceProcess(const std::string& nats) {
    int output[2];
    Require(::pipe(output) == 0, "The service can be heard");
    const std::string program = FolderOfProgram() / "vitrane-service", data = folder.Path();
    _process = ::fork();
    if (_process == 0) {
        ::dup2(output[1], STDOUT_FILENO);
        ::execl(program.c_str(), program.c_str(), "--data", data.c_str(), nats.empty() ? nullptr : "--nats",
                nats.c_str(), nullptr);
        ::_exit(1);
    }
    ::close(output[1]);
    std::string address(200, '\0'); // http://user:password@127.0.0.1:port
    address.resize(std::size_t(std::max<ssize_t>(::read(output[0], address.data(), address.size()), 0)));
    ::close(output[0]);
    const std::size_t at = address.find('@');
    Require(at != address.npos, "The service starts");
    credential = ToBase64(address.substr(7, at - 7));
    port = ParseInt(Trimmed(address).substr(address.rfind(':') + 1)).value_or(0);
}

ServiceProcess::~ServiceProcess() {
    _presence.reset(); // with which it ends
    ::waitpid(_process, nullptr, 0);
}

double ServiceProcess::Time() const {
    clockid_t clock;
    timespec time{};
    Require(::clock_getcpuclockid(_process, &clock) == 0 && ::clock_gettime(clock, &time) == 0,
            "The service runs");
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
}
