/*
 * Checks the logger through the files it leaves behind: a test configures it with an XML text,
 * logs entries and reads the files back from a temporary folder. Configure has to come first,
 * since Log answers false before it. Small size limits make a few entries enough to move from Dtm
 * to Dtm_1 and on. Where two processes share the files, two loggers in this process stand for
 * them. The last test ends a real child process while a thread still logs, and an exit handler
 * waits there for further entries.
 */
#include "foundation/log/RingLogger.h"

#include <functional>
#include <gtest/gtest.h>
#include <random>
#include <regex>
#include <set>
#include <thread>

#include "foundation/log/LogFormats.h"
#include "platform/Format.h"
#include "platform/TemporaryFolder.h"
#include "platform/Text.h"
#include "platform/xml/XmlDocument.h"

namespace dtm {

namespace {

class RingLogger : public testing::Test {
 protected:
  // An outFile as a setting gives it, with a dot in the folder's name.
  std::u16string Configuration(std::u16string_view attributes) const {
    // The attributes go in as they are, so callers bring their own quotes. The backslashes must
    // work as separators, because Log() reads the same file as my.logs/Dtm.
    return FormatText(u"<Configuration outFile='%s\\my.logs\\Dtm' %s/>", folder_.Path().u16string(), attributes);
  }
  std::string Log(const char* name = "Dtm") const { return folder_.Read(std::filesystem::path("my.logs") / name); }

  // Declared before the logger and so destroyed after it.
  TemporaryFolder folder_;
  CRingLogger logger_;
};

}  // namespace

TEST_F(RingLogger, WritesCsvLinesFromItsLevelOn) {
  folder_.Write("my.logs/Dtm", "old\r\n");
  EXPECT_FALSE(logger_.Log(kLogError, u"", u"", u"too early"));
  ASSERT_TRUE(logger_.Configure(Configuration(u"truncate='1' logLevel='LOG_LEVEL_INFO'")));
  // This text is no XML and would fail on a new logger, but one that is already configured answers
  // true.
  EXPECT_TRUE(logger_.Configure(u"configured once"));
  EXPECT_TRUE(logger_.Log(kLogInfo, u"Tag", u"A::B (c.cpp:1)", u"say \"hello\"", u"one\ntwo"));
  EXPECT_FALSE(logger_.Log(kLogTrace, u"Tag", u"", u"too fine"));

  const auto text = Log();
  // Only the first line is matched, an entry that the logger writes by itself. Without a line
  // feed, npos + 1 is 0 and the empty text fails the match.
  EXPECT_TRUE(std::regex_match(
      text.substr(0, text.find('\n') + 1),
      std::regex(
          R"(\d{4}-\d\d-\d\d \d\d:\d\d:\d\d,\d{3};\[TID=\d+\];3;"Direct";"";"OS Name:                  [^"]+, \d\d-bit";""\r\n)")))
      << text;
  EXPECT_NE(text.find("FrameApplication Version: 2.1-3"), text.npos);
  // Quotes inside a message are not doubled, and a line feed in the details becomes CR LF. As the
  // text must end here, the refused trace entry has left nothing behind.
  EXPECT_TRUE(text.ends_with(";3;\"Tag.Default\";\"A::B (c.cpp:1)\";\"say \"hello\"\";\"one\r\ntwo\"\r\n")) << text;
}

TEST_F(RingLogger, TakesLevelsAsNamesAndNumbers) {
  // Each number is the highest level still logged. Without the attribute it is 2, but a value that
  // is unknown, empty or out of range gives 1.
  const std::pair<const char16_t*, std::int32_t> cases[] = {{u"", 2},
                                                            {u"logLevel='3'", 3},
                                                            {u"logLevel='LOG_LEVEL_TRACE'", 4},
                                                            {u"logLevel='0'", 1},
                                                            {u"logLevel='6'", 1},
                                                            {u"logLevel='abc'", 1},
                                                            {u"logLevel=''", 1}};
  std::filesystem::create_directories(folder_.Path() / "my.logs");
  for (const auto& [attribute, level] : cases) {
    // Each case needs a new logger, since a configured one answers true to any further text.
    CRingLogger logger;
    ASSERT_TRUE(logger.Configure(Configuration(attribute)));
    EXPECT_TRUE(logger.IsLogged(LogKind::kDefault, level)) << ToUtf8(attribute);
    // The two checks enclose the limit: for '3', level 3 is logged and level 4 is not.
    EXPECT_FALSE(logger.IsLogged(LogKind::kDefault, level + 1)) << ToUtf8(attribute);
  }
  for (const auto* broken :
       {u"no xml", u"<Configuration outFile=''/>", u"<Configuration outFile='/no/such/folder/x'/>"}) {
    EXPECT_FALSE(CRingLogger().Configure(broken)) << ToUtf8(broken);
  }
}

TEST_F(RingLogger, WritesXmlThatReadsBack) {
  std::filesystem::create_directories(folder_.Path() / "my.logs");
  struct Case {
    const char16_t *format, *message, *location;
  };
  // truncate='1' empties the file that the case before has left, so the two formats never mix.
  const Case cases[] = {{u"truncate='1' logFormat='LOG_FORMAT_XML'", u"//LogEntry/Message", u"//LogEntry/Class"},
                        {u"truncate='1' logFormat='2' logFormatDetails='LOG4NET'", u"//log4net:event/log4net:message",
                         u"//log4net:event/log4net:locationInfo/@class"}};
  for (const auto& [format, message, location] : cases) {
    CRingLogger logger;
    ASSERT_TRUE(logger.Configure(Configuration(format)));
    // The line feed matters most in the log4net case, where the location is an attribute: an XML
    // parser turns a raw line feed there into a blank, so it must be written as a character
    // reference.
    logger.Log(kLogError, u"Tag", u"inner\nouter", u"1 < 2 & 'x'", u"<\"details\">");
    // Entries follow each other without a common root, so the wrapper supplies one and declares
    // the log4net prefix.
    const auto document = XmlDocument::FromText(u"<log xmlns:log4net='l'>" + FromUtf8(Log()) + u"</log>");
    // The last match is the entry logged above; the logger's own entries come before it.
    EXPECT_EQ(document.SelectAll(message).back().Text(), u"1 < 2 & 'x'");
    EXPECT_EQ(document.SelectAll(location).back().Text(), u"inner\nouter");
  }
}

TEST(LogFormats, Log4netTellsTheTimeZone) {
  // 330 minutes are 5 * 60 + 30. For -210, the sign must appear once, in front, although both the
  // hours and the remainder of a plain division are negative.
  const std::pair<int, const char16_t*> cases[] = {{0, u"+00:00"}, {330, u"+05:30"}, {-210, u"-03:30"}};
  for (const auto& [minutes, offset] : cases) {
    const LogEntry entry{{2026, 3, 9, 8, 7, 6, 5, minutes}, 1, 1, u"", u"", u"", u""};
    EXPECT_NE(FormatLog4net(entry, u"").find(u"timestamp=\"2026-03-09T08:07:06.005" + std::u16string(offset) + u'"'),
              std::u16string::npos);
  }
}

TEST_F(RingLogger, WritesToItsFilesAgainAfterAFailure) {
  std::filesystem::create_directories(folder_.Path() / "my.logs/Dtm_1");  // stands in the way of the next file
  testing::internal::CaptureStderr();
  // With a limit of one byte, whatever Dtm holds makes it full, so the next entry needs Dtm_1,
  // where a folder is. Log still answers true, and the entry goes to stderr.
  ASSERT_TRUE(logger_.Configure(Configuration(u"maxSizeInBytes='1' numberOfMaxLogFiles='2'")));
  EXPECT_TRUE(logger_.Log(kLogError, u"", u"", u"in the way"));
  EXPECT_NE(testing::internal::GetCapturedStderr().find("in the way"), std::string::npos);

  std::filesystem::remove(folder_.Path() / "my.logs/Dtm_1");
  // The same logger must find its way back without another Configure.
  EXPECT_TRUE(logger_.Log(kLogError, u"", u"", u"back again"));
  EXPECT_NE(Log("Dtm_1").find("back again"), std::string::npos);
}

// Somebody clears the log, or keeps it under another name.
TEST_F(RingLogger, BeginsAnewWhenItsFileIsGone) {
  const auto file = folder_.Path() / "my.logs/Dtm";
  std::filesystem::create_directories(file.parent_path());
  ASSERT_TRUE(logger_.Configure(Configuration(u"")));
  // An open file follows its data and not its name, so a logger that just kept writing would add
  // to the removed, renamed or replaced file. The third case puts a different file under the same
  // name.
  const std::function<void()> kLosses[] = {
      [&] { std::filesystem::remove(file); },
      [&] { std::filesystem::rename(file, file.string() + ".old"); },
      [&] { std::filesystem::rename(folder_.Write("my.logs/new", "of an editor\r\n"), file); },
  };
  for (const auto& lose : kLosses) {
    lose();
    EXPECT_TRUE(logger_.Log(kLogError, u"", u"", u"first"));
    EXPECT_TRUE(logger_.Log(kLogError, u"", u"", u"second"));
    const auto text = Log();
    // If the first entry went to the lost file, find gives npos, which is less than nothing, and
    // the check fails.
    EXPECT_LT(text.find("first"), text.find("second")) << text;
  }
  // The file put in place by the last case keeps its content: the logger appends to it.
  EXPECT_TRUE(Log().starts_with("of an editor"));
}

TEST_F(RingLogger, LosesAndMixesNoEntryWhileEightThreadsWrite) {
  std::filesystem::create_directories(folder_.Path() / "my.logs");
  constexpr int kEntries = 200;
  constexpr std::size_t kLimit = 40000;
  // 1600 entries of about 120 bytes make some 190,000 bytes. That is more than four files of
  // 40,000 hold, but less than eight, so no entry is overwritten and all of them can be counted.
  ASSERT_TRUE(logger_.Configure(Configuration(u"maxSizeInBytes='40000' numberOfMaxLogFiles='8'")));
  std::vector<std::thread> threads;
  for (int t = 0; t < 8; ++t) {
    threads.emplace_back([this, t] {
      for (int i = 0; i < kEntries; ++i)
        logger_.Log(kLogError, u"", u"", FormatText(u"entry %d-%d", t, i), std::u16string(50, u'x'));
    });
  }
  for (auto& thread : threads) thread.join();

  std::set<std::string> entries;
  int files = 0;
  for (const auto& file : std::filesystem::directory_iterator(folder_.Path() / "my.logs")) {
    ++files;
    const auto text = Log(file.path().filename().c_str());
    EXPECT_LT(text.size(), kLimit + 200) << "a file may pass its limit by one entry";
    // The pattern asks for the whole end of an entry, so one that is mixed with another does not
    // match. The set ignores repetitions, which therefore cannot hide a loss.
    const std::regex line(R"re(;1;"Default";"";"(entry \d-\d+)";"x{50}"\r\n)re");
    for (std::sregex_iterator match(text.begin(), text.end(), line), end; match != end; ++match)
      entries.insert((*match)[1]);
  }
  EXPECT_EQ(entries.size(), 8u * kEntries);
  EXPECT_GT(files, 4);
  EXPECT_TRUE(std::filesystem::exists(folder_.Path() / "my.logs/Dtm_1"));
}

TEST_F(RingLogger, GoesOnInTheFirstFileWithRoom) {
  folder_.Write("my.logs/Dtm", std::string(1500, 'x'));
  // Dtm is already over the limit, so Configure must leave it alone and begin Dtm_1. The file
  // count is the greatest unsigned 32-bit number, where adding one would wrap to 0.
  ASSERT_TRUE(logger_.Configure(Configuration(u"maxSizeInBytes='1000' numberOfMaxLogFiles='4294967295'")));
  EXPECT_EQ(Log("Dtm").size(), 1500u);
  EXPECT_GT(Log("Dtm_1").size(), 0u);
  // This message alone fills Dtm_1, which sends the next entry to Dtm_2.
  logger_.Log(kLogError, u"", u"", std::u16string(1000, u'x'));
  logger_.Log(kLogError, u"", u"", u"in the next one");
  EXPECT_NE(Log("Dtm_2").find("in the next one"), std::string::npos);
}

// Two frame applications with the same DTM. One of them writes now and then, and often finds that the other has gone on
// to the next file.
TEST_F(RingLogger, SharesItsFilesWithAnotherProcess) {
  std::filesystem::create_directories(folder_.Path() / "my.logs");
  CRingLogger other;
  for (auto* logger : {&logger_, &other}) {
    ASSERT_TRUE(logger->Configure(Configuration(u"maxSizeInBytes='3000' numberOfMaxLogFiles='4'")));
  }
  constexpr int kEntries = 2000;
  std::minstd_rand random;
  for (int i = 0; i < kEntries; ++i) {
    // About one entry in 20 comes from the other logger. The generator has its default seed, so
    // every run has the same order.
    EXPECT_TRUE((random() % 20 ? logger_ : other).Log(kLogError, u"", u"", FormatText(u"entry %d", i)));
  }
  const auto text = Log() + Log("Dtm_1") + Log("Dtm_2") + Log("Dtm_3");
  // Zero bytes would show that a logger wrote at an old position, beyond the end of a file that
  // the other had emptied.
  EXPECT_EQ(text.find('\0'), text.npos);
  // Counts back from the newest entry, 1999, to the first one missing. The quotes keep entry 19
  // from being found in entry 199.
  int kept = 0;
  while (text.find("\"entry " + std::to_string(kEntries - 1 - kept) + "\"") != text.npos) ++kept;
  // At about 70 bytes an entry, three files hold 9000 / 70 = 128 entries; the fourth may have just
  // begun.
  EXPECT_GT(kept, 3 * 3000 / 70) << "three full files";
}

namespace {

std::atomic<int> written = 0;

// Runs at the end of the process, after the destructors of its static objects.
void SeeThatTheLogGoesOn() {
  // The handler also runs in the parent process, where nothing is counted and the loop below would
  // never end.
  if (written == 0) return;
  for (const int before = written; written < before + 100;) std::this_thread::yield();
}
// Exit handlers and static destructors run in reverse order of registration. Priority 101
// registers this one before the ordinary static objects are built, so it runs after their
// destructors.
__attribute__((constructor(101))) void RegisterForTheEnd() { std::atexit(SeeThatTheLogGoesOn); }

}  // namespace

TEST_F(RingLogger, KeepsWhatAnotherProcessHasWrittenInTheSameMoment) {
  std::filesystem::create_directories(folder_.Path() / "my.logs");
  CRingLogger other;
  for (auto* logger : {&logger_, &other}) {
    ASSERT_TRUE(logger->Configure(Configuration(u"maxSizeInBytes='3000' numberOfMaxLogFiles='4'")));
  }
  const auto next = folder_.Path() / "my.logs/Dtm_1";
  while (!std::filesystem::exists(next)) logger_.Log(kLogError, u"", u"", u"the first one there");
  // Only logger_ has moved on, and equal times now hide from the other which file is newer. It
  // must still append to Dtm_1 and not empty it.
  std::filesystem::last_write_time(folder_.Path() / "my.logs/Dtm", std::filesystem::last_write_time(next));
  other.Log(kLogError, u"", u"", u"the second");
  const auto text = Log("Dtm_1");
  EXPECT_LT(text.find("the first"), text.find("the second")) << text;
}

TEST_F(RingLogger, ServesThreadsThatRunWhenTheProcessEnds) {
  const auto log_until_the_end = [this] {
    GetLogger().Configure(Configuration(u""));
    // Detached, so the thread keeps logging while exit destroys the static objects.
    std::thread([] {
      while (GetLogger().Log(kLogError, u"", u"", u"still here")) ++written;
    }).detach();
    while (written == 0) std::this_thread::yield();
    std::exit(0);
  };
  folder_.Write("my.logs/Dtm", "");
  // A crash during the shutdown would end the child by a signal and not with code 0.
  EXPECT_EXIT(log_until_the_end(), testing::ExitedWithCode(0), "");
}

}  // namespace dtm
