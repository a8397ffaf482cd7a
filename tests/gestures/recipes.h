// Constructions that want several things that fit. Random gestures seldom get so far.
#pragma once
#include <QPoint>
#include <QStringList>

#include <functional>
#include <map>
#include <vector>

struct recipe {
    const char* name;
    const char* steps;
};
const std::vector<recipe>& recipes();

using Places = std::map<QChar, QPoint>;
// The places that recipes name by letters; jitter(n) answers a number from 0 to n - 1.
Places places_of_recipes(const std::function<int(int)>& jitter);
// As lines for the driver.
QStringList lines_of(const recipe& r, const Places& places);
