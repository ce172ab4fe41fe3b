#include <fstream>

#include "frame/PrintedPage.h"
#include "frame/Programs_main.h"
#include "frame/Workplace.h"
#include "platform/Text.h"

namespace dtm {

void WritePage(const std::filesystem::path& file) {
  const Apartment::Scope apartment;
  Workplace workplace(MakeCom<FrameApplication>());
  std::ofstream stream(file);
  stream << ToUtf8(PrintPage(workplace.GetDtm(), MakeFunctionCall(u"3")));
  if (!stream.flush()) throw std::runtime_error("The file could not be written");
}

}  // namespace dtm
