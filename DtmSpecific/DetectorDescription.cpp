/*
 * Puts the tables of the gas detector together into the one description that the device model
 * works from: parameters, commands, identities and the lists for upload and download.
 */
#include "DtmSpecific/DetectorDescription.h"

#include "DtmSpecific/CommandTable.h"
#include "DtmSpecific/ParameterTable.h"

namespace {

// Manufacturer, device type and revision. All three have to match one of the rows.
constexpr DeviceIdentity kIdentities[] = {{227, 115, 1}, {227, 46, 1}};

// The order decides the order of the commands on the link.
constexpr ParameterId kUpload[] = {
    164, 4, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 20, 22, 26, 27, 28, 29, 30, 34, 35, 36, 37, 38, 39, 40, 41,
    42, 43, 44, 46, 47, 48, 49, 50, 51, 52, 53, 54, 55, 56, 57, 58, 59, 60, 61, 62, 63, 64, 65, 66, 67, 68, 69, 70,
    71, 72, 73, 74, 75, 76, 77, 78, 79, 80, 81, 82, 83, 84, 85, 86, 87, 88, 89, 90, 91, 92, 93, 94, 95, 96, 97, 98,
    99, 100, 101, 102, 103, 104, 105, 107, 108, 109, 110, 111, 112, 113, 114, 115, 116, 117, 118, 119, 120, 121, 122,
    123, 124, 125, 126, 128, 129, 130, 131, 133, 134, 135, 136, 137, 138, 139, 140, 141, 142, 143, 144, 145, 146,
    147, 148, 149, 150, 151, 152, 153, 154, 155, 156, 157, 158, 159, 160, 161, 162, 163, 165, 166, 0, 436, 437, 439,
    440, 441, 442, 443, 480, 481, 482, 504, 506, 507, 508, 509, 510, 511, 512, 513, 514, 2, 515, 1, 525, 526, 527,
    528, 529, 530, 531, 532, 533, 534, 535, 536, 537, 538, 539, 540, 541,
};

// Each of these also stands in kUpload. Readings such as 8 and 9 are left out.
constexpr ParameterId kDownload[] = {
    4, 51, 52, 53, 54, 55, 56, 57, 58, 67, 68, 73, 74, 77, 78, 79, 80, 81, 82, 83, 84, 91, 92, 95, 96, 99, 100, 101,
    102, 130, 131, 133, 134, 135, 136, 137, 138, 139, 140, 141, 142, 143, 144, 439, 512, 2, 515, 1, 525, 526, 527,
    528,
};

}  // namespace

const DeviceDescription& GetDetectorDescription() {
  // Built at the first call and kept, so the reference stays valid. The last two lists have the
  // same element type: exchanged, they would still compile.
  static const DeviceDescription description = {
      kDetectorParameters, GetDetectorCommands(), GetDetectorCommandSelector(), kIdentities, kUpload, kDownload};
  return description;
}
