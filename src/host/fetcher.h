// Brings the bytes at an address, from a server or from this machine.
#pragma once
#include <QNetworkAccessManager>
#include <QUrl>

#include <deque>
#include <functional>

struct Fetched {
    QUrl address;  // after redirections
    QByteArray bytes{};
    QString failure{};     // why there are none, with the address; else empty
    QByteArray charset{};  // that the server names

    QString text() const;  // of a page
};

QString about(const QUrl& address, const QString& reason);  // a message

// Why a page may not name this address, or an empty text. Only a page of this machine reaches its
// files; nothing but those and web servers is reached at all.
QString refusal(const QUrl& page, const QUrl& address);

class Fetcher {
public:
    // A file is read at once, a server answers later, and nobody does once this is gone.
    void get(const QUrl& page, const QUrl& address, std::function<void(const Fetched&)> done);
    bool busy() const { return under_way; }

    int patience = 10'000;  // ms of silence, from the moment a request is sent

private:
    struct Request {
        QUrl address;
        std::function<void(const Fetched&)> done;
    };
    void start(const Request& wanted);

    QNetworkAccessManager network;
    QObject listener;  // goes first: replies still speak while the network deletes them
    int under_way = 0;
    std::deque<Request> waiting;
};
