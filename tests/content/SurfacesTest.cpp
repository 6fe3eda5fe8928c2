/*
 * Checks the surface that SurfaceOf gives for an id and a name, also where a word of the name
 * could mislead: an artery of the pancreas must still come out as artery.
 */
#include "authoring/body/Surfaces.h"

#include <gtest/gtest.h>

TEST(Surfaces, FollowFromNamesAndOfVesselsFromTheSystem) {
    const struct {
        const char *id, *name, *surface;
    } cases[] = {{"01720190", "Left femur", "bone"},
                 {"01330010", "Costal cartilage", "cartilage"},
                 {"04430020", "Artery of the pancreas", "artery"},
                 {"05310090", "Hepatovenous segment IX", "liver"},
                 {"06420010", "Spleen", "spleen"},
                 {"06330010", "Thoracic duct", "lymph"}};
    for (const auto& [id, name, surface] : cases)
        EXPECT_EQ(Content::SurfaceOf({.id = id, .name = name}), surface) << name;
}
