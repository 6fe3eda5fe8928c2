#include "service/http/ThisMachine.h"

#include <boost/asio.hpp>

#include <algorithm>

#include <sys/resource.h>

namespace Service {

namespace net = boost::asio;

std::string AddressOfThisMachine() {
    net::io_context io;
    net::ip::udp::socket socket(io, net::ip::udp::v4());
    boost::system::error_code nowhere;
    // Nothing is sent; the system only says which way it would take to a far address.
    socket.connect({net::ip::make_address("192.0.2.1"), 9}, nowhere);
    return nowhere ? NameOfThisMachine() : socket.local_endpoint().address().to_string();
}

std::string NameOfThisMachine() { return net::ip::host_name(); }

std::size_t AllowSockets(std::size_t wanted) {
    rlimit limit{};
    ::getrlimit(RLIMIT_NOFILE, &limit);
    limit.rlim_cur = std::max(limit.rlim_cur, std::min(rlim_t(wanted), limit.rlim_max));
    ::setrlimit(RLIMIT_NOFILE, &limit);
    return std::min(wanted, std::size_t(limit.rlim_cur));
}

} // namespace Service
