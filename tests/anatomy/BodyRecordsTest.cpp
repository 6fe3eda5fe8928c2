/*
 * Feeds small XML documents to LoadAnatomyData and compares the records that come out with values
 * written by hand. One body with a single system, subsystem, part and subpart, linked by their
 * ids, serves both the reading test and the damaged cases. Reading is also checked in a circle
 * through ToXml, and a refused document has to leave the records of the last good one in place.
 */
#include "anatomy/BodyRecords.h"

#include "engine/Text.h"
#include "engine/files/Xml.h"

#include <gtest/gtest.h>

using namespace Brantor::Anatomy;
using namespace Engine;
using Texts = std::vector<std::string>;

namespace {

constexpr std::string_view Body = R"(<AddressablesPrecons>
 <_SystemInfos><SystemInfo>
  <_Id>S01</_Id><_PartListIds><string>N01130010</string></_PartListIds><_SubsystemListIds><string>S0101</string></_SubsystemListIds>
 </SystemInfo></_SystemInfos>
 <_SubSystemInfos><SubSystemInfo>
  <_Id>S0101</_Id><_LocalPosition><x>0</x><y>0</y><z>0</z></_LocalPosition><_LocalRotation><x>0</x><y>90</y><z>0</z></_LocalRotation>
  <_ParentSystemId>S01</_ParentSystemId><_Gender>SHARED</_Gender><_PartListIds><string>N01130010</string></_PartListIds><_OppositeGenderId />
 </SubSystemInfo></_SubSystemInfos>
 <_PartInfos><PartInfo>
  <_MaterialName>bone</_MaterialName><Weight>heavy</Weight>
  <_Id>N01130010</_Id><_Address>Assets/Models/S01/S0101/N01130010.glb</_Address>
  <_LocalPosition><x>0</x><y>1.55</y><z>6e-2</z></_LocalPosition><_LocalRotation><x>0</x><y>0</y><z>0</z></_LocalRotation>
  <_SubSystemId>S0101</_SubSystemId><_SystemId>S01</_SystemId><_Gender>FEMALE</_Gender><_OppositeGenderId />
  <_SubpartsListIds><string>N01130011</string></_SubpartsListIds><_FadeAlphaValue>1</_FadeAlphaValue><_Fade>0</_Fade>
 </PartInfo></_PartInfos>
 <_SubPartInfos><SubPartInfo>
  <_Id>N01130011</_Id><_ParentPartId>N01130010</_ParentPartId><_FadeAlphaValue>0.5</_FadeAlphaValue><_Fade>0</_Fade><_MaterialName>bone</_MaterialName>
 </SubPartInfo></_SubPartInfos>
</AddressablesPrecons>)";

} // namespace

TEST(BodyRecords, AreReadFromSystemsDownToSubparts) {
    LoadAnatomyData body;
    const Result<> read = body.LoadXMLFromString(Body);

    ASSERT_TRUE(read) << read.Why();
    ASSERT_EQ(body._SystemInfos.size(), 1u);
    EXPECT_EQ(body._SystemInfos[0]._SubsystemListIds, Texts{"S0101"});
    ASSERT_EQ(body._SubSystemInfos.size(), 1u);
    EXPECT_EQ(body._SubSystemInfos[0]._LocalRotation, Vector3(0, 90, 0));
    EXPECT_EQ(body._SubSystemInfos[0]._Gender, Gender::SHARED);
    ASSERT_EQ(body._PartInfos.size(), 1u);
    const PartInfo& part = body._PartInfos[0];
    EXPECT_EQ(part._Address, "Assets/Models/S01/S0101/N01130010.glb");
    // The height is written as 1.55 and the depth as 6e-2, so plain and exponent notation both
    // have to be understood.
    EXPECT_EQ(part._LocalPosition, Vector3(0, 1.55f, 0.06f));
    EXPECT_EQ(part._Gender, Gender::FEMALE);
    EXPECT_EQ(part._SubpartsListIds, Texts{"N01130011"});
    EXPECT_EQ(part._MaterialName, "bone");
    ASSERT_EQ(body._SubPartInfos.size(), 1u);
    EXPECT_EQ(body._SubPartInfos[0]._FadeAlphaValue, 0.5f);

    // Written out and read again, the records must give the same text. This also covers fields
    // without an expectation above, as far as ToXml writes them.
    LoadAnatomyData again;
    ASSERT_TRUE(again.LoadXMLFromString(ToXml(body, "AddressablesPrecons")));
    EXPECT_EQ(ToXml(again, "AddressablesPrecons"), ToXml(body, "AddressablesPrecons"));
}

TEST(BodyRecords, ADamagedDocumentChangesNothing) {
    // One damage per row: a closing tag taken out, another name in place of AddressablesPrecons, a
    // decimal comma, an empty number, and a gender in small letters.
    const struct {
        const char *what, *with;
    } cases[] = {
        {"</_SubPartInfos>", ""}, {"AddressablesPrecons", "AddressablesPaths"},
        {"1.55", "1,55"},         {"1.55", ""},
        {"FEMALE", "female"},
    };
    LoadAnatomyData body;
    // The good body is loaded once, before the loop, so the single part found after each refusal
    // is still the one from here.
    ASSERT_TRUE(body.LoadXMLFromString(Body));
    for (const auto& [what, with] : cases) {
        EXPECT_FALSE(body.LoadXMLFromString(Replaced(std::string(Body), what, with))) << what;
        EXPECT_EQ(body._PartInfos.size(), 1u) << what;
    }

    // A successful load replaces the lists: one that appended would still hold the part of the
    // good body.
    EXPECT_TRUE(body.LoadXMLFromString("<AddressablesPrecons />")); // a body without parts is none
    EXPECT_TRUE(body._PartInfos.empty());
}

TEST(BodyRecords, EntitiesAreNotExpanded) {
    LoadAnatomyData body;
    // Expanded, x would be the contents of a file and y would be yyyy. The document is accepted,
    // but the id keeps both references just as they are written.
    const Result<> read = body.LoadXMLFromString(
        R"(<!DOCTYPE a [<!ENTITY x SYSTEM "file:///etc/hostname"><!ENTITY y "yyyy">]>)"
        "<AddressablesPrecons><_SystemInfos><SystemInfo><_Id>&x;&y;</_Id></SystemInfo></_SystemInfos>"
        "</AddressablesPrecons>");
    ASSERT_TRUE(read) << read.Why();
    EXPECT_EQ(body._SystemInfos.at(0)._Id, "&x;&y;");
}
