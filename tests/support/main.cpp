// Runs every test without a screen, each from reset state, in an order that is shuffled but the
// same every time.
#include "catalogue/reset.h"

#include <clocale>

#include <gtest/gtest.h>

#include <QApplication>
#include <QTemporaryDir>

namespace {

struct ResetState : testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { tirva::reset_all_state(); }
};

}  // namespace

int main(int argc, char** argv) {
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("LC_ALL", "C.UTF-8");
    QTemporaryDir home;  // no test sees or changes the preferences of whoever runs it
    for (auto* place : {"XDG_CONFIG_HOME", "XDG_DATA_HOME"}) qputenv(place, home.path().toUtf8());
    QApplication application(argc, argv);
    std::setlocale(LC_NUMERIC, "C");
    testing::GTEST_FLAG(shuffle) = true;
    testing::GTEST_FLAG(random_seed) = 1;
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new ResetState);
    return RUN_ALL_TESTS();
}
