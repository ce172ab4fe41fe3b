/*
 * Compares the pixels of painted icons: the disabled look must not follow the desktop's colours,
 * the diagnosis signs must be told apart without colour, and the pictures for the help page must
 * match what GetIcon paints. With PICTURES set, the last test also writes them.
 */
#include "gui/Icons.h"

#include <QDir>
#include <QFile>
#include <QIcon>
#include <QPixmap>

#include "gui/Window_test.h"

namespace dtm {

namespace {

// Qt reads this variable when the application object starts. As the first base of Icons,
// FineScreen sets it before WindowTest is constructed and removes it after WindowTest is
// destroyed.
struct FineScreen {
  FineScreen() { qputenv("QT_SCALE_FACTOR", "2"); }
  ~FineScreen() { qunsetenv("QT_SCALE_FACTOR"); }
};
class Icons : FineScreen, public WindowTest {};

// The mean difference of all bytes.
double GetMeanDifference(const QImage& image, const QImage& other) {
  double sum = 0;
  // Both images need the same size and format, since the first alone decides how many bytes are
  // read.
  for (qsizetype i = 0; i < image.sizeInBytes(); ++i) sum += std::abs(image.constBits()[i] - other.constBits()[i]);
  return sum / static_cast<double>(image.sizeInBytes());
}

}  // namespace

TEST_F(Icons, AreDisabledAlikeOnADarkDesktop) {
  const auto usual = QApplication::palette();
  const auto take = [](const QColor& desktop) {
    QApplication::setPalette(QPalette(desktop));
    return GetIconWithStates(Icon::kPrint).pixmap(16, QIcon::Disabled).toImage();
  };
  const auto light = take(0xFFF0F0F0);
  EXPECT_EQ(light, take(0xFF202020));
  EXPECT_NE(light, GetIcon(Icon::kPrint).toImage());
  // The palette holds for the whole application, so it is put back for later tests.
  QApplication::setPalette(usual);
}

// Red, orange and yellow look the same to many people.
TEST_F(Icons, TellTheDiagnosisByTheirShape) {
  constexpr Icon kSigns[] = {Icon::kDeactivated,         Icon::kFailure,
                             Icon::kFunctionalCheck,     Icon::kOffSpecification,
                             Icon::kMaintenanceRequired, Icon::kOk};
  // Alpha8 keeps the opacity and drops the colour. A mean above 20 of 255 is as much as if 8
  // percent of the area were opaque in one sign and empty in the other.
  const auto take_shape = [](Icon icon) { return GetIcon(icon).toImage().convertToFormat(QImage::Format_Alpha8); };
  for (const auto& sign : kSigns) {
    for (const auto* other = &sign + 1; other != std::end(kSigns); ++other) {
      EXPECT_GT(GetMeanDifference(take_shape(sign), take_shape(*other)), 20) << &sign - kSigns << other - kSigns;
    }
  }
}

// The help page explains the icons. To draw its pictures anew, run this test with PICTURES=resources/Pictures/Signs.
TEST_F(Icons, StandInTheHelpAsInTheWindows) {
  constexpr std::pair<Icon, const char*> kSigns[] = {
      {Icon::kRefreshing, "Refreshing"},
      {Icon::kDataSetValue, "DataSet"},
      {Icon::kModified, "Modified"},
      {Icon::kInvalid, "Invalid"},
      {Icon::kNotAvailable, "NotAvailable"},
      {Icon::kConnected, "Connected"},
      {Icon::kConnecting, "Connecting"},
      {Icon::kDisconnecting, "Disconnecting"},
      {Icon::kDisconnected, "Disconnected"},
      {Icon::kStandBy, "StandBy"},
      {Icon::kCommunicating, "Communicating"},
      {Icon::kDataSetLocked, "DataSetLocked"},
      {Icon::kDevice, "Device"},
      {Icon::kDeviceLocked, "DeviceLocked"},
      {Icon::kDataSetDiffers, "DataSetDiffers"},
      {Icon::kDirectMode, "DirectMode"},
      {Icon::kFailure, "Failure"},
      {Icon::kFunctionalCheck, "FunctionalCheck"},
      {Icon::kOffSpecification, "OffSpecification"},
      {Icon::kTree, "Tree"},
      {Icon::kPrint, "Print"},
      {Icon::kHelp, "Help"},
  };
  QFile help(SOURCE_FOLDER "/resources/Help.html");
  ASSERT_TRUE(help.open(QFile::ReadOnly));
  const auto page = help.readAll();
  const auto* folder = std::getenv("PICTURES");
  for (const auto& [icon, name] : kSigns) {
    const auto sign = GetIcon(icon).toImage().convertToFormat(QImage::Format_RGBA8888);
    const auto file = QString("%1.png").arg(name);
    // Comes before the file is read, so a run that writes to the help's own folder compares with
    // the new pictures.
    if (folder) sign.save(QDir(folder).filePath(file));
    const QImage shown(QDir(SOURCE_FOLDER "/resources/Pictures/Signs").filePath(file));
    // A missing file gives a null image and fails here. Comparing it would read beyond its end.
    ASSERT_EQ(shown.size(), sign.size()) << name;
    EXPECT_LT(GetMeanDifference(shown.convertToFormat(QImage::Format_RGBA8888), sign), 2) << name;
    EXPECT_TRUE(page.contains("Signs/" + file.toUtf8())) << name;
  }
}

}  // namespace dtm
