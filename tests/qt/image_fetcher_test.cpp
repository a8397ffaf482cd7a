// Images that a figure names but doesn't hold.
#include "qt/image_fetcher.h"

#include "app/document.h"
#include "base/files.h"
#include "figure/state.h"
#include "support/figure_in_a_page.h"
#include "support/temporary_folder.h"

#include <QTcpServer>
#include <QTcpSocket>

#include <map>

namespace tirva {
namespace {

// Answers each path as the table says, and notes what was asked.
struct Server : QTcpServer {
    Server() {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, [this] {
            QTcpSocket* socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, [this, socket] {
                const std::string path = socket->readAll().split(' ').value(1).toStdString();
                asked.insert(path);
                socket->write(QByteArray::fromStdString(
                    answers.contains(path) ? answers[path] : "HTTP/1.0 404 No\r\n\r\n"));
                socket->disconnectFromHost();
            });
        });
    }
    std::string address() const { return "http://127.0.0.1:" + std::to_string(serverPort()); }

    std::map<std::string, std::string> answers;
    std::set<std::string> asked;
};

struct ImagesByAddress : FigureInAPage {
    temporary_folder folder;
    Server server;
    const std::string png = sys->createBitmap(3, 2)->encoded("png"),
                      good = "HTTP/1.0 200 OK\r\n\r\n";

    // A figure with a point for each image.
    void open(const std::string& address, const std::vector<std::string>& images) {
        std::string text =
            "Figure Tirva Vexa vers. MS-Windows (MAC 1.40)\r\n\r\n"
            "Window center x: 0cm y: 0cm\r\nResolution: 38 ppc\r\n\r\n";
        int number = 0;
        for (const std::string& name : images)
            text += std::to_string(++number) + ": Pt, Val: 0 0\r\nBitmap:" + name + ", \r\n\r\n";
        ASSERT_TRUE(write_file(folder / "copy", text));
        ASSERT_EQ(page->document()->readFromFile(address, folder / "copy"), "");
    }
    static std::string images() {
        ImageFetcher::finishAll();
        std::string all;
        for (const object* obj = build.info->first; obj; obj = obj->next)
            all += obj->image->name + (obj->image->image ? "+" : "-");
        return all;
    }
};

TEST_F(ImagesByAddress, ComeFromTheFiguresOwnFolder) {
    Server other;
    const auto moved = [](const std::string& to) {
        return "HTTP/1.0 302 Found\r\nLocation: " + to + "\r\n\r\n";
    };
    other.answers = {{"/x", good + png}};
    server.answers = {{"/f/a%20%3F.png", good + png},
                      {"/f/near", moved("/f/a%20%3F.png")},
                      {"/f/far", moved(other.address() + "/x")},
                      {"/up", good + png}};
    open(server.address() + "/f/a.fig?x=1", {"a ?.png", "a ?.png", "near", "far", "../up"});
    EXPECT_EQ(images(), "a ?.png+a ?.png+near+far-up-");
    EXPECT_TRUE(other.asked.empty());
    EXPECT_FALSE(page->modified());

    ASSERT_TRUE(write_file(folder / "b c.png", png));
    open("file://" + folder.string() + "/a.fig", {"b c.png", "gone"});
    EXPECT_EQ(images(), "b c.png+gone-");
}

TEST_F(ImagesByAddress, AreGivenUp) {
    server.answers = {{"/huge", good + png + std::string(32 << 20, ' ')}};
    open(server.address() + "/a.fig", {"huge"});
    EXPECT_EQ(images(), "huge-");
    open(server.address() + "/a.fig", {"huge"});  // the page goes while it is under way
}

}  // namespace
}  // namespace tirva
