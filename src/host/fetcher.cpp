#include "host/fetcher.h"

#include "host/page.h"

#include <QFile>
#include <QFileInfo>
#include <QNetworkReply>
#include <QRegularExpression>
#include <QStringDecoder>

#include <memory>
#include <string_view>
#include <utility>

namespace {

constexpr qint64 LARGEST = 32 << 20;  // bytes
constexpr int MOST_AT_ONCE = 6;       // as many as Qt sends to one server

Fetched read(const QUrl& address) {
    QFile file(address.toLocalFile());
    if (!QFileInfo(file).isFile()) return {address, {}, about(address, hostText(HOST_NOT_FOUND))};
    if (!file.open(QIODevice::ReadOnly)) return {address, {}, about(address, file.errorString())};
    if (file.size() > LARGEST) return {address, {}, about(address, hostText(HOST_TOO_LARGE))};
    return {address, file.read(LARGEST)};
}

QByteArray charsetOf(const QNetworkReply& reply) {
    static const QRegularExpression name("charset\\s*=\\s*[\"']?([^\\s;\"']+)",
                                         QRegularExpression::CaseInsensitiveOption);
    const QString type = reply.header(QNetworkRequest::ContentTypeHeader).toString();
    return name.match(type).captured(1).toLatin1();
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

// What the server says counts more than what the page says of itself. Browsers read Latin 1 as the
// characters of Windows, which are more; so are those that Qt doesn't know read best.
QString Fetched::text() const {
    QStringDecoder decoder = charset.isEmpty() ? QStringDecoder::decoderForHtml(bytes)
                                               : QStringDecoder(charset.constData());
    if (decoder.isValid() && decoder.name() != std::string_view("ISO-8859-1"))
        return decoder(bytes);
    static const QString from_80 = "€\u0081‚ƒ„…†‡ˆ‰Š‹Œ\u008dŽ\u008f\u0090‘’“”•–—˜™š›œ\u009džŸ";
    QString text = QString::fromLatin1(bytes);
    for (QChar& c : text)
        if (c >= QChar(0x80) && c < QChar(0xA0)) c = from_80[c.unicode() - 0x80];
    return text;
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
    if (under_way < MOST_AT_ONCE)
        start({address, std::move(done)});
    else
        waiting.push_back({address, std::move(done)});
}

void Fetcher::start(const Request& wanted) {
    QNetworkRequest request(wanted.address);
    request.setTransferTimeout(patience);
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
        if (!waiting.empty()) {
            start(waiting.front());
            waiting.pop_front();
        }
        const auto& [address, done] = wanted;
        if (bytes->size() > LARGEST)
            return done({address, {}, about(address, hostText(HOST_TOO_LARGE))});
        if (reply->error()) return done({address, {}, about(address, reason(*reply))});
        done({reply->url(), *bytes, {}, charsetOf(*reply)});
    });
}
