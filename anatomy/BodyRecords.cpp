/*
 * Reads the body's lists through the shared record reader, whose result it returns.
 */
#include "anatomy/BodyRecords.h"

#include "anatomy/data/ReadRecord.h"

Engine::Result<> LoadAnatomyData::LoadXMLFromString(std::string_view text) {
    return Brantor::Anatomy::ReadRecord(*this, text, "AddressablesPrecons");
}
