/*
 * Times the packing and unpacking of a made scan, and compares its download by ten members at once
 * with that by one. MadeScan fills the voxels, DatasetDocument packs them into a string, and
 * Members lets a service process hand that string out over plain sockets. The scan, the string and
 * the service are made when a run first needs them and are shared from then on.
 */
#include "benchmarks/Measure.h"

#include "benchmarks/ServiceProcess.h"
#include "dicom/documents/DatasetDocument.h"
#include "engine/files/Files.h"

#include <chrono>
#include <cmath>
#include <optional>
#include <random>
#include <string>
#include <thread>
#include <vector>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

using namespace Engine;

namespace {

/// A ball of bone in soft tissue, and the noise of a scanner.
VolumeDataset MadeScan(int size) {
    VolumeDataset scan;
    scan.dimX = scan.dimY = scan.dimZ = size;
    scan.Data.reserve(std::size_t(size) * std::size_t(size) * std::size_t(size));
    // A fixed seed, so that each start packs the same noise.
    std::minstd_rand random(1);
    // From an index to a place between -1 and 1: of 256, index 0 gives -1, 128 gives 0 and 255
    // gives about 0.99.
    const auto distance = [size](int place) { return 2.0f * float(place) / float(size) - 1; };
    // x runs fastest, then y, then z: with a size of 256 the voxel (1, 2, 0) has index 1 + 2 * 256
    // = 513.
    for (int z = 0; z < size; ++z) {
        for (int y = 0; y < size; ++y) {
            for (int x = 0; x < size; ++x) {
                const float radius = std::hypot(distance(x), distance(y), distance(z));
                // The distance from the middle chooses the value, and the noise adds 0 to 23: a
                // radius of 0.7 gives 40 to 63.
                const int tissue = radius > 0.9f ? -1000 : radius > 0.5f ? 40 : 700;
                scan.Data.push_back(float(tissue + int(random() % 24)));
            }
        }
    }
    return scan;
}

/// A class before one service. Each member has a machine of his own and a gigabit's line to it, so here they
/// throw away what they get, and wait as long as it would take.
class Members {
public:
    explicit Members(const std::string& file) : _size(file.size()) {
        Require(bool(WriteFile(_service.folder / "files/scan", file)), "The service keeps the dataset");
    }
    /// Until the last one has it.
    void Fetch(std::size_t count) const {
        // Each jthread joins as the vector goes, so Fetch returns when the slowest has ended. What
        // Receive counts includes the header of the answer, hence more than the file's size.
        std::vector<std::jthread> members;
        while (members.size() < count)
            members.emplace_back([this] { Require(Receive() > _size, "The dataset comes"); });
    }

private:
    std::size_t Receive() const {
        // `Connection: close` has the service hang up after the answer. Without it the loop below
        // would wait for more.
        const std::string wish =
            "GET /files/nuvelta_files/scan HTTP/1.1\r\nHost: 127.0.0.1:" + std::to_string(_service.port) +
            "\r\nConnection: close\r\n\r\n";
        sockaddr_in place{.sin_family = AF_INET, .sin_port = htons(std::uint16_t(_service.port))};
        place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        Require(::connect(socket, reinterpret_cast<sockaddr*>(&place), sizeof place) == 0 &&
                    ::send(socket, wish.data(), wish.size(), 0) == ssize_t(wish.size()),
                "The service listens");
        // A gigabit a second is 125 bytes a microsecond: after 1,250,000 bytes a member sleeps
        // until 10 ms after its begin. One that is already later than that doesn't sleep.
        constexpr std::size_t Most = 1 << 20, BytesAMicrosecond = 125;
        const auto begin = std::chrono::steady_clock::now();
        std::size_t received = 0;
        ssize_t size;
        while ((size = ::recv(socket, nullptr, Most, MSG_TRUNC)) > 0) { // which copies nothing
            received += std::size_t(size);
            std::this_thread::sleep_until(begin + std::chrono::microseconds(received / BytesAMicrosecond));
        }
        ::close(socket);
        // An error ends the loop like the end of the answer does. The count is then too small, and
        // Fetch notices.
        return received;
    }

    ServiceProcess _service;
    std::size_t _size;
};

const Measurements measurements([] {
    VolumeDataset scan;
    std::string packed;
    const auto write = [&] {
        packed.clear();
        (void)DatasetDocument::Write(scan, [&](std::string_view piece) {
            packed += piece;
            return Result<>();
        });
    };
    const auto make = [&] {
        // Voxels are there once the scan has been made, and `packed` with them.
        if (!scan.Data.empty())
            return;
        scan = MadeScan(256);
        write();
    };
    Measure("dicom: a dataset of 256³ packed", {500, Yardstick::Driver}, [&] { make(), write(); });
    Measure("dicom: a dataset of 256³ unpacked", {600, Yardstick::Driver},
            [&] { make(), (void)DatasetDocument::Read(packed); });

    std::optional<Members> members;
    const auto fetch = [&](std::size_t count) {
        make();
        if (!members)
            members.emplace(packed);
        members->Fetch(count);
    };
    Compare(
        "dicom: a dataset of 256³ fetched by ten members", 2, [] {}, [&] { fetch(1); }, [&] { fetch(10); });
});

} // namespace
