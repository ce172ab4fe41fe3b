/*
 * Feeds small ControlData fragments through ReadParameterDescriptor and checks which details a
 * type selects and what they hold. Read completes a fragment to a document, and ReadDetails takes
 * the expected alternative out of the result, so a wrongly chosen reader shows as an exception
 * from std::get.
 */
#include "ui/edit/ParameterDescriptor.h"

#include <gmock/gmock.h>

namespace dtm {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

ParameterDescriptor Read(const std::u16string& data) {
  // The fragment has to begin with attributes and close the start tag with its own '>', because
  // only the element's name and its end tag are added here.
  return ReadParameterDescriptor(XmlDocument::FromText(u"<ControlData " + data + u"</ControlData>").Root());
}

template <typename Details>
Details ReadDetails(const std::u16string& data) {
  return std::get<Details>(Read(data).details);
}

}  // namespace

TEST(ParameterDescriptor, TellsWhatTheTypeAdds) {
  using Descriptor = ParameterDescriptor;
  EXPECT_EQ(ReadDetails<Descriptor::Number>(u"valueType='EFloat' max='5'>").max, u"5");
  EXPECT_EQ(ReadDetails<Descriptor::Text>(u"valueType='EAscii'>").length, -1);
  EXPECT_TRUE(ReadDetails<Descriptor::Text>(u"valueType='EPackedAscii' stringLength='8'>").is_packed);
  for (const std::u16string type : {u"EEnum8", u"EIndex8"}) {
    const auto choice = Read(u"valueType='" + type + u"' value='7'><Choice tag='7' caption='On' tooltip='Lit'/>");
    EXPECT_EQ(choice.GetValueText(), u"On");
    EXPECT_EQ(std::get<std::vector<Choice>>(choice.details).front().tooltip, u"Lit");
  }
  EXPECT_EQ(ReadDetails<Descriptor::Text>(u"valueType='EBitString' stringLength='8'>").length, 8);
  EXPECT_THAT(ReadDetails<std::vector<Flag>>(u"valueType='EBitEnum8'><BitEnumerator value='1'/>"), SizeIs(1));
  const auto array = ReadDetails<Descriptor::Array>(
      u"valueType='EFFValueArray'><FFValueArray elementType='EFloat'><ArrayElement index='1'/></FFValueArray>");
  EXPECT_EQ(array.element_type, u"EFloat");
  EXPECT_THAT(array.elements, SizeIs(1));
  // Without the leading "E" the name begins like no entry of the table, so no reader runs.
  EXPECT_TRUE(std::holds_alternative<std::monostate>(Read(u"valueType='float'>").details));
}

TEST(ParameterDescriptor, ReadsDatesAndTimes) {
  const auto read = [](const std::u16string& value) {
    return ReadDetails<ParameterDescriptor::Moment>(u"valueType='EDate' value='" + value + u"'>");
  };
  EXPECT_THAT(read(u"2014-3-9"), ElementsAre(2014, 3, 9));
  EXPECT_THAT(read(u"2014-03-09 08:05:59.120 1 0"), ElementsAre(2014, 3, 9, 8, 5, 59, 120, 1, 0));
  EXPECT_THAT(read(u"4711-20"), ElementsAre(4711, 20));
  // Slashes fit none of the forms, and a failed match gives an empty list rather than the numbers
  // up to the first slash.
  EXPECT_THAT(read(u"2014/03/09"), IsEmpty());
}

}  // namespace dtm
