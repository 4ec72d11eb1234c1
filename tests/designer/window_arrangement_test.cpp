/*
 * Pins down how pairs of windows share an area, in exact coordinates, with index 0 as the foremost
 * pair.
 */
#include "designer/window_arrangement.h"

#include <gtest/gtest.h>

static const ArrangedArea area{
    .width = 1000, .height = 700, .captionHeight = 20, .leastWidth = 112, .leastHeight = 40};

TEST(WindowArrangement, TheForemostPairEndsLowest) {
    std::vector<WindowPair> pairs(3, {true, true});
    cascadeWindows(pairs, area, 23);
    // Two pairs lie behind this one, so it starts at 2 * 23 = 46; a quarter of the remaining 954
    // is 238, which ends the first window at 284.
    EXPECT_EQ(pairs[0].first, (Rectangle{46, 46, 284, 700}));
    EXPECT_EQ(pairs[0].second, (Rectangle{284, 46, 1000, 700}));
    EXPECT_EQ(pairs[2].first.left, 0);

    cascadeWindows(pairs, {.width = 1000, .height = 10, .leastWidth = 112}, 23);
    EXPECT_EQ(pairs[0].first.top, 0);  // a low area has a single slot
}

TEST(WindowArrangement, TheLastColumnsHaveTheExtraRows) {
    std::vector<WindowPair> pairs(5, {true, false});
    ArrangedArea low = area;
    low.height = 600;
    tileWindows(pairs, low, TileDirection::vertical);
    // Five pairs make two columns, the first with two rows of 300, the second with three of 200.
    EXPECT_EQ(pairs[1].first, (Rectangle{0, 300, 500, 600}));
    EXPECT_EQ(pairs[4].first, (Rectangle{500, 400, 1000, 600}));
    std::vector<WindowPair> crowded(9, {true, true});
    tileWindows(crowded, {.width = 300, .height = 600, .leastWidth = 112}, TileDirection::vertical);
    // Three columns of 100 are below leastWidth, yet the pair is still halved at 50.
    EXPECT_EQ(crowded[0].second, (Rectangle{50, 0, 100, 200}));  // both windows have a place
    pairs.resize(3);
    tileWindows(pairs, low, TileDirection::horizontal);
    EXPECT_EQ(pairs[2].first, (Rectangle{0, 400, 1000, 600}));
}
