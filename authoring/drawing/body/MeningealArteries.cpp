/*
 * Holds the courses of one artery as a table, drawn at positive x only and marked for both sides.
 * The first course is the trunk; the next three begin close to it, the last two close to the
 * second course. Moving a course's points therefore means moving the starts of those that leave
 * it.
 */
#include "authoring/drawing/body/VesselTables.h"

namespace Drawing {

std::span<const Vessel> MeningealArteries() {
    static const Vessel Vessels[] = {
        {"04120130", // middle meningeal artery
         Sides::Both,
         {{0.1f,
           0.04f,
           {{3.26f, 160.42f, 3.74f},
            {4, 160.6f, 4},
            {5.4f, 161.4f, 4.2f},
            {6.6f, 162.8f, 4.2f},
            {7.2f, 164.6f, 4},
            {7.2f, 166.6f, 3.6f},
            {6.6f, 168.8f, 3},
            {5.6f, 170.6f, 2.2f},
            {4.2f, 172, 1.2f}}},
          {0.07f,
           0.03f,
           {{6.8f, 163.1f, 4.2f},
            {7.4f, 164.2f, 2.2f},
            {7.6f, 165.4f, 0},
            {7.2f, 166.6f, -2.4f},
            {6.4f, 167.8f, -4.4f}}},
          {0.05f, 0.02f, {{7.2f, 165.8f, 3.8f}, {6.8f, 167, 5.6f}, {5.8f, 168.6f, 7.2f}, {4.4f, 170, 8.2f}}},
          {0.05f, 0.02f, {{6.8f, 168.2f, 3.2f}, {6.8f, 169, 1}, {6, 170.6f, -0.8f}}},
          {0.05f, 0.02f, {{7.4f, 164.6f, 1.4f}, {7.4f, 166.8f, 1}, {7, 168.4f, 0}}},
          {0.05f, 0.02f, {{7.4f, 165.6f, -0.4f}, {7, 164.6f, -2.6f}, {6.2f, 164.4f, -4.4f}}}}},
    };
    // The span only points at the table, which must be static to outlive the call.
    return Vessels;
}

} // namespace Drawing
