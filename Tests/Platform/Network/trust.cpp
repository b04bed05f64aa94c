/*
 * Checks that an HTTPS connection is made only if the certificate is trusted and also names the
 * host that was asked for. Certificates are made on the spot with the openssl tool, a small TLS
 * server presents one of them, and an HttpConnection tries to fetch two bytes from it.
 */
#include <gtest/gtest.h>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/read_until.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/asio/write.hpp>
#include <cstdlib>

#include "Platform/Network/http_connection.h"
#include "Tests/Platform/Network/peer.h"
#include "Tests/user_folder.h"

namespace asio = boost::asio;

namespace {

// A key with a certificate that it signed itself, for that name.
void make_certificate(const std::string& file, const std::string& name) {
    const std::string place = user_files::place(file);
    // -nodes leaves the key without a password, so the server can load it unattended. The key lies
    // beside the certificate, with ".key" added.
    const std::string command = "openssl req -x509 -newkey rsa:2048 -nodes -days 2 -subj /CN=" + name +
                                " -addext subjectAltName=DNS:" + name + " -keyout " + place + ".key -out " + place +
                                " 2>/dev/null";
    ASSERT_EQ(std::system(command.c_str()), 0);
}

// Answers one request over TLS.
class SecurePeer {
public:
    explicit SecurePeer(const std::string& certificate) {
        _trust.use_certificate_file(user_files::place(certificate), asio::ssl::context::pem);
        _trust.use_private_key_file(user_files::place(certificate + ".key"), asio::ssl::context::pem);
        // The acceptor listens from its construction on, so a client may connect before this
        // thread reaches accept.
        _thread = std::thread([this] {
            boost::system::error_code error;
            asio::ssl::stream<asio::ip::tcp::socket> stream(_acceptor.accept(), _trust);
            stream.handshake(asio::ssl::stream_base::server, error);
            std::string request;
            asio::read_until(stream, asio::dynamic_buffer(request), "\r\n\r\n", error);
            // 40 is the length of the text without the zero that ends the literal.
            if (!error)
                asio::write(stream, asio::buffer("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nok", 40), error);
        });
    }
    ~SecurePeer() {
        // In case nobody came.
        boost::system::error_code ignored;
        // accept blocks until somebody connects, and without this the join could wait forever.
        asio::ip::tcp::socket(_context).connect(_acceptor.local_endpoint(), ignored);
        _thread.join();
    }
    std::string port() const { return std::to_string(_acceptor.local_endpoint().port()); }

private:
    asio::io_context _context;
    asio::ip::tcp::acceptor _acceptor{_context, {asio::ip::address_v4::loopback(), 0}};
    asio::ssl::context _trust{asio::ssl::context::tls_server};
    std::thread _thread;
};

}

TEST(trust, only_known_certificates_for_the_right_name) {
    const UserFolder folder;
    make_certificate("known", "localhost");
    // Same name but another key, so only trust sets it apart from the first.
    make_certificate("stranger", "localhost");
    // What the system trusts, for this process.
    setenv("SSL_CERT_FILE", user_files::place("known").c_str(), 1);

    struct Case {
        const char* certificate;
        const char* host;
        const char* body;
    };
    // The second case fails for want of trust, the third because the certificate names localhost
    // and not the address, though both lead to the same machine.
    const Case cases[] = {{"known", "localhost", "ok"}, {"stranger", "localhost", ""}, {"known", "127.0.0.1", ""}};
    for (const Case& c : cases) {
        const SecurePeer peer(c.certificate);
        HttpConnection connection;
        connection.open(*Address::read("https://" + std::string(c.host) + ":" + peer.port()));
        std::string body;
        EXPECT_TRUE(soon([&] {
            if (connection.poll() == HttpConnection::State::ready)
                connection.ask("GET", "/");
            body += connection.read();
            return connection.state() == HttpConnection::State::failed || !body.empty();
        }));
        EXPECT_EQ(body, c.body) << c.certificate << " for " << c.host;
        // No body must mean refused for lack of trust, not some other failure.
        EXPECT_EQ(connection.untrusted(), body.empty()) << c.certificate << " for " << c.host;
    }
}
