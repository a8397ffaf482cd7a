// The program as a terminal starts and ends it.
#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QProcess>
#include <QTcpServer>

#include <csignal>

// A macro that it couldn't take would have it wait for OK before it asks for the page.
TEST(Program, ClosesItsWindowOnSignals) {
    for (int signal : {SIGTERM, SIGHUP, SIGINT}) {
        QTcpServer server;
        server.listen(QHostAddress::LocalHost);
        QProcess program;
        program.setChildProcessModifier([=] { std::signal(signal, SIG_DFL); });
        program.start(QCoreApplication::applicationDirPath() + "/tirva",
                      {TESTS_DIR "/files/exchange/samples/previous/height.mac",
                       QString("http://127.0.0.1:%1/").arg(server.serverPort())});
        ASSERT_TRUE(server.waitForNewConnection(30'000));
        kill(pid_t(program.processId()), signal);
        EXPECT_TRUE(program.waitForFinished());
        EXPECT_EQ(program.exitStatus(), QProcess::NormalExit) << signal;
    }
}
