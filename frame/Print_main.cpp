/*
 * Writes one HTML page with what the DTM prints for its online function, encoded as UTF-8.
 */
#include <cstdio>

#include "frame/PrintedPage.h"
#include "frame/Programs_main.h"
#include "frame/UserFiles_main.h"
#include "frame/Workplace.h"
#include "platform/Text.h"

namespace dtm {

void WritePage(const std::filesystem::path& file) {
  // Declared first, so that it outlives the workplace and its COM objects.
  const Apartment::Scope apartment;
  Workplace workplace(MakeCom<FrameApplication>());
  const auto page = ToUtf8(PrintPage(workplace.GetDtm(), MakeFunctionCall(kOnlineFunction)));
  UserFiles::Write(QString::fromStdString(file), QByteArray::fromStdString(page));
  std::printf("%s was written\n", std::filesystem::absolute(file).c_str());
}

}  // namespace dtm
