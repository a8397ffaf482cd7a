#include "qt/image_fetcher.h"

#include "base/files.h"
#include "figure/reading.h"
#include "platform/system.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QNetworkReply>

#include <utility>

namespace tirva {

namespace {

constexpr int LONGEST_WAIT = 5000;  // ms
constexpr std::int64_t MOST_BYTES = 32 << 20;
constexpr std::size_t MOST_REQUESTS = 1000;

std::size_t all_under_way = 0;
std::int64_t all_pixels_left = 100'000'000;  // of all figures together

}  // namespace

ImageFetcher::ImageFetcher(const std::string& address, const std::set<std::string>& names,
                           Arrival arrival)
    : arrived(std::move(arrival)), bytes_left(MOST_BYTES), pixels_left(file_allowance().pixels) {
    const QUrl figure = QUrl::fromEncoded(address.c_str());
    const bool web = figure.scheme() == "http" || figure.scheme() == "https";
    for (const std::string& name : names) {
        const QUrl image = figure.resolved(
            QUrl::fromEncoded("./" + QByteArray::fromStdString(name).toPercentEncoding()));
        if (figure.isLocalFile()) read(image.toLocalFile(), name);
        if (web && under_way.size() < MOST_REQUESTS) request(image, name);
    }
    patience.setSingleShot(true);
    patience.callOnTimeout([this] { giveUp(); });
    patience.start(LONGEST_WAIT);
}

ImageFetcher::~ImageFetcher() {
    giveUp();
    all_pixels_left += pixels_taken;
}

void ImageFetcher::read(const QString& path, const std::string& name) {
    const QFileInfo file(path);
    if (file.isFile() && (bytes_left -= file.size()) >= 0)
        take(name, read_file(path.toStdString()).value_or(""));
}

void ImageFetcher::request(const QUrl& address, const std::string& name) {
    QNetworkRequest request(address);
    request.setAttribute(QNetworkRequest::RedirectPolicyAttribute,
                         QNetworkRequest::SameOriginRedirectPolicy);
    QNetworkReply* reply = network.get(request);
    under_way.insert(reply);
    ++all_under_way;
    const auto bytes = std::make_shared<std::string>();
    QObject::connect(reply, &QNetworkReply::readyRead, [=, this] {
        bytes_left -= reply->bytesAvailable();
        *bytes += reply->readAll().toStdString();
        if (bytes_left < 0) giveUp();
    });
    QObject::connect(reply, &QNetworkReply::finished, [=, this] {
        under_way.erase(reply);
        --all_under_way;
        reply->deleteLater();
        if (!reply->error() && bytes_left >= 0) take(name, *bytes);
    });
}

void ImageFetcher::take(const std::string& name, const std::string& bytes) {
    if (pixels_left < 0 || all_pixels_left < 0) return;
    auto image = sys->decodeImage(bytes);
    const std::int64_t pixels = image ? std::int64_t(image->width()) * image->height() : 0;
    pixels_left -= pixels;
    pixels_taken += pixels;
    all_pixels_left -= pixels;
    if (image && pixels_left >= 0) arrived(name, std::move(image));
}

void ImageFetcher::giveUp() {
    all_under_way -= under_way.size();
    for (QNetworkReply* reply : std::exchange(under_way, {})) {
        QObject::disconnect(reply, &QNetworkReply::readyRead, nullptr, nullptr);
        QObject::disconnect(reply, &QNetworkReply::finished, nullptr, nullptr);
        reply->abort();
        reply->deleteLater();
    }
}

void ImageFetcher::finishAll() {
    while (all_under_way) QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
}

}  // namespace tirva
