// Other programs judge what we write for them.
#pragma once
#include <gtest/gtest.h>

#include <QProcess>

namespace tirva {

inline QByteArray output_of(const QString& program, const QStringList& arguments) {
    QProcess process;
    process.start(program, arguments);
    EXPECT_TRUE(process.waitForFinished()) << program.toStdString();
    return process.readAllStandardOutput();
}

}  // namespace tirva
