// A small web server on the loopback address, for the scripts that open addresses. Beside the files
// below the current folder it has /silent, /endless, /to/ADDRESS, which redirects, and /later/PATH,
// which waits for serve().
#include "driver.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QPointer>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUrl>

#include <utility>
#include <vector>

namespace {

std::vector<std::pair<QPointer<QTcpSocket>, QString>> held;

void answer(QTcpSocket* peer, const QString& path) {
    if (path == "/silent") return;
    if (path.startsWith("/later/")) return void(held.emplace_back(peer, path.sliced(6)));
    if (path == "/endless") {
        QObject::connect(peer, &QTcpSocket::bytesWritten, [peer] {
            if (!peer->bytesToWrite()) peer->write(QByteArray(1 << 20, 'x'));
        });
        peer->write("HTTP/1.0 200 OK\r\n\r\n");
        return;
    }
    const auto send = [&](const QByteArray& status, const QByteArray& bytes = {}) {
        peer->write("HTTP/1.0 " + status +
                    "\r\nContent-Length: " + QByteArray::number(bytes.size()) + "\r\n\r\n" + bytes);
    };
    QFile file(QDir::currentPath() + path);
    if (path.startsWith("/to/"))
        send("302 Found\r\nLocation: " + path.sliced(4).toUtf8());
    else if (!file.open(QIODevice::ReadOnly))
        send("404 Not Found");
    else  // a page can know where the files lie
        send("200 OK", file.readAll().replace("$HERE", QDir::currentPath().toUtf8()));
    peer->disconnectFromHost();
}

}  // namespace

QString serverAddress() {
    static QTcpServer* server = nullptr;
    if (!server) {
        server = new QTcpServer(qApp);
        if (!server->listen(QHostAddress::LocalHost)) fail(server->errorString());
        QObject::connect(server, &QTcpServer::newConnection, [] {
            while (QTcpSocket* peer = server->nextPendingConnection())
                QObject::connect(peer, &QTcpSocket::readyRead, [peer] {
                    if (!peer->peek(1 << 16).contains("\r\n\r\n")) return;
                    answer(peer, QUrl::fromEncoded(peer->readAll().split(' ').value(1)).path());
                });
        });
    }
    return QString("http://127.0.0.1:%1").arg(server->serverPort());
}

void serve() {
    for (const auto& [peer, path] : std::exchange(held, {}))
        if (peer) answer(peer, path);
}
