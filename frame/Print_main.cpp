#include <cerrno>
#include <cstdio>
#include <fstream>
#include <system_error>

#include "foundation/errors/BaseException.h"
#include "frame/PrintedPage.h"
#include "frame/Programs_main.h"
#include "frame/Workplace.h"
#include "platform/Format.h"
#include "platform/Text.h"

namespace dtm {

void WritePage(const std::filesystem::path& file) {
  const Apartment::Scope apartment;
  Workplace workplace(MakeCom<FrameApplication>());
  const auto page = ToUtf8(PrintPage(workplace.GetDtm(), MakeFunctionCall(kOnlineFunction)));
  if (std::ofstream stream(file); stream << page && stream.flush()) {
    std::printf("%s was written\n", std::filesystem::absolute(file).c_str());
    return;
  }
  const auto reason = std::system_category().message(errno);
  throw CBaseException(HERE, FormatText(u"\"%s\" could not be written: %s", file.u16string(), FromUtf8(reason)));
}

}  // namespace dtm
