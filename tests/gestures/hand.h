// A user who does anything: a random script for the driver, the same for the same seed.
#pragma once
#include <QStringList>

// The files that scripts open, from the project's top folder.
const QStringList& samples();

QStringList random_script(unsigned seed, int gestures);
