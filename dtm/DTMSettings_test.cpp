/*
 * Writes small settings files into a temporary folder and checks what ReadSettings makes of them,
 * from an empty file to one that turns unreadable halfway.
 */
#include "dtm/DTMSettings.h"

#include <gtest/gtest.h>

#include "platform/TemporaryFolder.h"

namespace dtm {

TEST(DTMSettings, KeepTheirDefaultsFromTheFirstUnreadableOneOn) {
  // The first Logger entry stands one level deeper and the second has no attributes, yet DTM.log
  // is expected: depth does not matter, and the later entry does not clear the name.
  const std::string logger = "<a><b><add key='Logger' LogLevel='4' LogFilename='DTM.log'/></b><add key='Logger'/>";
  const std::string reading = "<add key='CyclicParameterReading' TimeInterval='";
  const std::string dispatch = "<add key='DispatchMessageOnWaitForResponse' TurnedOn='";
  // With an interval of -2, the 10000 stays and the readable true behind it is not taken either.
  // With 2000 and True, only the switch falls back.
  const struct {
    std::string xml;
    std::u16string log_file;
    std::uint32_t cyclic_reading_ms;
    bool dispatches_messages;
  } cases[] = {
      {"", u"", 10000, false},
      {"<a><add key='Logger'/></a>", u"", 10000, false},
      {logger + "</a>", u"DTM.log", 10000, false},
      {logger + reading + "2000'/>" + dispatch + "true'/></a>", u"DTM.log", 2000, true},
      {logger + reading + "-2'/>" + dispatch + "true'/></a>", u"DTM.log", 10000, false},
      {logger + reading + "2000'/>" + dispatch + "True'/></a>", u"DTM.log", 2000, false},
      {logger + "<add key='CyclicParameterReading'/>" + dispatch + "1'/></a>", u"DTM.log", 10000, false},
  };
  const TemporaryFolder folder;
  for (const auto& expected : cases) {
    const auto settings = ReadSettings(folder.Write("DTMSettings.xml", expected.xml));
    EXPECT_EQ(settings.log_file, expected.log_file) << expected.xml;
    EXPECT_EQ(settings.cyclic_reading_ms, expected.cyclic_reading_ms) << expected.xml;
    EXPECT_EQ(settings.dispatches_messages, expected.dispatches_messages) << expected.xml;
  }
}

}  // namespace dtm
