/*
 * Clears the mark for a changed configuration, resets data sheets, and reads the version. The
 * first two change the detector, so they name an abort method and a doubt before they send; the
 * last one only fills a parameter of the image.
 */
#include "DeviceModel/methods/MethodRun.h"
#include "DtmSpecific/ParameterIds.h"
#include "DtmSpecific/methods/Methods.h"
#include "foundation/LanguageSupport.h"
#include "platform/Format.h"

namespace dtm {

void ClearConfigurationChanged(CMethodRun& run) {
  constexpr std::int32_t kClear = 38;
  run.AddAbortMethod(kReturnToNormal);
  run.SetDoubt(Translate(u"METHOD_MARK_MAY_BE_CLEARED"));
  // Once the mark is cleared, it no longer tells that values read earlier are old. So the changes
  // are taken in first.
  run.NoticeChanges();
  run.RepeatWhileBusy({kClear, 0}, run.Send({kClear, 0}));
  run.Conclude(run.GetText(u"METHOD_Clear_Config_Chg_Flag_1"));
}

void ResetDatasheet(CMethodRun& run) {
  constexpr std::int32_t kReset = 179;
  constexpr std::uint32_t kDatasheets[] = {0, 1, 255};  // of the first sensor, of the second, of both
  const auto datasheet = kDatasheets[run.Select(run.GetText(u"METHOD_Reset_Datasheet_1"),
                                                Translate(u"METHOD_Reset_Datasheet_2"), std::size(kDatasheets))];
  run.SetValue(u"datasheet", datasheet);
  run.Acknowledge(run.GetText(u"this_will_affect_snsr_cal"));
  run.AddAbortMethod(kReturnToNormal);
  run.SetDoubt(Translate(u"METHOD_DATASHEET_MAY_BE_RESET"));
  // The choice is an index into the table, not the number to send: the third one, 2, sends 255.
  run.Demand({kReset, static_cast<std::int32_t>(datasheet)});
  run.Conclude(run.GetText(u"METHOD_Reset_Datasheet_3"));
}

void ReadVersion(CMethodRun& run) {
  run.EnsureRead(ids::VAR_xmtrVersionMajor);  // the answer brings the other numbers
  const auto image = run.GetImage();
  const auto version =
      FormatText(u"%s.%s.%s", ShowValue(*image, ids::VAR_xmtrVersionMajor),
                 ShowValue(*image, ids::VAR_xmtrVersionMinor), ShowValue(*image, ids::VAR_xmtrVersionBuild));
  // The three numbers become one text, such as 2.4.265, in a parameter that views can show.
  std::u16string problem;
  image->GetPrimitiveParameter(ids::VAR_localXmtrVersion).SetFromEngineeringValue(version, problem);
}

}  // namespace dtm
