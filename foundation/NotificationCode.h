#pragma once

#include <cstdint>

namespace dtm {

// What the DTM tells the open user-interface controls, each with a text.
enum class NotificationCode : std::int32_t {
  kDtmInfo = 1,             // a property of the DTM: <DTMInfo isCommunicating='1' />
  kDtmEnded = 2,            // the last notification: the DTM no longer answers the control
  kExplorerEvent = 3,       // an event that the frame got as well
  kValueRead = 100,         // the device gave a value, or reading it failed; the text is the parameter's id
  kAttributeChanged = 110,  // of a parameter
  kLayoutChanged = 120,     // of the view on the screen
  kValueChanged = 130,      // a value on which others depend; the text is the parameter's id
  kMenuChanged = 131,       // the new navigation entries
  kConsistencyProgress = 140,
  kConsistencyStarted = 141,
  kConsistencyEnded = 142,
  kIdentityCheckStarted = 150,
  kIdentityCheckEnded = 151,
  kDownloadAccepted = 500,
  kUploadAccepted = 501,
  kDownloadEnded = 502,
  kUploadEnded = 503,
  kCommunicationStatus = 550,  // a damaged telegram
  kResponseCode = 551,
  kEditActionRunning = 1600,
  kEditActionEnded = 1601,
  kObservedChanged = 1700,
  kMethodPage = 5000,
  kMethodEnded = 5001,
};

}  // namespace dtm
