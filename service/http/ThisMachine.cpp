#include "service/http/ThisMachine.h"

#include <boost/asio.hpp>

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

} // namespace Service
