#include "ui/views/ApplicationView.h"

#include <QLineEdit>
#include <gmock/gmock.h>

#include "foundation/errors/LogCapture.h"
#include "ui/views/View_test.h"

namespace dtm {

using testing::HasSubstr;

using ApplicationViewTest = ViewTest;

TEST_F(ApplicationViewTest, AsksForItsControlsAndGivesThemTheirData) {
  Open(
      "<FdtTextControl tag='2'/><!-- --><FdtUnknownControl tag='4'/>"
      "<FdtTextControl tag='\"&lt;' showInstanceDatasetIcon='1'/><FdtTextControl tag='2'/>");
  EXPECT_EQ(
      ToUtf8(view->GetListOfControls()),
      "<ListOfControls id=\"7\"><Control tag=\"2\" showInstanceDatasetIcon=\"0\"/>"
      "<Control tag=\"&quot;&lt;\" showInstanceDatasetIcon=\"1\"/><Control tag=\"2\" showInstanceDatasetIcon=\"0\"/>"
      "</ListOfControls>");
  Update("<ControlData tag='2' value='A'/><ControlData tag='2' value='B'/><ControlData tag='\"&lt;' value='C'/>");
  std::string texts;
  for (int i = 0; i < 3; ++i) texts += Find<QLineEdit>(i)->text().toStdString();
  EXPECT_EQ(texts, "ACA");
}

TEST_F(ApplicationViewTest, AControlThatCannotBeMadeLeavesTheOthersAlone) {
  const LogCapture log;
  Open("<FdtTextControl tag='2' groupType='wide'/><FdtTextControl tag='3' label='Long'/>",
       "layoutManager='SingleColumnLayout' autoSizeLables='1'");
  EXPECT_THAT(ToUtf8(view->GetListOfControls()), HasSubstr("<ListOfControls id=\"7\"><Control tag=\"3\""));
  Open("<FdtTextControl tag='2'/>");
  EXPECT_EQ(Find<QLineEdit>()->x(), 186);
}

}  // namespace dtm
