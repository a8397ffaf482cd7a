#include "host/fetcher.h"

#include "host/page.h"

#include <QFile>
#include <QFileInfo>
#include <QNetworkReply>
#include <QStringDecoder>

#include <memory>

namespace {

constexpr qint64 LARGEST = 32 << 20;     // bytes
constexpr int LONGEST_SILENCE = 10'000;  // ms

Fetched read(const QUrl& address) {
    QFile file(address.toLocalFile());
    if (!QFileInfo(file).isFile()) return {address, {}, about(address, hostText(HOST_NOT_FOUND))};
    if (!file.open(QIODevice::ReadOnly)) return {address, {}, about(address, file.errorString())};
    if (file.size() > LARGEST) return {address, {}, about(address, hostText(HOST_TOO_LARGE))};
    return {address, file.read(LARGEST)};
}

QString reason(const QNetworkReply& reply) {
    switch (reply.error()) {
        case QNetworkReply::ContentNotFoundError:
            return hostText(HOST_NOT_FOUND);
        case QNetworkReply::ProtocolUnknownError:
            return hostText(HOST_REFUSED);
        case QNetworkReply::OperationCanceledError:
            return hostText(HOST_NO_ANSWER);
        default:
            return reply.errorString();
    }
}

}  // namespace

QString about(const QUrl& address, const QString& reason) {
    return address.toDisplayString(QUrl::PreferLocalFile) + "\n" + reason;
}

QString Fetched::text() const {
    QStringDecoder decoder = QStringDecoder::decoderForHtml(bytes);
    return decoder.isValid() ? decoder(bytes) : QString::fromUtf8(bytes);
}

QString refusal(const QUrl& page, const QUrl& address) {
    const bool web = address.scheme() == "http" || address.scheme() == "https";
    const bool allowed =
        address.isLocalFile() ? page.isLocalFile() : web && !address.host().isEmpty();
    return allowed ? QString() : about(address, hostText(HOST_REFUSED));
}

void Fetcher::get(const QUrl& page, const QUrl& address, std::function<void(const Fetched&)> done) {
    if (QString why = refusal(page, address); !why.isEmpty()) return done({address, {}, why});
    if (address.isLocalFile()) return done(read(address));

    QNetworkRequest request(address);
    request.setTransferTimeout(LONGEST_SILENCE);
    // To web servers only, and never from "https" to "http".
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute,
                         QNetworkRequest::NoLessSafeRedirectPolicy);
    QNetworkReply* reply = network.get(request);
    ++under_way;
    auto bytes = std::make_shared<QByteArray>();
    QObject::connect(reply, &QNetworkReply::readyRead, &listener, [=] {
        *bytes += reply->readAll();
        if (bytes->size() > LARGEST) reply->abort();
    });
    QObject::connect(reply, &QNetworkReply::finished, &listener, [=, this] {
        reply->deleteLater();
        --under_way;
        if (bytes->size() > LARGEST)
            return done({address, {}, about(address, hostText(HOST_TOO_LARGE))});
        if (reply->error()) return done({address, {}, about(address, reason(*reply))});
        done({reply->url(), *bytes});
    });
}
