/*
 * Gives a fixed English text for an error code by direct lookup in a table. The table holds no
 * codes: the position of a text plus kFirst is its code, so the order of the lines is the whole
 * mapping. GetDefaultErrorText compares the code with both ends of the table and then subtracts
 * kFirst to get the index. A code outside the table gets a marker text, not an error. The data is
 * constant and nothing here changes it, so no set-up call is needed and several threads may look
 * up texts at once.
 */
#include "foundation/DefaultErrorTexts.h"

#include <iterator>

namespace {

// The code of the first text, and the offset of all the others. Code 526, for example, is index
// 526 - 512 = 14, "Invalid XML format". Changing this number moves every text to another code at
// once, so it may only change together with lines added or removed at the start of the table.
constexpr std::uint16_t kFirst = 512;
// The codes must run without a gap, so a new text goes at the end: the 74 texts reach 585, and the
// next one is 586. A text inserted after 526 would take 527, and 528 would then say "FDT schema
// path is not available". Deleting a line shifts the later texts the other way, so a code that
// falls out of use has to keep its line. A forgotten comma does the same without a compile error,
// since neighbouring literals join into one text. The numbers at the line ends are comments, and
// nothing compares them with the position.
constexpr std::u16string_view kTexts[] = {
    u"Not specified",                                                                       // 512
    u"Invalid index",                                                                       // 513
    u"Invalid conversion",                                                                  // 514
    u"Out of memory",                                                                       // 515
    u"Unknown error",                                                                       // 516
    u"Internal implementation error",                                                       // 517
    u"Invalid state transition",                                                            // 518
    u"Missing Resource",                                                                    // 519
    u"Language is not supported",                                                           // 520
    u"Missing Registry Entry",                                                              // 521
    u"Stream error",                                                                        // 522
    u"Invalid Key",                                                                         // 523
    u"Item was not found in the collection",                                                // 524
    u"Operation rejected by the state machine",                                             // 525
    u"Invalid XML format",                                                                  // 526
    u"FDT schema path is not available",                                                    // 527
    u"Class is not initialized",                                                            // 528
    u"DataSet is locked",                                                                   // 529
    u"Function not found",                                                                  // 530
    u"Not supported",                                                                       // 531
    u"Function does not support an ActiveX control",                                        // 532
    u"Function does not support documentation",                                             // 533
    u"Failed to create a COM object",                                                       // 534
    u"The ActiveX ProgId is not valid",                                                     // 535
    u"No protocols available",                                                              // 536
    u"DTM has open view(s)",                                                                // 537
    u"DTM is busy",                                                                         // 538
    u"DTM is not found in the topology",                                                    // 539
    u"Requested interface is not supported",                                                // 540
    u"The parameter document was not accepted",                                             // 541
    u"Invalid Communication Pointer",                                                       // 542
    u"Cannot create object",                                                                // 543
    u"Failed to create thread",                                                             // 544
    u"Missing attribute in XML",                                                            // 545
    u"Invalid communication reference",                                                     // 546
    u"InvokeId was modified",                                                               // 547
    u"Interface cannot be registered to the global interface table",                        // 548
    u"Caught COM wrapper exception",                                                        // 549
    u"Caught standard C++ exception",                                                       // 550
    u"Invalid function argument",                                                           // 551
    u"Expected XML element not found",                                                      // 552
    u"Type mismatch",                                                                       // 553
    u"Unknown type",                                                                        // 554
    u"Invalid communication data",                                                          // 555
    u"Requested information is not available",                                              // 556
    u"Protocol is not supported",                                                           // 557
    u"Invalid XPath",                                                                       // 558
    u"Tag contains an invalid character",                                                   // 559
    u"Unknown Parameter",                                                                   // 560
    u"DataSet cannot be locked",                                                            // 561
    u"DataSet cannot be unlocked. Please ask the administrator to clean up the database.",  // 562
    u"FDT communication error",                                                             // 563
    u"DPV1 error code",                                                                     // 564
    u"Timeout",                                                                             // 565
    u"Connection aborted",                                                                  // 566
    u"Request denied",                                                                      // 567
    u"No response available",                                                               // 568
    u"Channel parameters not accepted",                                                     // 569
    u"No job found for request",                                                            // 570
    u"Unsupported FDT version",                                                             // 571
    u"Missing File",                                                                        // 572
    u"Schema version error",                                                                // 573
    u"Protocol specific schema not found",                                                  // 574
    u"Device type not supported",                                                           // 575
    u"Channel scan operation failed",                                                       // 576
    u"Channel is protected and cannot be modified",                                         // 577
    u"No connection is established",                                                        // 578
    u"Unexpected response received",                                                        // 579
    u"Insufficient COM marshaling",                                                         // 580
    u"The file content is unexpected",                                                      // 581
    u"The requested channel object was not found",                                          // 582
    u"Call to Frame Application returned an error or was not accepted",                     // 583
    u"Unknown exported variable detected in parameters document",                           // 584
    u"Permission not granted due to user level",                                            // 585
};

}  // namespace

// The result is a view of a string literal, not a copy. The caller owns nothing and may keep the
// view as long as this library is loaded. The lookup allocates no memory and throws nothing, so it
// also works while an error is being handled, even for 515, "Out of memory".
std::u16string_view GetDefaultErrorText(std::uint16_t code) {
  // Both tests have to pass before the index is used. Without the first, 511 would give 511 - 512
  // = -1, a place before the table. The upper limit is 512 + 74 = 586, so 585 reads index 73, the
  // last text, and 586 gets the marker. The limit comes from std::size and follows the table when
  // it grows. The marker is not empty, so a caller can't recognise an unknown code by an empty
  // result.
  return code >= kFirst && code < kFirst + std::size(kTexts) ? kTexts[code - kFirst] : u"_not_found_";
}
