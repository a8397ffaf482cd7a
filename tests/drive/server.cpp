// A small web server on the loopback address, for the scripts that open addresses. Beside the files
// below the current folder it has /silent, /endless and /to/ADDRESS, which redirects.
#include "driver.h"

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUrl>

namespace {

void answer(QTcpSocket* peer, const QString& path) {
    if (path == "/silent") return;
    if (path == "/endless") {
        QObject::connect(peer, &QTcpSocket::bytesWritten, [peer] {
            if (!peer->bytesToWrite()) peer->write(QByteArray(1 << 20, 'x'));
        });
        peer->write("HTTP/1.0 200 OK\r\n\r\n");
        return;
    }
    QFile file(QDir::currentPath() + path);
    if (path.startsWith("/to/"))
        peer->write("HTTP/1.0 302 Found\r\nLocation: " + path.sliced(4).toUtf8() + "\r\n\r\n");
    else if (!file.open(QIODevice::ReadOnly))
        peer->write("HTTP/1.0 404 Not Found\r\n\r\n");
    else  // a page can know where the files lie
        peer->write("HTTP/1.0 200 OK\r\n\r\n" +
                    file.readAll().replace("$HERE", QDir::currentPath().toUtf8()));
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
