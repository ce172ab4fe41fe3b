/*
 * Writes small pictures to disk, opens views that name them, and checks size, colours, clicks and
 * the choice of file. Pictures that can't be loaded should leave no control behind while the rest
 * of the view still opens.
 */
#include "ui/controls/PictureControl.h"

#include <QImage>
#include <QLabel>
#include <filesystem>
#include <gmock/gmock.h>

#include "foundation/errors/LogCapture_test.h"
#include "gui/Colours.h"
#include "platform/TemporaryFolder.h"
#include "ui/views/View_test.h"

namespace dtm {

using testing::ElementsAre;
using testing::SizeIs;

using PictureControlTest = ViewTest;

TEST_F(PictureControlTest, ShowsAFileWithoutItsBackground) {
  const TemporaryFolder folder;
  QImage image(40, 30, QImage::Format_RGB32);
  image.fill(Qt::magenta);
  // One red pixel on magenta: after loading, the magenta must give way to the window's colour and
  // the red must stay.
  image.setPixelColor(20, 10, Qt::red);
  const auto path = (folder.Path() / "a.bmp").string();
  ASSERT_TRUE(image.save(path.c_str()));

  const LogCapture log;
  Open("<FdtImageControl imagePath='" + path + "' actionId='7'/><FdtImageControl imagePath='" + path +
       "' width='80' height='60'/><FdtImageControl imagePath='missing.bmp'/><FdtImageControl/>");
  // The missing file and the element without a name drop out.
  ASSERT_THAT(view->GetControls(), SizeIs(2));
  auto* picture = view->GetControls().front()->GetWidget();
  EXPECT_EQ(picture->size(), QSize(40, 30));
  // Names the same file without a size, so the second picture must stay at 80 by 60.
  Update("<ControlData tag='' imagePath='" + path + "'/>");
  EXPECT_EQ(view->GetControls().back()->GetWidget()->size(), QSize(80, 60));
  const auto shown = picture->grab().toImage();
  EXPECT_EQ(shown.pixel(0, 0), colours::kWindow);
  EXPECT_EQ(shown.pixelColor(20, 10), QColor(Qt::red));

  // Neither the right button nor the second picture, which has no action, may send anything.
  QTest::mouseClick(picture->childAt(1, 1), Qt::RightButton);
  QTest::mouseClick(picture->childAt(1, 1), Qt::LeftButton);
  QTest::mouseClick(view->GetControls().back()->GetWidget()->childAt(1, 1), Qt::LeftButton);
  EXPECT_THAT(sent, ElementsAre("7: "));
}

TEST_F(PictureControlTest, TakesNoMoreMemoryThanAViewNeeds) {
  const TemporaryFolder folder;
  const auto path = (folder.Path() / "a.bmp").string();
  ASSERT_TRUE(QImage(40, 30, QImage::Format_RGB32).save(path.c_str()));
  // Unlimited, this would be 10 billion pixels, or 40 GB at four bytes each; 4000 by 4000 takes 64
  // MB.
  Open("<FdtImageControl imagePath='" + path + "' width='100000' height='100000'/>");
  EXPECT_EQ(Find<QLabel>()->pixmap().size(), QSize(4000, 4000));
}

TEST_F(PictureControlTest, FindsAPictureByItsNumber) {
  const std::filesystem::path path(GetPicturePath(u"Pictures/4711.png"));
  std::filesystem::create_directories(path.parent_path());
  ASSERT_TRUE(QImage(40, 30, QImage::Format_RGB32).save(path.c_str()));
  Open("<FdtImageControl resourceId='4711'/>");
  // The picture was read when the view opened, so the file can go before the check.
  std::filesystem::remove(path);
  EXPECT_THAT(view->GetControls(), SizeIs(1));
}

}  // namespace dtm
