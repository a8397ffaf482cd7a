// What comes from a server, and when.
#include "host/fetcher.h"

#include "host/page.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>

#include <utility>
#include <vector>

namespace {

struct FromAServer : testing::Test {
    FromAServer() {
        plugin.text = [](int) { return ""; };
        library.plugin = &plugin;
        server.listen(QHostAddress::LocalHost);
        QObject::connect(&server, &QTcpServer::newConnection, [this] {
            while (QTcpSocket* peer = server.nextPendingConnection())
                QObject::connect(peer, &QTcpSocket::readyRead, [=, this] {
                    if (peer->readAll().endsWith("\r\n\r\n")) asking.push_back(peer);
                });
        });
    }
    ~FromAServer() override { library.plugin = nullptr; }

    QUrl address() const { return QString("http://127.0.0.1:%1/").arg(server.serverPort()); }
    void waitFor(std::size_t requests) {
        while (asking.size() < requests && fetcher.busy())
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }
    void answer(const QByteArray& type = {}, const QByteArray& bytes = {}) {
        for (QTcpSocket* peer : std::exchange(asking, {}))
            peer->write("HTTP/1.1 200 OK\r\nContent-Type: text/html" + type +
                        "\r\nContent-Length: " + QByteArray::number(bytes.size()) + "\r\n\r\n" +
                        bytes);
    }

    TirvaPlugin plugin{};
    QTcpServer server;
    std::vector<QTcpSocket*> asking;
    Fetcher fetcher;
};

TEST_F(FromAServer, PagesAreReadAsTheServerSays) {
    const struct {
        QByteArray header, bytes;
        const char* text;
    } cases[] = {
        {"", "caf\xC3\xA9", "café"},
        {"; charset=ISO-8859-1", "l\x92\xE9t\xE9", "l’été"},
        {"; Charset=\"windows-1252\"", "<meta charset=utf-8>\x9Cil", "<meta charset=utf-8>œil"},
        {"; charset=utf-8", "<meta charset=iso-8859-1>\xC3\xA9", "<meta charset=iso-8859-1>é"},
        {"", "<meta charset=windows-1252>\xE9", "<meta charset=windows-1252>é"},
    };
    for (const auto& [header, bytes, text] : cases) {
        std::string read;
        fetcher.get(address(), address(),
                    [&](const Fetched& page) { read = page.text().toStdString(); });
        waitFor(1);
        answer(header, bytes);
        while (fetcher.busy()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        EXPECT_EQ(read, text);
    }
}

TEST_F(FromAServer, PatienceBeginsWhenTheServerIsAsked) {
    fetcher.patience = 2000;
    int arrived = 0;
    const auto count = [&](const Fetched& what) { arrived += what.failure.isEmpty(); };
    for (int i = 0; i < 60; ++i) fetcher.get(address(), address(), count);
    for (int i = 0; i < 10; ++i) {  // it answers six at a time, the last when patience is long over
        waitFor(6);
        QTimer slow;
        slow.setSingleShot(true);
        slow.start(250);
        while (slow.isActive()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
        answer();
    }
    while (fetcher.busy()) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    EXPECT_EQ(arrived, 60);
}

}  // namespace
