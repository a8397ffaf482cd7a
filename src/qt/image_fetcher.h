// Brings the images that lie beside a figure which came from an address.
#pragma once
#include "platform/fwd.h"

#include <QNetworkAccessManager>
#include <QTimer>
#include <QUrl>

#include <functional>
#include <memory>
#include <set>
#include <string>

namespace tirva {

// Only plain names in the figure's own folder are asked for, and no redirection leaves its server.
// Time, bytes and pixels are bounded for all images together, the pixels also for all figures;
// those that don't come are not told of.
class ImageFetcher {
public:
    using Arrival =
        std::function<void(const std::string& name, std::shared_ptr<TMUniversalBitmap>)>;

    // Files are read at once, servers answer later, and nobody does once this is gone.
    ImageFetcher(const std::string& address, const std::set<std::string>& names, Arrival arrival);
    ~ImageFetcher();

    static void finishAll();  // for scripts, whose clock stands still

private:
    void read(const QString& path, const std::string& name);
    void request(const QUrl& address, const std::string& name);
    void take(const std::string& name, const std::string& bytes);
    void giveUp();

    Arrival arrived;
    std::int64_t bytes_left, pixels_left, pixels_taken = 0;
    QNetworkAccessManager network;
    std::set<QNetworkReply*> under_way;
    QTimer patience;
};

}  // namespace tirva
